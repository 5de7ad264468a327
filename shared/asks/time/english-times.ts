// The time words of English that several readers know by name.

import { foldText } from '#shared/text/fold.ts';
import type { TimeUnit } from '../words/lexicon.ts';
import { EN, TIME_WORDS } from '../words/lexicons.ts';

/** Names of months, full and short, to their numbers from 1 to 12. */
export const EN_MONTHS: ReadonlyMap<string, number> = numbered(EN.months, 1);

/** Names of days, full and short; Sunday is 0. */
export const EN_DAYS: ReadonlyMap<string, number> = numbered(TIME_WORDS.en!.days, 0);

export const SEASON_WORDS: ReadonlyMap<string, 'spring' | 'summer' | 'autumn' | 'winter'> = new Map(
  (['spring', 'summer', 'autumn', 'winter'] as const).flatMap((season) =>
    TIME_WORDS.en![season].map((word): [string, typeof season] => [word, season]),
  ),
);

/** How many days a unit has, as people count them. */
export const UNIT_DAYS: Readonly<Record<TimeUnit, number>> = {
  minute: 1 / 1440,
  hour: 1 / 24,
  day: 1,
  week: 7,
  month: 30,
  quarter: 91,
  year: 365,
};

/** Folded words for units, English and Vietnamese, with their length in days. */
export const UNIT_MS: ReadonlyMap<string, number> = new Map([...unitsOf('vi'), ...unitsOf('en')]);

/** Those that only Vietnamese has. */
export const VI_UNITS: ReadonlySet<string> = new Set(
  unitsOf('vi')
    .map(([word]) => word)
    .filter((word) => !unitsOf('en').some(([other]) => other === word)),
);

function numbered(lists: readonly string[][], first: number): Map<string, number> {
  return new Map(
    lists.flatMap((names, at) => names.map((name): [string, number] => [foldText(name), at + first])),
  );
}

function unitsOf(locale: 'en' | 'vi'): [word: string, days: number][] {
  return (Object.entries(TIME_WORDS[locale]!.units) as [TimeUnit, string[]][]).flatMap(([unit, words]) =>
    words.map((word): [string, number] => [foldText(word), UNIT_DAYS[unit]]),
  );
}
