// The days that a request covers. Two readers look for them, one word by word and one by periods; the periods know when a
// company's year begins, and the words know "the first week of March".

import type { DateRange } from '../records/date-range.ts';
import type { TimeReading } from '../records/time-reading.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { DAY, isDated, isoMs, ymd } from '../time/windows.ts';
import {
  detectPeriodRange,
  FISCAL_RE,
  LAST_SCHOOL_YEAR_RES,
  NENDO_RE,
  SCHOOL_YEAR_RE,
  THIS_SCHOOL_YEAR_RES,
} from './period-range.ts';

/** Years that don't begin in January, or not in every company. */
const OWN_YEARS = [SCHOOL_YEAR_RE, NENDO_RE, FISCAL_RE, ...THIS_SCHOOL_YEAR_RES, ...LAST_SCHOOL_YEAR_RES];
/** What is in a file's name asks for the file, and "IMG_2044" was numbered by a camera. */
const FILE_NAMES =
  /(?<!\p{L})(?:img|dscn?|dscf|vid|mvi|mov|pxl|gopr|scan)[_-]?\d{4}(?!\d)|(?<!\S)\S{1,200}\.(?=\w{2,4}(?!\S))(?!\d)\w{2,4}/giu;
/** The most that is read of an ask. */
const MAX_ASK = 2000;
/** By how many days one reader must be more exact than the other to be believed. */
const SLACK = 3;

/** The range of days that a text names, or nothing. */
export function detectDateRange(text: string, now: Date = new Date(), fyStartMonth = 1): DateRange | undefined {
  const ask = text.slice(0, MAX_ASK).normalize('NFC').replace(FILE_NAMES, ' ');
  const tokens = askTokens(ask);
  const { when, personal, refused } = readWhen(tokens, { now: now.getTime() });
  const period = detectPeriodRange(ask, now, fyStartMonth);
  // Nobody but the family knows when mom's birthday is.
  if (when.length === 0 && (personal.length > 0 || refused)) return undefined;

  const [reading] = when;
  if (when.length !== 1 || !reading || !isDated(reading) || reading.kind === 'holiday') return period;
  const today = ymd(now.getFullYear(), now.getMonth() + 1, now.getDate());
  const words = daysOf(reading, today);
  if (!period) return words;
  if (OWN_YEARS.some((pattern) => pattern.test(ask))) return period;
  // "Not older than 2010": the periods know that year alone.
  if (/^no(?:t)?$/.test(tokens[reading.span[0]]?.f ?? '')) return words;
  // "2019 to now", "les années 90": the periods know but one of the years.
  const isLong = reading.bound === 'between' || reading.to - reading.from > 366 * DAY;
  if (isLong && words.from <= period.from && words.to > period.to) return words;
  const periodEnd = Math.min(Date.parse(period.to), today);
  const isMoreExact =
    Date.parse(words.from) - Date.parse(period.from) > SLACK * DAY ||
    periodEnd - Date.parse(words.to) > SLACK * DAY;
  return isMoreExact ? words : period;
}

/** The days of a reading until today; what lies ahead keeps its end. */
function daysOf({ from, to }: TimeReading & { from: number; to: number }, today: number): DateRange {
  const end = from < today + DAY ? Math.min(to, today + DAY) : to;
  return { from: isoMs(from), to: isoMs(end - 1) };
}
