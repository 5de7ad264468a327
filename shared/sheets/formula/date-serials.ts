// Dates as numbers, the way workbooks keep them: the days since 30 December 1899.
import { CalcError } from './values.ts';

export interface DateParts {
  y: number;
  m: number;
  d: number;
}

/** Overflow counts on as a calendar does: month 13 is January, day 0 the last day of the month before. */
export function dateSerial(year: number, month: number, day: number): number {
  // The years 0 to 99 mean themselves here.
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day);
  return date.getTime() / DAY + EPOCH;
}

export function partsOfSerial(serial: number): DateParts {
  const date = new Date((Math.floor(serial) - EPOCH) * DAY);
  if (Number.isNaN(date.getTime())) throw CalcError.of('#VALUE!');
  return { y: date.getUTCFullYear(), m: date.getUTCMonth() + 1, d: date.getUTCDate() };
}

/** The same day some months on; the month's last day when it is shorter, or when `toEnd` asks for it. */
export function shiftMonths({ y, m, d }: DateParts, months: number, toEnd: boolean): number {
  const count = y * 12 + m - 1 + months;
  const year = Math.floor(count / 12);
  const month = count - year * 12 + 1;
  const last = dateSerial(year, month + 1, 0);
  return toEnd ? last : Math.min(dateSerial(year, month, d), last);
}

const DAY = 86_400_000;
/** The serial of 1 January 1970. */
const EPOCH = 25_569;
