// "Last month", "năm nay": periods counted from today, in English and Vietnamese.

import { foldText } from '#shared/text/fold.ts';
import { wordsRe } from '#shared/text/phrase-patterns.ts';
import { EN, VI } from '../words/lexicons.ts';

/** A pattern, and how many periods from the present one it means. */
export type RelativePeriod = readonly [re: RegExp, offset: number];

/** "Three years ago" ends in Vietnamese as "last year" does; in "the third month of last year" a month holds the number. */
const NOT_COUNTED =
  '(?<!(?<!(?<!\\p{L})(?:tháng|thang|thg|quý|quí|quy|ngày|ngay)\\s{1,2}|[TQ/.-])(?:\\p{N}{1,4}|(?<!\\p{L})(?:một|hai|ba|bốn|năm|sáu|bảy|tám|chín|mười|vài|mấy|nhiều|mot|bon|sau|bay|tam|chin|muoi|vai|may))\\s{1,2})';
const MAY_BE_COUNTED = /(?:trước|truoc|rồi|roi|qua)$/;
/** "The year before last" is another one. */
const NOT_BEFORE_LAST = '(?!\\s{1,2}last(?![\\p{L}\\p{N}]))';

const SIDES = [
  ['last', -1],
  ['this', 0],
  ['next', 1],
] as const;

/** The patterns of the last, the present and the next of a unit. */
export function relativePeriods(unit: 'Year' | 'Month' | 'Quarter'): RelativePeriod[] {
  return SIDES.flatMap(([side, offset]): RelativePeriod[] => {
    const phrases = relativePhrases(`${side}${unit}`);
    return phrases.length > 0 ? [[relativeRe(phrases), offset]] : [];
  });
}

/** A pattern of relative times; without the flag "g" it is only good for tests. */
export function relativeRe(phrases: readonly string[], flags = 'iu'): RegExp {
  const counted = phrases.filter((phrase) => MAY_BE_COUNTED.test(phrase));
  const others = phrases.filter((phrase) => !MAY_BE_COUNTED.test(phrase));
  const source = [
    ...(counted.length > 0 ? [NOT_COUNTED + wordsRe(counted).source] : []),
    ...(others.length > 0 ? [wordsRe(others).source + NOT_BEFORE_LAST] : []),
  ];
  return new RegExp(source.join('|'), flags);
}

/** What English and Vietnamese say for a relative time, also without accents. */
export function relativePhrases(slot: string): string[] {
  const vietnamese = VI.rel[slot] ?? [];
  return [...new Set([...(EN.rel[slot] ?? []), ...vietnamese, ...vietnamese.map(foldText)])];
}
