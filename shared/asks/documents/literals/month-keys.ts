// The months that a text names with their years, as "2023-04", in all languages that the calendar knows.

import { fold } from '#shared/text/fold.ts';
import { CALENDAR } from '../../data/calendar.ts';
import { asciiDigits } from '../../text/fold-map.ts';

type Pair = [year: number, month: number];

/** Folded names of months, to the numbers that they have; "listopad" is October or November. */
const MONTHS = new Map<string, number[]>();
for (const { months } of Object.values(CALENDAR)) {
  months.split(';').forEach((names, at) => {
    for (const name of fold(names).split('|')) {
      const known = MONTHS.get(name) ?? [];
      if (name.length > 1 && !known.includes(at + 1)) MONTHS.set(name, [...known, at + 1]);
    }
  });
}

/** The names of months in scripts with spaces, as a pattern: as they are written, and folded. */
export const MONTH_NAME = (() => {
  const written = Object.values(CALENDAR).flatMap(({ months }) => months.toLowerCase().split(/[|;]/));
  const names = new Set(
    [...written, ...written.map(fold), 'sept'].filter((name) => /^[\p{L}\p{M}]{3,}$/u.test(name)),
  );
  return `(?:${[...names].sort((a, b) => b.length - a.length).join('|')})`;
})();

/** The months that a text may name, without a year: "Rechnung März". */
export function namedMonths(text: string): number[] {
  const words =
    fold(text.normalize('NFC')).match(/(?<![\p{L}\p{M}])[\p{L}\p{M}]{3,16}(?![\p{L}\p{M}])/gu) ?? [];
  return [...new Set(words.flatMap((word) => MONTHS.get(word) ?? []))];
}

const YEAR = '((?:19|20)\\d{2})(?!\\d)';
const NAME = '(?<![\\p{L}\\p{M}])([\\p{L}\\p{M}]{3,16})\\.?';

const named = (year: string, ...names: (string | undefined)[]): Pair[] =>
  names.flatMap((name) => (MONTHS.get(name ?? '') ?? []).map((month): Pair => [+year, month]));

/** Patterns over folded text, each with the months that a match of it names. */
export const MONTH_RES: readonly { re: RegExp; pick: (match: string[]) => Pair[] }[] = [
  {
    // "March 2024", "5 March, 2024", "marzo de 2024", "April to June 2024"
    re: new RegExp(
      `(?:${NAME}\\s{0,2}(?:-|–|/|&|and|to|bis|a|y|et|und)\\s{0,2})?${NAME},?\\s{1,3}(?:del?\\s{1,3}|of\\s{1,3})?${YEAR}`,
      'gu',
    ),
    pick: ([, first, second, year]) => named(year!, first, second),
  },
  {
    re: new RegExp(`${NAME}\\s{1,3}\\d{1,2}(?:st|nd|rd|th)?,?\\s{1,3}${YEAR}`, 'gu'),
    pick: ([, name, year]) => named(year!, name),
  },
  {
    re: new RegExp(`(?<!\\d)${YEAR}\\.?\\s{1,3}${NAME}`, 'gu'),
    pick: ([, year, name]) => named(year!, name),
  },
  {
    re: /thang\s{0,2}(\d{1,2})\s{0,2}(?:[/.-]|nam|,)?\s{0,2}((?:19|20)\d{2})(?!\d)/g,
    pick: ([, month, year]) => [[+year!, +month!]],
  },
  {
    re: /(?<!\d)((?:19|20)\d{2})\s{0,2}[年년]\s{0,2}(\d{1,2})\s{0,2}[月월]/g,
    pick: ([, year, month]) => [[+year!, +month!]],
  },
  {
    re: /(?<![\d/.-])((?:19|20)\d{2})[-/.](\d{1,2})(?!\d)/g,
    pick: ([, year, month]) => [[+year!, +month!]],
  },
  {
    re: /(?<![\d/.-])(\d{1,2})[-/.]((?:19|20)\d{2})(?!\d|[/.-]\d)/g,
    pick: ([, month, year]) => [[+year!, +month!]],
  },
  {
    // Of 12/03/2024 either may be the month.
    re: /(?<![\d/.-])(\d{1,2})[-/.](\d{1,2})[-/.]((?:19|20)\d{2})(?!\d)/g,
    pick: ([, first, second, year]) => [
      [+year!, +second!],
      [+year!, +first!],
    ],
  },
];

export function monthKeys(text: string): Set<string> {
  const keys = new Set<string>();
  const plain = asciiDigits(text ?? '');
  if (!/\d{4}/.test(plain)) return keys;
  const folded = fold(plain.normalize('NFC'));
  for (const { re, pick } of MONTH_RES) {
    for (const match of folded.matchAll(re)) {
      for (const [year, month] of pick(match)) {
        if (month >= 1 && month <= 12) keys.add(`${year}-${String(month).padStart(2, '0')}`);
      }
    }
  }
  return keys;
}
