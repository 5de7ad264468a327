/*
 * Turns dates into serial numbers and back, so that formulas can reckon with days. Arguments that
 * are dates go through one reader, which takes texts by the table's locale; the functions then
 * floor the serial, split it into year, month and day, or shift it by months.
 */
import { type DateParts, dateSerial, partsOfSerial, shiftMonths } from '../formula/date-serials.ts';
import { dayAsked } from '../formula/read-value.ts';
import { CalcError } from '../formula/values.ts';
import { fullYear } from '../formula/written-days.ts';
import { type FunctionCall, type FunctionFamily, fn } from './grid-function.ts';

/** Dates, which count in days. */
export const DATES: FunctionFamily = {
  DATE: fn(3, 3, 'A date from year, month and day', (call) => {
    // Fractions are dropped downwards before the year is completed: 25 becomes 2025, but 30
    // becomes 1930.
    const [year, month, day] = [call.number(0), call.number(1), call.number(2)].map(Math.floor);
    return dateSerial(fullYear(year!), month!, day!);
  }),
  TODAY: fn(0, 0, 'Today’s date', () => {
    const now = new Date();
    // The day is that of the local clock, and getMonth counts from 0.
    return dateSerial(now.getFullYear(), now.getMonth() + 1, now.getDate());
  }),
  YEAR: fn(1, 1, 'The year of a date', (call) => parts(call).y),
  MONTH: fn(1, 1, 'The month of a date', (call) => parts(call).m),
  DAY: fn(1, 1, 'The day of a date', (call) => parts(call).d),
  WEEKDAY: fn(1, 2, 'The day of the week, from Sunday as 1; 2 counts from Monday', (call) => {
    const first = FIRST_DAYS[Math.floor(call.number(1, 1))];
    if (!first) throw CalcError.of('#VALUE!');
    const [weekday, one] = first;
    // Serial 45752, a Saturday, gives 45751 % 7 = 6, plus 1 is 7; counted from Monday it is 5 + 1
    // = 6. Adding 7 keeps the remainder from being negative for small serials.
    return ((((Math.floor(serial(call, 0)) - 1 - weekday) % 7) + 7) % 7) + one;
  }),
  DAYS: fn(
    2,
    2,
    'The days between two dates',
    (call) => Math.floor(serial(call, 0)) - Math.floor(serial(call, 1)),
  ),
  EDATE: fn(2, 2, 'The same day some months on', (call) => shiftMonths(parts(call), months(call), false)),
  EOMONTH: fn(2, 2, 'The last day of a month some months on', (call) =>
    shiftMonths(parts(call), months(call), true),
  ),
};

/** By the kind of count: the weekday that comes first, from Sunday as 0, and its number. */
const FIRST_DAYS: Record<number, [weekday: number, one: number]> = {
  1: [0, 1],
  2: [1, 1],
  3: [1, 0],
  11: [1, 1],
  12: [2, 1],
  13: [3, 1],
  14: [4, 1],
  15: [5, 1],
  16: [6, 1],
  17: [0, 1],
};

/**
 * May have a time of day as its fraction. Callers that count whole days floor it themselves.
 */
function serial(call: FunctionCall, at: number): number {
  return dayAsked(call.value(at), call.parser.locale);
}

function parts(call: FunctionCall): DateParts {
  return partsOfSerial(serial(call, 0));
}

/**
 * Cuts towards zero, so -1.5 goes back one month, where flooring would go back two.
 */
function months(call: FunctionCall): number {
  return Math.trunc(call.number(1));
}
