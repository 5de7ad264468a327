// Filler must be all zeros: anything else would be a place to hide bytes in.

export function isZero(bytes: Uint8Array, from = 0): boolean {
  for (let at = from; at < bytes.length; at++) {
    if (bytes[at]) return false;
  }
  return true;
}
