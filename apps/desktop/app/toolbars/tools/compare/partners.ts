// Finds out what in one version of a document has become what in the other one.
import { lcsPairs } from './word-diff.ts';

/**
 * The old one for each new one, as far as there are any: one that says much the same, whose notes and references then stay with it, and
 * between these the one at the same place. `sayingsOf` has the words of a text, or the rows of a table.
 */
export function partnersAmong<One>(
  gone: readonly One[],
  come: readonly One[],
  sayingsOf: (one: One) => ReadonlySet<string>,
  areOne = areAlike,
): Map<One, One> {
  const cells = gone.length * come.length;
  const canLook = cells > 1 && cells <= MOST_LOOKED_AT;
  const alike = canLook ? lcsPairs(gone.map(sayingsOf), come.map(sayingsOf), areOne) : [];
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

export function wordsIn(text: string): Set<string> {
  return new Set(text.match(/[\p{L}\p{M}]+/gu));
}

function areAlike(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  const most = Math.max(one.size, other.size);
  return most > 0 && one.intersection(other).size * 2 > most;
}
