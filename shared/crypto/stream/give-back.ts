/**
 * Frees the memory of bytes that nobody reads any more, nor any others in the same buffer. Left to the garbage collector,
 * megabytes that pass through make it look through the whole program again and again.
 */
export function giveBack({ buffer }: Uint8Array): void {
  if (buffer instanceof ArrayBuffer && !buffer.detached) buffer.transfer?.(0);
}

/** With their memory to themselves. */
export function alone(bytes: Uint8Array): Uint8Array {
  return bytes.length === bytes.buffer.byteLength ? bytes : new Uint8Array(bytes);
}
