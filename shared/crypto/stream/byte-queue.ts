// Bytes that have arrived and are not read yet. They stay in the arrays in which they came.

export class ByteQueue {
  length = 0;
  readonly #arrays: Uint8Array[] = [];
  #offset = 0;
  #scratch = new Uint8Array(0);
  readonly #onRead: ((bytes: Uint8Array) => void) | undefined;
  #read: Uint8Array[] = [];

  /** `onRead` hears of arrays that were read to their end, once nothing that was taken from them is in use. */
  constructor(onRead?: (bytes: Uint8Array) => void) {
    this.#onRead = onRead;
  }

  /** What was taken until now is not to be read any more, where somebody hears of arrays that were read. */
  push(bytes: Uint8Array): void {
    for (const read of this.#read) this.#onRead?.(read);
    this.#read = [];
    if (!bytes.length) return;
    this.#arrays.push(bytes);
    this.length += bytes.length;
  }

  /** The next bytes, left in the queue; copied only when they lie in several arrays. */
  peek(count: number, gathered?: Uint8Array): Uint8Array {
    const first = this.#arrays[0];
    if (first && first.length - this.#offset >= count)
      return first.subarray(this.#offset, this.#offset + count);
    gathered ??= new Uint8Array(count);
    let at = 0;
    let offset = this.#offset;
    for (const array of this.#arrays) {
      const part = array.subarray(offset, offset + count - at);
      gathered.set(part, at);
      at += part.length;
      offset = 0;
      if (at === count) break;
    }
    return gathered;
  }

  skip(count: number): void {
    this.length -= count;
    let left = count;
    while (left > 0) {
      const rest = (this.#arrays[0]?.length ?? 0) - this.#offset;
      if (left < rest) {
        this.#offset += left;
        return;
      }
      const read = this.#arrays.shift();
      if (read && this.#onRead) this.#read.push(read);
      this.#offset = 0;
      left -= rest;
    }
  }

  /** The next four bytes as a number, left in the queue. */
  u32(): number {
    const bytes = this.peek(4);
    return new DataView(bytes.buffer, bytes.byteOffset).getUint32(0);
  }

  /** Like `take`, for bytes that are read before the next call: then their memory serves again. */
  lend(count: number): Uint8Array {
    if (this.#scratch.length < count) this.#scratch = new Uint8Array(count);
    const bytes = this.peek(count, this.#scratch.subarray(0, count));
    this.skip(count);
    return bytes;
  }

  take(count: number): Uint8Array {
    const bytes = this.peek(count);
    this.skip(count);
    return bytes;
  }
}
