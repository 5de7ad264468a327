/**
 * Frees the memory of bytes that nobody reads any more, nor any others in the same buffer. Left to the garbage collector,
 * megabytes that pass through make it look through the whole program again and again.
 */
export function giveBack({ buffer }: Uint8Array): void {
  if (buffer instanceof ArrayBuffer && !buffer.detached) buffer.transfer?.(0);
}

/** Keeps their memory for `bytesFrom`, as much as is wanted at a time, and frees the rest. */
export function keepSpare({ buffer }: Uint8Array, spare: ArrayBuffer[]): void {
  if (!(buffer instanceof ArrayBuffer) || buffer.detached || spare.includes(buffer)) return;
  if (spare.length < 2) spare.push(buffer);
  else buffer.transfer?.(0);
}

/** So many bytes, whatever they hold: in memory that has served already, where some of that size is there. */
export function bytesFrom(spare: ArrayBuffer[], length: number): Uint8Array<ArrayBuffer> {
  const last = spare.pop();
  return new Uint8Array(last?.byteLength === length ? last : new ArrayBuffer(length));
}

/** With their memory to themselves. */
export function alone(bytes: Uint8Array): Uint8Array {
  return bytes.length === bytes.buffer.byteLength ? bytes : new Uint8Array(bytes);
}
