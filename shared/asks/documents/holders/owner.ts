// Whether a paper is its owner's, by the names on it. People write fewer names than their papers print, so a match that
// leaves something open is "maybe".

import { personTokens } from './person-tokens.ts';

export type NameMatch = 'yes' | 'maybe' | 'no';

export function sameName(holder: readonly string[], owner: readonly string[]): NameMatch {
  const [small, big] = holder.length <= owner.length ? [holder, owner] : [owner, holder];
  const isExact = (word: string): boolean =>
    big.some((other) => sameWord(word, other) || (word.length === 1 && other.startsWith(word)));
  const exact = small.filter(isExact);
  if (exact.length < small.length) {
    const isNear = (word: string): boolean => isExact(word) || big.some((other) => nearWord(word, other));
    return exact.length > 0 && small.every(isNear) ? 'maybe' : 'no';
  }
  if (small.length === 0 || small.some((word) => word.length === 1 && !big.includes(word))) return 'maybe';
  return small.length >= 2 || holder.length >= owner.length ? 'yes' : 'maybe';
}

/** Whose document it is, by the names of its holders and those that its owner goes by. */
export function whoseDoc(
  holders: readonly (readonly string[])[],
  owners: readonly string[],
): 'mine' | 'other' | 'unknown' {
  const names = owners.map(personTokens).filter((name) => name !== null && name.length >= 2) as string[][];
  if (holders.length === 0 || names.length === 0) return 'unknown';
  const matches = holders.flatMap((holder) => names.map((name) => sameName(holder, name)));
  if (matches.includes('yes')) return 'mine';
  return matches.includes('maybe') ? 'unknown' : 'other';
}

/** Hyphens and apostrophes are written or left out. */
export function sameWord(a: string, b: string): boolean {
  return bare(a) === bare(b);
}

/** One letter more, less or other, as recognition reads it; or a name and its short form, "alex" and "alexander". */
export function nearWord(a: string, b: string): boolean {
  const [short, long] = [bare(a), bare(b)].sort((one, other) => one.length - other.length) as [string, string];
  if (short.length < 3) return false;
  if (long.startsWith(short)) return true;
  if (long.length - short.length > 1 || (short.length === long.length && short.length < 4)) return false;
  let at = 0;
  while (at < short.length && short[at] === long[at]) at++;
  return short.slice(short.length === long.length ? at + 1 : at) === long.slice(at + 1);
}

function bare(word: string): string {
  return word.replace(/['’.-]/g, '');
}
