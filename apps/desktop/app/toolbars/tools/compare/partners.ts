// Finds out what in one version of a document has become what in the other one.
import { lcsPairs } from './word-diff.ts';

/**
 * The old one for each new one, as far as there are any: one with much the same words, whose notes and references then stay with them, and
 * between these the one at the same place.
 */
export function partnersAmong<One>(
  gone: readonly One[],
  come: readonly One[],
  textOf: (one: One) => string,
): Map<One, One> {
  const cells = gone.length * come.length;
  const canLook = cells > 1 && cells <= MOST_LOOKED_AT;
  const wordsOf = (one: One) => wordSet(textOf(one));
  const alike = canLook ? lcsPairs(gone.map(wordsOf), come.map(wordsOf), areAlike) : [];
  const partners = new Map<One, One>();
  let [i, j] = [0, 0];
  for (const [toI, toJ] of [...alike, [gone.length, come.length] as const]) {
    for (; i < toI && j < toJ; i++, j++) partners.set(come[j]!, gone[i]!);
    if (toI < gone.length) partners.set(come[toJ]!, gone[toI]!);
    [i, j] = [toI + 1, toJ + 1];
  }
  return partners;
}

const MOST_LOOKED_AT = 10_000;

export function wordSet(text: string): Set<string> {
  return new Set(text.match(/[\p{L}\p{M}]+/gu));
}

export function areAlike(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  const most = Math.max(one.size, other.size);
  return most > 0 && one.intersection(other).size * 2 > most;
}
