// Days as people write them into cells, where they stay texts: "05.01.2026", "1/5/2026", "5 January 2026".
import { dateSerial, partsOfSerial } from './date-serials.ts';
import { parseNumericText } from './numeric-text.ts';
import { CalcError, type GridValue } from './values.ts';

/** What a function that wants a date makes of a value. */
export function serialOfValue(value: GridValue): number {
  if (typeof value === 'number') return value;
  const number = parseNumericText(value);
  if (number !== null) return number;
  const [, year, month, day] = YEAR_FIRST.exec(value.trim()) ?? [];
  if (year) return dateSerial(Number(year), Number(month), Number(day));
  const dotted = dottedDay(value);
  if (dotted !== null) return dotted;
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) throw CalcError.of('#VALUE!');
  return dateSerial(date.getFullYear(), date.getMonth() + 1, date.getDate());
}

/** The serial of a day that is written with points, which has the day before the month. Null for any other text. */
export function dottedDay(text: string): number | null {
  const [, day, month, year] = DOTTED.exec(text.trim()) ?? [];
  return year ? dayOf(year, month!, day!) : null;
}

/**
 * Reads the days of one column. With slashes the month stands first, as long as none of them says otherwise. Section numbers
 * such as "1.2.10" are no days.
 */
export function daysOfColumn(texts: readonly string[]): (text: string) => number | null {
  const slashed = texts.flatMap((text) => SLASHED.exec(text.trim())?.slice(1, 3).map(Number) ?? []);
  const isDayFirst = slashed.some((part, at) => at % 2 === 0 && part > 12);
  return (given) => {
    const text = given.trim();
    if (SURELY_DOTTED.test(text)) return dottedDay(text);
    const [, one, other, year] = SLASHED.exec(text) ?? [];
    if (year) return isDayFirst ? dayOf(year, other!, one!) : dayOf(year, one!, other!);
    const [, before, name, after, inYear] = NAMED.exec(text) ?? [];
    if (!inYear || !before === !after) return null;
    return dayOf(inYear, String(MONTHS.indexOf(name!.toLowerCase()) / 3 + 1), (before ?? after)!);
  };
}

/** What a cell shows, and the number in full behind it where it has one. */
export type ShownCell = readonly [text: string, number?: string | null];

/**
 * The number of a day, a time, or both, as "31.12.2024 17:30". `others` stand in the same column, and tell whether the month stands first.
 * Null for any other text.
 */
export function writtenMoment(text: string, others: readonly ShownCell[]): number | null {
  const [time] = TIME.exec(text) ?? [];
  const day = time ? text.slice(0, -time.length).trim() : text;
  if (!text || (!time && text.includes(':'))) return null;
  const serial = day ? writtenDay(day, others) : 0;
  return serial === null ? null : serial + (time ? partOfDay(time) : 0);
}

function writtenDay(day: string, others: readonly ShownCell[]): number | null {
  const [, year, month, inMonth] = ANY_YEAR_FIRST.exec(day) ?? [];
  if (year) return dayOf(year, month!, inMonth!);
  const texts = others.map(([text]) => withSlashes(text));
  if (others.some(showsDayFirst)) texts.push('31/12/2000');
  const own = withSlashes(day).replace(/\.$/, '');
  return daysOfColumn([...texts, own])(own);
}

function showsDayFirst([text, number]: ShownCell): boolean {
  const [, one, other, year] = (number && SLASHED.exec(withSlashes(text))) || [];
  return year !== undefined && one !== other && dayOf(year, other!, one!) === Math.floor(Number(number));
}

function withSlashes(text: string): string {
  return text.trim().replace(/^(\d{1,2})-(\d{1,2})-(?=\d{4})/, '$1/$2/');
}

function partOfDay(time: string): number {
  const [hours = 0, minutes = 0, seconds = 0] = time.match(/\d+/g)!.map(Number);
  const half = /[ap](?=m$)/i.exec(time)?.[0].toLowerCase();
  const hour = half ? (hours % 12) + (half === 'p' ? 12 : 0) : hours;
  return (hour * 3600 + minutes * 60 + seconds) / 86_400;
}

/** Two digits mean a year between 1930 and 2029. */
export function fullYear(year: number): number {
  if (year < 0 || year > 99) return year;
  return year < 30 ? 2000 + year : 1900 + year;
}

/** "9:30", "17:05:30" or "9:30 pm". */
const TIME = /(?<![\d:])\d{1,3}:[0-5]\d(?::[0-5]\d)?(?:\s?[ap]m)?$/i;
/** "2024-12-31", "2024/12/31" and "2024. 12. 31." */
const ANY_YEAR_FIRST = /^(\d{4})(?:[-/]|\. ?)(\d{1,2})(?:[-/]|\. ?)(\d{1,2})\.?$/;
const YEAR_FIRST = /^(\d{4})-(\d{1,2})-(\d{1,2})/;
const DOTTED = /^(\d{1,2})\. ?(\d{1,2})\. ?(\d{4}|\d\d)(?![\d.])/;
const SURELY_DOTTED = /^(?:\d{1,2}\. ?\d{1,2}\. ?\d{4}|\d\d\.\d\d\.\d\d)(?![\d.])/;
const SLASHED = /^(\d{1,2})\/(\d{1,2})\/(\d{4}|\d\d)(?![\d/])/;
const MONTHS = 'janfebmaraprmayjunjulaugsepoctnovdec';
const NAMED =
  /^(?:(\d{1,2})[ -])?(jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*\.?(?: (\d{1,2}),)?[ -](\d{4})$/i;

/** Null for a day that there isn't. */
function dayOf(year: string, month: string, day: string): number | null {
  const serial = dateSerial(fullYear(Number(year)), Number(month), Number(day));
  const { m, d } = partsOfSerial(serial);
  return m === Number(month) && d === Number(day) ? serial : null;
}
