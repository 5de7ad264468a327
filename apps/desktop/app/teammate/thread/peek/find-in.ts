// Finds what somebody types in a folded text: the phrase as it stands, also where a line breaks in it; if it stands nowhere,
// its words.
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { genericStop, stopFold } from '#shared/asks/words/stop-words.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type FoldedText, fold } from './find-fold.ts';

/** Offsets in the source. */
export type FoundRange = readonly [start: number, end: number];

export interface Found {
  /** In the order of the text; none overlap. */
  ranges: FoundRange[];
  mode: 'phrase' | 'words' | 'none';
  /** There are more than were looked for. */
  more: boolean;
}

export const FIND_MAX = 1000;
export const QUERY_MAX = 200;

const NOTHING: Found = { ranges: [], mode: 'none', more: false };

export function findIn(text: FoldedText, query: string, limit = FIND_MAX): Found {
  const asked = cutWhole(oneLine(fold(query).s), QUERY_MAX).trim();
  if (!asked) return NOTHING;
  const words = asked.split(' ');
  const phrase = search(text, words.map(wordPattern).join('\\s+'), limit);
  if (phrase.ranges.length > 0) return { ...phrase, mode: 'phrase' };
  const telling = words.length > 1 ? tellingWords(words, query) : [];
  if (telling.length === 0) return NOTHING;
  const pattern = telling.map((word) => (UNSPACED.test(word) ? '' : WORD_START) + wordPattern(word)).join('|');
  const found = search(text, pattern, limit);
  return found.ranges.length > 0 ? { ...found, mode: 'words' } : NOTHING;
}

function search({ s, at, end }: FoldedText, pattern: string, limit: number): Omit<Found, 'mode'> {
  const ranges: FoundRange[] = [];
  for (const { 0: hit, index } of s.matchAll(new RegExp(pattern, 'gu'))) {
    // A sign such as "…" gives several characters, and is found once.
    if (!hit || at[index]! < (ranges.at(-1)?.[1] ?? 0)) continue;
    if (ranges.length === limit) return { ranges, more: true };
    ranges.push([at[index]!, end[index + hit.length - 1]!]);
  }
  return { ranges, more: false };
}

/** Scripts whose words stand without blanks between them: a line ends wherever it is full. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}ー]/u;
const LETTER = /[\p{L}\p{M}\p{N}]/u;
const WORD_START = '(?<![\\p{L}\\p{M}\\p{N}])';
/** One break, and blanks only after it: whoever lets blank lines through here tries each of thousands from each other one. */
const LINE_BREAK = '[^\\S\\n]{0,2}\\n[^\\S\\n]*';
const HYPHEN_BREAK = `-${LINE_BREAK}`;

function wordPattern(word: string): string {
  let pattern = '';
  let last = '';
  for (const character of word) {
    pattern += (last && breakBetween(last, character)) + escaped(character);
    last = character;
  }
  return pattern;
}

function breakBetween(one: string, next: string): string {
  if (UNSPACED.test(one) && UNSPACED.test(next)) return `(?:${LINE_BREAK})?`;
  // A line may end after a word's own hyphen: "follow-" and "up".
  if (one === '-' && LETTER.test(next)) return `(?:${LINE_BREAK})?`;
  return LETTER.test(one) && LETTER.test(next) ? `(?:${HYPHEN_BREAK})?` : '';
}

function escaped(character: string): string {
  return character.replace(/[\\^$.*+?()[\]{}|/]/, '\\$&');
}

/** The longest first, without those that stand in every text. */
function tellingWords(words: readonly string[], query: string): string[] {
  const locales = askLocales(query);
  const common = genericStop(locales.length > 0 ? locales : ['en']);
  return [...new Set(words)]
    .filter((word) => word.length > 1 && !common.has(stopFold(word)))
    .sort((one, other) => other.length - one.length);
}
