// The days and times in the cells of a range, for whoever compares them. Long columns hold the same ones again and again, and each formula
// asks for all of them: each text is read once.
import { withYear } from './days-without-year.ts';
import { withEnglishMonth } from './month-names.ts';
import type { CellValue } from './values.ts';
import { momentOf } from './written-days.ts';

/** In seconds: 10:00 may have been worked out, and be a millionth of one less. Null for a text that is no day and no time. */
export type Readings = readonly [dayFirst: number | null, monthFirst: number | null, yearFirst: number | null];

export interface MomentReader {
  /** In which the months have their names. */
  lang: string;
  /** There, "1.2.26" is a day, too, and no section. */
  isAmongDays: boolean;
  /** That of "5 March"; without one, that is no day. */
  year: number | null;
}

export function momentReader({ lang, isAmongDays, year }: MomentReader): (value: CellValue) => Readings {
  const key = `${lang} ${isAmongDays} ${year}`;
  let known = readTexts.get(key);
  if (!known) {
    if (readTexts.size >= MOST_WAYS) readTexts.clear();
    known = new Map();
    readTexts.set(key, known);
  }
  const read = (text: string): Readings => {
    const named = withEnglishMonth(text.trim(), lang);
    const day = year === null ? named : withYear(named, year);
    return (['day', 'month', 'year'] as const).map((order) => {
      const serial = momentOf(day, order, isAmongDays);
      return serial === null ? null : inSeconds(serial);
    }) as unknown as Readings;
  };
  return (given) => {
    if (typeof given === 'number') {
      const seconds = inSeconds(given);
      return [seconds, seconds, seconds];
    }
    const value = String(given);
    if (!MAY_BE_MOMENT.test(value)) return NO_MOMENT;
    let readings = known.get(value);
    if (!readings) {
      readings = read(value);
      if (known.size >= MOST_READINGS) known.clear();
      known.set(value, readings);
    }
    return readings;
  };
}

const readTexts = new Map<string, Map<string, Readings>>();
const MOST_WAYS = 10;
/** As many as a sheet may have rows: with fewer, each formula would read all of them anew. */
const MOST_READINGS = 100_000;
const NO_MOMENT: Readings = [null, null, null];
/** Most texts are none, and needn't be kept. */
const MAY_BE_MOMENT =
  /^\s*(?:\p{Nd}|(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec|mon|tue|wed|thu|fri|sat|sun)\D*\d)/iu;

function inSeconds(serial: number): number {
  return Math.round(serial * 86_400);
}
