// How strongly a found file's reasons speak for it: 0 for no match; from `FOUND_FLOOR` on it counts as found.
import type { WhyEntry } from '#shared/asks/records/find-row.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { kindWordsOnly, specificTerm } from './ask-words.ts';

export const FOUND_FLOOR = 2;

/** For each word after the first. */
const MORE_WORDS = 0.25;

type Strength = [rank: number, bonus?: number];

interface Judging {
  /** Words in a file's text that say nothing in this list, in small letters. */
  ignored: ReadonlySet<string>;
  /** The ask names nothing but a kind of file, so the words for it count. */
  kindIsEvidence: boolean;
}

export function rowStrength(
  { why = [] }: Pick<OfferCandidate, 'why'>,
  ignored: ReadonlySet<string> = new Set(),
  kindIsEvidence = false,
): number {
  const reasons = why.map((reason) => strengthOf(reason, { ignored, kindIsEvidence }));
  const best = Math.max(0, ...reasons.map(([rank]) => rank));
  return best && reasons.reduce((sum, [, bonus = 0]) => sum + bonus, best);
}

/** Of each row, judged as one list. */
export function rowStrengths(rows: readonly OfferCandidate[], kindIsEvidence = false): number[] {
  const ignored = wordsOfAll(rows);
  return rows.map((row) => rowStrength(row, ignored, kindIsEvidence));
}

function strengthOf({ k, terms = [], sure }: WhyEntry, { ignored, kindIsEvidence }: Judging): Strength {
  const words = terms.filter(Boolean);
  const isKindOnly = (some: readonly string[]): boolean => !kindIsEvidence && kindWordsOnly(some);
  switch (k) {
    case 'name':
      if (!words.length) return [0];
      if (isKindOnly(words)) return [1];
      return [words.some(specificTerm) ? 3 : 2, bonusOf(words)];
    case 'content': {
      if (!words.length) return [1];
      const left = words.filter((word) => !ignored.has(word.toLowerCase()));
      if (!left.length) return [0];
      if (isKindOnly(left)) return [1];
      const distinct = new Set(left.map((word) => word.toLowerCase()));
      return [distinct.size > 1 || left.some(specificTerm) ? 2 : 1, bonusOf(left)];
    }
    case 'shows':
      return [sure ? 3 : 2];
    case 'image-text':
      return [isKindOnly(words) ? 1 : 3];
    case 'people':
    case 'looks':
    case 'within':
    case 'part':
      return [2];
    default:
      return [0];
  }
}

function bonusOf(words: readonly string[]): number {
  return (words.length - 1) * MORE_WORDS;
}

/** What stands in the text of each of several files tells none from the others. */
function wordsOfAll(rows: readonly OfferCandidate[]): ReadonlySet<string> {
  if (rows.length < 3) return new Set();
  const [first, ...others] = rows.map(
    ({ why = [] }) =>
      new Set(
        why.flatMap(({ k, terms = [] }) => (k === 'content' ? terms.map((term) => term.toLowerCase()) : [])),
      ),
  );
  return new Set([...first!].filter((word) => others.every((words) => words.has(word))));
}
