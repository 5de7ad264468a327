// The one reader of texts: what a text is worth to a formula, whether it stands in a cell, in quotes, or is what a function answers. Signs
// and functions are handed the value, and read no text again.
import { ownDayOrder } from '../grid/grid-locale.ts';
import { isCode, parseNumericText, withLatinDigits } from './numeric-text.ts';
import { momentReader } from './read-moments.ts';
import { CalcError, type DayOrder, type GridLocale, type GridValue, WrittenNumber } from './values.ts';
import { isTimeAlone } from './written-days.ts';

/**
 * What a cell holds. An amount is a number; a day, a time and a telephone number stay as they are written, with their number behind them.
 * `order`, what the days of its column have first, is only asked where 1/2/2027 may be two days, and 3.5.27 a day or a section.
 */
export function valueOfCell(text: string, locale: GridLocale, order?: () => DayOrder | null): GridValue {
  if (SURELY_AMOUNT.test(text)) return Number(text);
  const value = valueOfText(text, locale, order);
  return value instanceof WrittenNumber && !value.isMoment && !isCode(text) ? value.number : value;
}

/** The same for a text that a formula writes: "05" stays one, and can be reckoned with. */
export function valueOfText(text: string, locale: GridLocale, order?: () => DayOrder | null): GridValue {
  const value = readOnce(text, locale);
  if (typeof value === 'string') return value;
  if (value instanceof DayAmongDays) return order?.() ? value.day : text;
  if (value.other === undefined) return value;
  const told = order?.() ?? locale.dayOrder;
  return told ? new WrittenNumber(text, told === 'day' ? value.other : value.number, 'day') : value;
}

/** "3.5.27": where no other days stand, it is the number of a section. */
class DayAmongDays {
  readonly day: WrittenNumber;

  constructor(day: WrittenNumber) {
    this.day = day;
  }
}

type Reading = string | WrittenNumber | DayAmongDays;

/** Long columns hold the same texts again and again, and are read for each edit. */
function readOnce(text: string, locale: GridLocale): Reading {
  if (text.length > LONGEST) return text;
  let known = read.get(locale);
  if (!known) read.set(locale, (known = new Map()));
  let value = known.get(text);
  if (value === undefined) {
    value = readText(text, locale);
    if (known.size >= MOST_TEXTS) known.clear();
    known.set(text, value);
  }
  return value;
}

const read = new WeakMap<GridLocale, Map<string, Reading>>();
/** A cell may hold a whole letter. */
const LONGEST = 60;
/** As many as a sheet may have rows. */
const MOST_TEXTS = 100_000;

function readText(text: string, { lang = '' }: GridLocale): Reading {
  const amount = parseNumericText(text);
  if (amount !== null) return new WrittenNumber(text, amount);
  const [dayFirst, monthFirst] = momentReader({ lang, isAmongDays: false, year: null })(text);
  if (dayFirst === null || monthFirst === null) return shortDay(text) ?? text;
  const other = dayFirst === monthFirst ? undefined : dayFirst / SECONDS;
  const kind = isTimeAlone(withLatinDigits(text)) ? 'hours' : 'day';
  return new WrittenNumber(text, monthFirst / SECONDS, kind, other);
}

function shortDay(text: string): DayAmongDays | null {
  if (!SHORT_DAY.test(text)) return null;
  const [day] = momentReader({ lang: '', isAmongDays: true, year: null })(text);
  return day === null ? null : new DayAmongDays(new WrittenNumber(text, day / SECONDS, 'day'));
}

/**
 * What a function that asks for a day makes of a value. "1.2.26", "5 March" and "March 2027" are days there, and no sections. Where nothing
 * tells which day 1/2/2027 is, it is the one that people of this computer's country mean.
 */
export function dayAsked(value: GridValue, { lang = '', dayOrder = ownDayOrder() }: GridLocale): number {
  if (typeof value === 'number') return value;
  if (value instanceof WrittenNumber) return (dayOrder === 'day' && value.other) || value.number;
  const read = momentReader({ lang, isAmongDays: true, year: new Date().getFullYear() });
  const [dayFirst, monthFirst] =
    [value, `1 ${value}`, value.slice(0, 10)].map(read).find(([day]) => day !== null) ?? [];
  const seconds = dayOrder === 'day' ? dayFirst : monthFirst;
  if (seconds == null) throw CalcError.of('#VALUE!');
  return seconds / SECONDS;
}

const SECONDS = 86_400;
const SHORT_DAY = /^\s*\d{1,2}\. ?\d{1,2}\. ?\d\d(?!\d|\.)/;
/** Most cells of a long sheet: not 007, and no more digits than a number keeps. */
const SURELY_AMOUNT = /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/;
