// A short fingerprint of a text: 16 hexadecimal digits, the same everywhere and for ever. It tells texts apart; it
// protects nothing.

export function flyHash(text: string): string {
  return hashDigits(firstHash(text), secondHash(text));
}

/** Two 32-bit hashes of the FNV-1a form over a text's 16-bit units. Each can go on where another text ended. */
export function firstHash(text: string, before = 2166136261): number {
  let hash = before;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  return hash;
}

export function secondHash(text: string, before = 3315408001): number {
  let hash = before;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 2246822507);
  return hash;
}

export function hashDigits(first: number, second: number): string {
  return hex(first) + hex(second);
}

/** Ids of large pages are thousands of digits: a table writes them several times faster than `toString`. */
const BYTES = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

function hex(hash: number): string {
  return BYTES[hash >>> 24]! + BYTES[(hash >>> 16) & 255] + BYTES[(hash >>> 8) & 255] + BYTES[hash & 255];
}
