// Days and times as people write them into cells, where they stay texts: "05.01.2026", "1/5/2026 9:30", "5 January 2026".
import { dateSerial, partsOfSerial } from './date-serials.ts';
import { withYear } from './days-without-year.ts';
import { withEnglishMonth } from './month-names.ts';
import { parseNumericText, withLatinDigits } from './numeric-text.ts';
import type { DayOrder } from './values.ts';

/** What a cell shows, and the number in full behind it where it has one. */
export type ShownCell = readonly [text: string, number?: string | number | null];

/**
 * Whether 1/2/2026 is in January or in February, and 26-03-31 in 2026 or in 1931, as far as the cells around it tell. Null where they don't, and
 * where "3.5.10" is the number of a section.
 */
export function dayOrderAmong(cells: Iterable<ShownCell>): DayOrder | null {
  let more = 0;
  const short: string[] = [];
  const dotted: string[] = [];
  for (const [text, number] of cells) {
    const hasNumber = number != null && number !== '';
    if (!hasNumber && IN_THREE_PARTS.test(text)) dotted.push(text.trim());
    if (HAS_SHORT_YEAR.test(text)) {
      if (hasNumber && momentOf(text, 'year', true) === Math.floor(Number(number))) return 'year';
      if (!hasNumber) short.push(text);
    }
    const [, one, other, year] = SLASHED.exec(withSlashes(text, hasNumber)) ?? [];
    if (!year || Number(one) === Number(other)) continue;
    if (hasNumber) {
      const serial = Math.floor(Number(number));
      if (dayOf(year, other!, one!) === serial) return 'day';
      if (dayOf(year, one!, other!) === serial) return 'month';
    } else if (Number(one) > 12) more++;
    else if (Number(other) > 12) more--;
    if (Math.abs(more) >= ENOUGH) break;
  }
  if (more === 0) return orderOfShort(short) ?? (areDottedDays(dotted) ? 'day' : null);
  return more > 0 ? 'day' : 'month';
}

/** Of days such as "26-03-31" and "26-04-02", which are of 2026, and not of 1931 and 2002. */
function orderOfShort(texts: readonly string[]): DayOrder | null {
  const parts = texts.map((text) => text.match(/\d\d/g)!.map(Number) as [number, number, number]);
  if (parts.some(([, middle]) => middle > 12)) return 'month';
  const yearsAt = (at: 0 | 2): [number, number] => {
    const years = parts.map((numbers) => fullYear(numbers[at]));
    return [years.reduce((a, b) => Math.min(a, b)), years.reduce((a, b) => Math.max(a, b))];
  };
  const areDays = parts.length > 0 && parts.every(([, , last]) => last <= 31);
  if (areDays && areYearsFirst(yearsAt(0), yearsAt(2))) return 'year';
  return parts.some(([first]) => first > 12) ? 'day' : null;
}

/** Hardly any section ends with 27 or 09, as days do. */
function areDottedDays(texts: readonly string[]): boolean {
  return texts.some((text) => ENDS_WITH_YEAR.test(text)) && texts.every((text) => dottedDay(text) !== null);
}

/**
 * Of days in two digits that could be read either way, by the earliest and the latest year of each. Nobody writes a list of days that lie far apart
 * where they are close together the other way. In doubt, the year stands last.
 */
export function areYearsFirst(
  [first, firstTo]: readonly [number, number],
  [last, lastTo]: readonly [number, number],
): boolean {
  return first - last >= 10 && firstTo - first <= lastTo - last;
}

/** So many more of one kind: a long column needn't be read to its end. */
const ENOUGH = 10;

/**
 * The number of a text that is a day, a time, or both, as "31.12.2024 17:30". Null for any other text. `isDay`: among other days, "1.2.26" is
 * one, too, and no section.
 */
export function momentOf(given: string, order: DayOrder, isDay = false): number | null {
  const text = plainText(given);
  if (text.length > LONGEST) return null;
  const [time] = TIME.exec(text) ?? [];
  if (!time && (!text || text.includes(':'))) return null;
  const day = time ? text.slice(0, -time.length).replace(/(?:,|\s|(?<=\d)T)+$/, '') : text;
  const serial = day ? wholeDay(day, order, isDay) : 0;
  return serial === null ? null : serial + (time ? partOfDay(time) : 0);
}

/** The same for a text whose column has these others. Where nothing tells, the month stands first. */
export function writtenMoment(text: string, others: readonly ShownCell[]): number | null {
  return momentOf(text, dayOrderAmong(others) ?? 'month');
}

/** "2026-02-01" and "2026-01-02" for 1/2/2026; null for a text that is one day, or none. */
export function bothDaysOf(text: string): [dayFirst: string, monthFirst: string] | null {
  const [one, other] = [momentOf(text, 'day', true), momentOf(text, 'month', true)];
  return one === null || other === null || one === other ? null : [yearFirst(one), yearFirst(other)];
}

function yearFirst(serial: number): string {
  const { y, m, d } = partsOfSerial(serial);
  return [y, m, d].map((part) => String(part).padStart(2, '0')).join('-');
}

