/** Takes what was typed into a cell: a formula, another number behind a format, or plain words. */
import { formatGridDisplay } from '#shared/sheets/formats/format-display.ts';
import { ADDED_HOURS, formatOn, type GridFormat, showsAddedHours } from '#shared/sheets/formats/grid-format.ts';
import { withEnglishMonth } from '#shared/sheets/formula/month-names.ts';
import { cellsAround, type MomentPlace, newMoment } from '#shared/sheets/formula/new-moments.ts';
import {
  decimalSignOf,
  isCode,
  MONEY_SIGNS,
  numberWithComma,
  parseNumericText,
  pointedThousands,
  withLatinDigits,
  withMinus,
  withoutCurrency,
} from '#shared/sheets/formula/numeric-text.ts';
import type { DayOrder } from '#shared/sheets/formula/values.ts';
import { isTimeAlone, type ShownCell } from '#shared/sheets/formula/written-days.ts';
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { evaluateGridSourceCell } from '#shared/sheets/grid/evaluator.ts';
import { ownDayOrder } from '#shared/sheets/grid/grid-locale.ts';
import { GRID_ATTRS, GRID_NUM_ATTR, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { askWhichDay } from './asked-day.ts';
import { colElementAt, countedText, domIO, formulaIn, gridLocaleOf, gridSourceOf } from './dom-io.ts';
import { recalcGridTable } from './recalculate.ts';
import { addressMapOf, anchorOf } from './table-views.ts';

/** Answers whether anything changed. What the cell showed on arrival is no change, whatever is behind it. */
export function commitGridCell(cell: HTMLTableCellElement): boolean {
  const table = cell.closest('table');
  if (!table) return false;
  const hasTaken = takeCellText(table, cell);
  const hasChanged = (table.hasAttribute(GRID_ATTRS.grid) && recalcGridTable(table, null, cell)) || hasTaken;
  if (cell.getAttribute(GRID_ATTRS.error) === '#VALUE!') askWhichDay(table, cell);
  return hasChanged;
}

/**
 * The same without working anything out, for whoever writes many cells. `into` may be a copy that stands nowhere: then nothing else
 * changes. `from`: in which order the text's own page writes days.
 */
export function takeCellText(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  into = cell,
  from?: DayOrder | null,
): boolean {
  const typed = countedText(into).trim();
  let hasChanged = false;
  if (isWrittenFormula(typed)) {
    const old = into.getAttribute(GRID_ATTRS.formula);
    const formula = typed === old ? old : formulaIn(table, typed);
    if (formula !== old) {
      into.setAttribute(GRID_ATTRS.formula, formula);
      const format = effectiveGridFormat(cell);
      if (format?.kind === 'time' && !showsAddedHours(format) && addsUp(formula)) showAddedHours(into);
      hasChanged = true;
    }
    if (into === cell && !table.hasAttribute(GRID_ATTRS.grid)) {
      table.setAttribute(GRID_ATTRS.grid, '');
      hasChanged = true;
    }
  } else if (into.hasAttribute(GRID_ATTRS.formula) && !isShownResult(table, cell, typed)) {
    for (const name of [GRID_ATTRS.formula, GRID_ATTRS.error, GRID_ATTRS.value]) into.removeAttribute(name);
    hasChanged = true;
  }
  const format = into.hasAttribute(GRID_ATTRS.formula) ? undefined : effectiveGridFormat(cell);
  if (format === undefined) return hasChanged;
  // Nothing would look after the number beside a text in a table that never calculates.
  if (!format && !table.hasAttribute(GRID_ATTRS.grid) && !into.hasAttribute(GRID_ATTRS.value))
    return hasChanged;
  const isAmount = format ? format.kind === 'currency' : into.hasAttribute(GRID_ATTRS.value);
  const amount = asInTheBooks(table, cell, into, typed);
  const written = isAmount ? withoutCurrency(amount) : amount;
  const number =
    dayWithoutYear(table, cell, format, typed) ??
    numberAsAround(table, cell, format, written) ??
    (format && NO_AMOUNT.test(written) && isCode(written) ? null : parseNumericText(written)) ??
    momentIn(table, cell, typed, {
      kind: format?.kind,
      hadNumber: into.hasAttribute(GRID_ATTRS.value),
      from,
    });
  // No clock shows 30:00.
  const isLong = number !== null && number >= 1 && isTimeAlone(typed);
  if (format?.kind === 'time' && isLong && !showsAddedHours(format)) showAddedHours(into);
  if (settleStoredNumber(table, into, format, typed, number)) hasChanged = true;
  return hasChanged;
}

function showAddedHours(cell: Element): void {
  cell.setAttribute(GRID_VIEW_ATTRS.format, ADDED_HOURS.kind);
  cell.setAttribute(GRID_VIEW_ATTRS.decimals, String(ADDED_HOURS.decimals));
}

/** What adds up the hours of a week shows no time of day. Two cells may be when somebody begins, and how long it takes. */
export function addsUp(formula: string): boolean {
  return /^\s*=\s*(?:SU[MB]|\$?[a-z]+\$?\d+(?:\s*\+\s*\$?[a-z]+\$?\d+){2,}\s*$)/i.test(formula);
}

/** Where a cell is shown as a day, and the language writes 22.03.2026, "22.3" is that day, and not 22 days after 1899. */
function dayWithoutYear(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  format: GridFormat | null,
  typed: string,
): number | null {
  const isOne = format?.kind === 'date' && gridLocaleOf(table).day?.startsWith('dd.');
  return isOne && /^\d{1,2}\.\d{1,2}$/.test(typed) ? momentIn(table, cell, `${typed}.`, format) : null;
}

/** "($1,300)" is below zero, and "(1,300)" is where such an amount stood, or stands in the column. Elsewhere, it is no number. */
export function asInTheBooks(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  into: HTMLTableCellElement,
  typed: string,
): string {
  const amount = withMinus(typed);
  if (amount === typed || [...MONEY_SIGNS].some((sign) => typed.includes(sign))) return amount;
  const isBelowZero = (one: Element) => Number(one.getAttribute(GRID_ATTRS.value)) < 0;
  const { at, anchor } = addressMapOf(table);
  const { row, col } = anchor.get(cell) ?? { row: 0, col: -1 };
  const near = at.slice(Math.max(0, row - ROWS_LOOKED_AT), row + ROWS_LOOKED_AT);
  const others = near.flatMap((slots) => slots[col] ?? []).filter(isBelowZero);
  const isUsual = others.some((other) => other !== cell && /^[^\d]*\(/.test(other.textContent ?? ''));
  return isUsual || isBelowZero(into) ? amount : typed;
}

/** As telephone and card numbers are: a format for amounts would take their digits for one. */
const NO_AMOUNT = /\d\s+\d|^[+0]\d{8}/;

/** The format that a cell is shown by: its own, else its column's. */
export function effectiveGridFormat(cell: HTMLTableCellElement): GridFormat | null {
  const table = cell.closest('table');
  const col = anchorOf(cell)?.col;
  const column = table && col !== undefined ? colElementAt(table, col) : null;
  return formatOn(domIO, cell) ?? (column && formatOn(domIO, column));
}

function isShownResult(table: HTMLTableElement, cell: HTMLTableCellElement, typed: string): boolean {
  const place = anchorOf(cell);
  if (!place) return false;
  const { display, raw } = evaluateGridSourceCell(gridSourceOf(table), place.row, place.col);
  const format = effectiveGridFormat(cell);
  const number = parseNumericText(raw || display);
  const formatted =
    format && number !== null ? formatGridDisplay(number, format, gridLocaleOf(table)) : display;
  return typed === display.trim() || typed === formatted.trim();
}

/** A cell without a formula keeps its number in full beside what it shows. */
function settleStoredNumber(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  format: GridFormat | null,
  typed: string,
  read: number | null,
): boolean {
  const stored = cell.getAttribute(GRID_ATTRS.value);
  if (stored === null && format?.kind !== 'percent' && read === parseNumericText(typed)) return false;
  const held = stored === null ? Number.NaN : Number(stored);
  const shown =
    format && Number.isFinite(held) ? formatGridDisplay(held, format, gridLocaleOf(table)).trim() : null;
  if (shown !== null && typed === shown) return false;
  let number = read;
  if (number === null) {
    cell.removeAttribute(GRID_ATTRS.value);
    return stored !== null;
  }
  if (format?.kind === 'percent' && !/[%٪％]\)?$/.test(typed)) number = Number((number / 100).toPrecision(15));
  if (Math.abs(number - held) <= 1e-12) return false;
  cell.setAttribute(GRID_ATTRS.value, String(number));
  return true;
}

/**
 * "1.500" is fifteen hundred where a format shows it so, in a column with "850,50", below the "12.500" of a file that meant twelve
 * thousand, and where the page's language writes it so and the column says nothing else. Null where it is read as everywhere.
 */
function numberAsAround(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  format: GridFormat | null,
  typed: string,
): number | null {
  const number = numberWithComma(typed);
  if (number === null) return null;
  if (format) return format.kind !== 'text' && gridLocaleOf(table).decimal === ',' ? number : null;
  const { at, anchor } = addressMapOf(table);
  const place = anchor.get(cell);
  if (!place) return null;
  const near = at.slice(Math.max(0, place.row - ROWS_LOOKED_AT), place.row + ROWS_LOOKED_AT);
  // Results are written as the page's language has it.
  const isWritten = (other: Element) => other !== cell && !other.hasAttribute(GRID_ATTRS.formula);
  const others = near.flatMap((slots) => slots[place.col] ?? []).filter(isWritten);
  const sign = decimalSignOf(others.map((other) => other.textContent ?? ''));
  if (sign === ',') return number;
  const isOwnWay = gridLocaleOf(table).decimal === ',';
  for (let away = 1; away <= ROWS_LOOKED_AT; away++) {
    for (const row of [place.row - away, place.row + away]) {
      const other = at[row]?.[place.col];
      const read = other && isWritten(other) ? numberWithComma(other.textContent ?? '') : null;
      const held = other?.getAttribute(GRID_ATTRS.value) ?? null;
      // One that has no number beside it was written before the language was heard.
      if (read !== null && (held !== null || !isOwnWay)) return held === String(read) ? number : null;
    }
  }
  return sign === null && isOwnWay ? readerIn(table, near.flat())(typed) : null;
}

const ROWS_LOOKED_AT = 100;

/**
 * Reads amounts of a column that doesn't tell, where commas stand before decimals. In Mexico, 1,200 is more than a thousand, and in Spain
 * 1.200 is: what else people have typed around it may tell.
 */
export function readerIn(
  table: HTMLTableElement,
  around: readonly (Element | null)[],
): (text: string) => number | null {
  if (domIO.lang(table) !== 'es') return numberWithComma;
  const typed = around.filter(
    (cell) => cell && !cell.hasAttribute(GRID_ATTRS.formula) && !cell.hasAttribute(GRID_ATTRS.value),
  );
  const sign = decimalSignOf(typed.map((cell) => cell!.textContent ?? ''));
  if (sign === '.') return () => null;
  return sign === ',' ? numberWithComma : pointedThousands;
}

/** The number of a day or a time that is written into the cell; null where it is none, or stays a text. */
export function momentIn(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  text: string,
  place: Omit<MomentPlace, 'near' | 'order'> = {},
): number | null {
  // Thousands of words may be pasted at once.
  if (!/\p{Nd}/u.test(text)) return null;
  const { at, anchor } = addressMapOf(table);
  const { row, col } = anchor.get(cell) ?? { row: 0, col: -1 };
  const isSurelyOne = place.kind || place.hadNumber;
  const near = cellsAround(row, (other) => {
    const beside = at[other]?.[col];
    // Among texts, a day stays one: they needn't be read.
    const isNumber = beside?.hasAttribute(GRID_ATTRS.value) || beside?.hasAttribute(GRID_NUM_ATTR);
    return beside && (isSurelyOne || isNumber) ? shownCell(beside) : null;
  });
  return newMoment(momentText(table, text), { ...place, near, order: dayOrderOf(table) });
}

/** As a day or a time is read, whatever digits and names of months the page's language has. */
export function momentText(table: HTMLTableElement, text: string): string {
  return withEnglishMonth(withLatinDigits(text.trim()), domIO.lang(table));
}

export function shownCell(cell: Element): ShownCell {
  return [(cell.textContent ?? '').trim(), cell.getAttribute(GRID_ATTRS.value)];
}

/** Where the cells don't tell, the page's language does, or the country of whoever writes. */
export function dayOrderOf(table: HTMLTableElement): DayOrder {
  return gridLocaleOf(table).dayOrder ?? ownDayOrder() ?? 'month';
}
