// A day or a time that comes into a cell has a number behind its text where days are numbers: below those of a workbook, and in a cell that is
// shown as a day. Everywhere else it stays a text.
import type { GridNumberFormat } from '../../page/format/document-values.ts';
import { withYear } from './days-without-year.ts';
import { parseNumericText } from './numeric-text.ts';
import type { DayOrder } from './values.ts';
import { dayOrderAmong, isTimeAlone, momentOf, type ShownCell, showsDayOf } from './written-days.ts';

export interface MomentPlace {
  /** What the cell's number is shown as, where it has a format. */
  kind?: GridNumberFormat | undefined;
  /** Whether the cell held a number behind its text, which the new text takes the place of. */
  hadNumber?: boolean;
  /** The others of its column, the nearest first. */
  near: Iterable<ShownCell>;
  /** What stands first in 1/2/2026 where the text comes from, if that is known. */
  from?: DayOrder | null | undefined;
  /** The same where neither that nor the others tell. */
  order: DayOrder;
}

/** The number of the text; null where it is none, or stays one. */
export function newMoment(given: string, { kind, hadNumber, near, from, order }: MomentPlace): number | null {
  const text = ofThisYear(given);
  // Most texts are no days, and there may be thousands of them.
  if (momentOf(text, 'day', true) === null) return null;
  const isSure = momentOf(given, 'day') !== null;
  const isAmongDays = kind ? canShow(kind, text) : holdAlike(near, isTimeAlone(text), isSure);
  if (!isAmongDays && (kind || !hadNumber)) return null;
  // The number may have been an amount: there, "1.2.26" is no day.
  const inOrder = (each: DayOrder) => momentOf(isAmongDays ? text : given, each, isAmongDays);
  const dayFirst = inOrder('day');
  if (dayFirst === inOrder('month') && dayFirst === inOrder('year')) return dayFirst;
  return inOrder(from ?? dayOrderAmong(near) ?? dayOrderAmong([[text]]) ?? order);
}

/** Among days, "22/3", "22.3." and "22-Mar" are days of this year. */
function ofThisYear(text: string): string {
  const year = new Date().getFullYear();
  return /^\d{1,2}\/\d{1,2}$/.test(text) ? `${text}/${year}` : withYear(text, year);
}

/** The cells of a column around a row, the nearest first. They are only read as far as somebody asks. */
export function cellsAround(row: number, cellAt: (row: number) => ShownCell | null): Iterable<ShownCell> {
  return {
    *[Symbol.iterator]() {
      for (let away = 1; away <= ROWS_LOOKED_AT; away++) {
        for (const cell of [cellAt(row - away), cellAt(row + away)]) if (cell) yield cell;
      }
    },
  };
}

const ROWS_LOOKED_AT = 100;

/** 9:30 is no day, and a day has no time to show. */
export function canShow(kind: GridNumberFormat, text: string): boolean {
  if (kind === 'time') return text.includes(':');
  return (kind === 'date' || kind === 'datetime') && !isTimeAlone(text);
}

/** What may be something else, as "1/2" may be a half, is a day only where the next number is one: nobody would see it in a sum of amounts. */
function holdAlike(cells: Iterable<ShownCell>, isTime: boolean, isSure: boolean): boolean {
  for (const [text, number] of cells) {
    const isAlike =
      number != null && isTimeAlone(text) === isTime && (isTime || showsDayOf(text, Number(number)));
    if (isAlike) return true;
    if (!isSure && (number != null || parseNumericText(text) !== null)) return false;
  }
  return false;
}