/** Whether a moment is a mere time of day, or a length of time. */
export function isTimeAlone(text: string): boolean {
  return TIME.exec(text.trim())?.[0] === text.trim();
}

/** Whether this may be how a workbook shows the day of that number: "Sunday, March 22, 2026", "22-Mar", "2026年3月22日". */
export function showsDayOf(text: string, serial: number): boolean {
  // Smaller numbers are amounts, which may look like the year of their day.
  if (!(serial > 2000 && serial < LAST_SERIAL) || text.length > LONGEST) return false;
  const { y, m, d } = partsOfSerial(serial);
  const numbers = text.replace(TIME, '').match(/\d+/g) ?? [];
  // Elsewhere, "9" and "2.10" may be thousands.
  const isDay =
    isOfOurTime(serial) || (numbers.length > 1 ? parseNumericText(text) === null : /\p{L}\D*\d/u.test(text));
  return (
    isDay &&
    numbers.length > 0 &&
    numbers.every((part) => part.length !== 3 && [y, y % 100, m, d].includes(Number(part)))
  );
}

/**
 * From 1987 to 2050. Were it an amount in thousands, it would be shown as 32 to 55, which is neither its day nor its year: "20" and "20.03"
 * are days then.
 */
export function isOfOurTime(serial: number): boolean {
  return serial > 32_000 && serial < 55_000;
}

/**
 * Reads the days of one column, to sort by them; words may stand behind a day. With slashes the month stands first, as long as the others don't
 * say otherwise. Section numbers such as "1.2.10" are no days, and neither are numbers such as "2026-07-32", which go with those like them. Where
 * each text is a day, "5 March" and "31-03-26" are some, too.
 */
export function daysOfColumn(given: readonly string[], lang = ''): (text: string) => number | null {
  const ownText = (text: string) => plainText(withEnglishMonth(text.trim(), lang));
  const texts = given.map(ownText);
  const told = dayOrderAmong(texts.map((text) => [text]));
  const order = told ?? 'month';
  const year = new Date().getFullYear();
  const filled = texts.filter(Boolean);
  const dotted = told === null ? SURELY_DOTTED : DOTTED;
  const asDay = (text: string) =>
    momentOf(
      IS_SECTION.test(text) ? text : withYear(text, year),
      order,
      HAS_SHORT_YEAR.test(text) || dotted.test(text),
    );
  const areDaysAlone = filled.every((text) => !isTimeAlone(text) && asDay(text) !== null);
  if (areDaysAlone && (order === 'year' || !areShelves(filled))) return (text) => asDay(ownText(text));
  const startingWithYear = texts.filter((text) => STARTS_WITH_YEAR.test(text));
  const areDays =
    startingWithYear.every((text) => yearFirstDay(text, STARTS_WITH_YEAR) !== null) ||
    texts.some((text) => dayAtStart(text, order, dotted) !== null);
  return (one) => {
    const text = ownText(one);
    const day = dayAtStart(text, order, dotted) ?? (areDays ? yearFirstDay(text, STARTS_WITH_YEAR) : null);
    const [time] = (day !== null && TIME.exec(text)) || [];
    return day === null || !time ? day : day + partOfDay(time);
  };
}

/** "10-02-01" is a place in a store: such numbers begin with 01, and hardly go beyond 12. The years of a list seldom do so. */
function areShelves(texts: readonly string[]): boolean {
  const last = texts.map((text) => (HAS_SHORT_YEAR.test(text) ? Number(text.slice(6, 8)) : Infinity));
  return last.includes(1) && last.every((number) => number <= 12);
}

/** "Sunday, March 22, 2026" is that day without its name, too. */
function plainText(text: string): string {
  return withLatinDigits(text.trim()).replace(WEEKDAY, '');
}

function dayAtStart(given: string, order: DayOrder, dotted: RegExp): number | null {
  const text = withSlashes(given);
  return dotted.test(text) ? dottedDay(text) : (slashedDay(text, order) ?? namedDay(text));
}

function wholeDay(given: string, order: DayOrder, isDay: boolean): number | null {
  const yearFirst = yearFirstDay(given, ANY_YEAR_FIRST);
  if (yearFirst !== null) return yearFirst;
  const text = withSlashes(given, isDay).replace(/(?<=\d{4})\.$/, '');
  const isWhole = (form: RegExp) => form.exec(text)?.[0] === text;
  if (isDay && HAS_SHORT_YEAR.test(given)) {
    const [first, month, last] = given.split('-') as [string, string, string];
    const inYear = dayOf(first, month, last);
    return order === 'year' ? (inYear ?? slashedDay(text, order)) : (slashedDay(text, order) ?? inYear);
  }
  if (isWhole(DOTTED)) return isDay || SURELY_DOTTED.test(text) ? dottedDay(text) : null;
  return isWhole(SLASHED) ? slashedDay(text, order) : namedDay(text);
}

function dottedDay(text: string): number | null {
  const [, day, month, year] = DOTTED.exec(text) ?? [];
  return year ? dayOf(year, month!, day!) : null;
}

