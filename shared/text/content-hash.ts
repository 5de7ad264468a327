// A short fingerprint of a text: 16 hexadecimal digits, the same everywhere and for ever. It tells texts apart; it
// protects nothing.

export function flyHash(text: string): string {
  return hashName('h', firstHash(text), secondHash(text)).slice(1);
}

/** Two 32-bit hashes of the FNV-1a form over a text's 16-bit units. */
export function firstHash(text: string): number {
  return hashOf(text, FIRST_HASH, FIRST_FACTOR);
}

export function secondHash(text: string): number {
  return hashOf(text, SECOND_HASH, SECOND_FACTOR);
}

/** Where each begins, and what it is multiplied by after each unit. Both can go on where another text ended. */
export const FIRST_HASH = 2166136261;
export const FIRST_FACTOR = 16777619;
export const SECOND_HASH = 3315408001;
export const SECOND_FACTOR = 2246822507;

function hashOf(text: string, begin: number, factor: number): number {
  let hash = begin;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), factor);
  return hash;
}

/**
 * A letter and the digits of both hashes. A large page has thousands of ids, written while it opens: made of all its letters at
 * once, each takes half as long as one that is put together.
 */
export function hashName(letter: string, first: number, second: number): string {
  return String.fromCharCode(
    letter.charCodeAt(0),
    DIGITS[first >>> 28]!,
    DIGITS[(first >>> 24) & 15]!,
    DIGITS[(first >>> 20) & 15]!,
    DIGITS[(first >>> 16) & 15]!,
    DIGITS[(first >>> 12) & 15]!,
    DIGITS[(first >>> 8) & 15]!,
    DIGITS[(first >>> 4) & 15]!,
    DIGITS[first & 15]!,
    DIGITS[second >>> 28]!,
    DIGITS[(second >>> 24) & 15]!,
    DIGITS[(second >>> 20) & 15]!,
    DIGITS[(second >>> 16) & 15]!,
    DIGITS[(second >>> 12) & 15]!,
    DIGITS[(second >>> 8) & 15]!,
    DIGITS[(second >>> 4) & 15]!,
    DIGITS[second & 15]!,
  );
}

const DIGITS = Uint8Array.from('0123456789abcdef', (digit) => digit.charCodeAt(0));
