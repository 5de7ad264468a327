// Bytes that have arrived and are not read yet. They stay in the arrays in which they came.

export class ByteQueue {
  length = 0;
  readonly #arrays: Uint8Array[] = [];
  #offset = 0;

  push(bytes: Uint8Array): void {
    if (!bytes.length) return;
    this.#arrays.push(bytes);
    this.length += bytes.length;
  }

  /** The next bytes, left in the queue; copied only when they lie in several arrays. */
  peek(count: number): Uint8Array {
    const first = this.#arrays[0];
    if (first && first.length - this.#offset >= count)
      return first.subarray(this.#offset, this.#offset + count);
    const gathered = new Uint8Array(count);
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
      this.#arrays.shift();
      this.#offset = 0;
      left -= rest;
    }
  }

  /** The next four bytes as a number, left in the queue. */
  u32(): number {
    const bytes = this.peek(4);
    return new DataView(bytes.buffer, bytes.byteOffset).getUint32(0);
  }

  take(count: number): Uint8Array {
    const bytes = this.peek(count);
    this.skip(count);
    return bytes;
  }
}