function yearFirstDay(text: string, form: RegExp): number | null {
  const [, year, month, day] = form.exec(text) ?? [];
  return year ? dayOf(year, month!, day!) : null;
}

/** 25/12/2026 is Christmas also where the month stands first. */
function slashedDay(text: string, order: DayOrder): number | null {
  const [, one, other, year] = SLASHED.exec(text) ?? [];
  if (!year) return null;
  const [day, month] = order === 'day' ? [one!, other!] : [other!, one!];
  return dayOf(year, month, day) ?? dayOf(year, day, month);
}

function namedDay(text: string): number | null {
  const [, before, name, after, year] = NAMED.exec(text) ?? [];
  if (!year || !before === !after) return null;
  return dayOf(year, String(MONTHS.indexOf(name!.toLowerCase()) / 3 + 1), (before ?? after)!);
}

/** 22-03-2026 as 22/03/2026; among days, 22-3-26, too. */
function withSlashes(text: string, isDay = false): string {
  return text.trim().replace(isDay ? ANY_HYPHENED : HYPHENED, '$1/$2/');
}

function partOfDay(time: string): number {
  const [hours = 0, minutes = 0, seconds = 0] = time.match(/\d+/g)!.map(Number);
  const half = /[ap](?=m$)/i.exec(time)?.[0].toLowerCase();
  const hour = half ? (hours % 12) + (half === 'p' ? 12 : 0) : hours;
  return (hour * 3600 + minutes * 60 + seconds) / 86_400;
}

/** Two digits below this one mean a year from 2000 on, the others one before. */
export const FIRST_OF_1900S = 30;

/** Two digits mean a year between 1930 and 2029. */
export function fullYear(year: number): number {
  if (year < 0 || year > 99) return year;
  return year < FIRST_OF_1900S ? 2000 + year : 1900 + year;
}

/** A cell may hold a whole letter. */
const LONGEST = 60;
const WEEKDAY = /^(?:mon|tue|wed|thu|fri|sat|sun)(?:s|nes|rs|ur)?(?:day)?\.?,? (?=.*\d{4}(?!\d))/i;
/** The end of the year 9999. */
const LAST_SERIAL = 2_958_466;
/** "9:30", "17:05:30" or "9:30 pm". Hours may have been added up. */
const TIME = /(?<![\d:])\d{1,4}:[0-5]\d(?::[0-5]\d)?(?:\s?[ap]m)?$/i;
/** "2024-12-31", "2024/12/31", "2024. 12. 31." and "2024年12月31日". */
const ANY_YEAR_FIRST = /^(\d{4})(?:[-/年]|[.년] ?)(\d{1,2})(?:[-/月]|[.월] ?)(\d{1,2})[.日일]?$/;
/** The same with a time or words behind it, but not "2024-12-31-007". */
const STARTS_WITH_YEAR =
  /^(\d{4})(?:[-/年]|[.년] ?)(\d{1,2})(?:[-/月]|[.월] ?)(\d{1,2})(?!\d|[-/.]\d|(?!T\d)[a-z])/i;
const DOTTED = /^(\d{1,2})\. ?(\d{1,2})\. ?(\d{4}|\d\d)(?![\d.])/;
/** "3.5.27" and "1.2.3", and what goes on behind them. */
const IN_THREE_PARTS = /^\s*\d{1,3}\. ?\d{1,3}\. ?\d{1,3}(?!\d)/;
const ENDS_WITH_YEAR = /^\d+\. ?\d+\. ?(?:0\d|1[3-9]|[2-9]\d)/;
const SURELY_DOTTED = /^(?:\d{1,2}\. ?\d{1,2}\. ?\d{4}|\d\d\.\d\d\.\d\d)(?![\d.])/;
const SLASHED = /^(\d{1,2})\/(\d{1,2})\/(\d{4}|\d\d)(?![\d/])/;
const HYPHENED = /^(\d{1,2})-(\d{1,2})-(?=\d{4}(?![\d-]))/;
const ANY_HYPHENED = /^(\d{1,2})-(\d{1,2})-(?=(?:\d{4}|\d\d)(?![\d-]))/;
/** Of a text such as "1.2.", which may be the 1st of February elsewhere. */
const IS_SECTION = /^(?!\d\d\.\d\d)\d+\.\d+\.$/;
const HAS_SHORT_YEAR = /^\s*\d\d-\d\d-\d\d(?![\d-])/;
const MONTHS = 'janfebmaraprmayjunjulaugsepoctnovdec';
const NAMED =
  /^(?:(\d{1,2})[ -])?(jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*\.?(?: (\d{1,2}),)?[ -](\d{4}|(?<=[ -][a-z]{3}[ -])\d\d)$/i;

/** Null for a day that there isn't. */
function dayOf(year: string, month: string, day: string): number | null {
  const serial = dateSerial(fullYear(Number(year)), Number(month), Number(day));
  const { m, d } = partsOfSerial(serial);
  return m === Number(month) && d === Number(day) ? serial : null;
}
