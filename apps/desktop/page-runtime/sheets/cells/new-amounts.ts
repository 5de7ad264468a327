/**
 * Amounts that were written into cells without being typed there. The number in full beside one is still that of the old text, which would
 * be shown again; and a document's table has none beside its "1.250" before there was anything to work out.
 */
import { heldText } from '#shared/documents/dom/held-text.ts';
import { formatGridDisplay } from '#shared/sheets/formats/format-display.ts';
import {
  decimalSignOf,
  numberWithComma,
  parseNumericText,
  readerAmong,
  withLatinDigits,
  withMinus,
  withoutCurrency,
} from '#shared/sheets/formula/numeric-text.ts';
import { dayOrderAmong, isTimeAlone, momentOf } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { noteSheetCells, sheetCellsTable } from '../edits/transaction.ts';
import {
  asInTheBooks,
  dayOrderOf,
  effectiveGridFormat,
  momentIn,
  readerIn,
  shownCell,
  takeCellText,
} from './commit-cell.ts';
import { gridLocaleOf } from './dom-io.ts';
import { addressMapOf } from './table-views.ts';

/** Answers whether there were any. `skip` is left alone. */
export function takeNewAmounts(table: HTMLTableElement, skip: HTMLTableCellElement | null): boolean {
  const locale = gridLocaleOf(table);
  const readers = new Map<number, (text: string) => number | null>();
  let hasTaken = false;
  for (const [cell, { col }] of addressMapOf(table).anchor) {
    if (cell === skip || cell.hasAttribute(GRID_ATTRS.formula)) continue;
    const stored = cell.getAttribute(GRID_ATTRS.value);
    const format = effectiveGridFormat(cell);
    const text = heldText(cell).trim();
    if (format) {
      if (stored !== null && isAnotherDay(text, stored) && takeCellText(table, cell)) hasTaken = true;
      if (stored === null || !AMOUNTS.has(format.kind)) continue;
      const shown = amountIn(formatGridDisplay(Number(stored), format, { decimal: '.' }));
      // A table that comes from a page in another language says the same with its own signs.
      if (shown === amountIn(text) || shown === numberWithComma(withoutCurrency(text))) continue;
      if (takeCellText(table, cell)) hasTaken = true;
      continue;
    }
    if (!readers.has(col)) readers.set(col, readerAmong(writtenIn(table, col), locale));
    const isBelowZero =
      stored !== null && (Number(stored) < 0 || asInTheBooks(table, cell, cell, text) !== text);
    const number = isAnotherDay(text, stored)
      ? String(momentIn(table, cell, text, { hadNumber: true }) ?? stored)
      : numberBeside(withoutCurrency(text), stored, isBelowZero, readers.get(col)!);
    if (number === stored) continue;
    if (number === null) cell.removeAttribute(GRID_ATTRS.value);
    else cell.setAttribute(GRID_ATTRS.value, number);
    hasTaken = true;
  }
  return hasTaken;
}

/**
 * What was typed before its column counted as it does now gets its number, too. `taken` are the cells that a step has brought; what changes with
 * them belongs to it. Answers whether anything did.
 */
export function takeOlderNumbers(table: HTMLTableElement, taken: readonly HTMLTableCellElement[]): boolean {
  if (!sheetCellsTable(table)) return false;
  const older = [...olderAmounts(table, taken), ...olderMoments(table, taken)].filter(
    ([, number]) => number !== null,
  );
  noteSheetCells(
    table,
    older.map(([cell]) => cell),
  );
  for (const [cell, number] of older) cell.setAttribute(GRID_ATTRS.value, String(number));
  return older.length > 0;
}

/**
 * In an older German sheet, "1.200" has no number beside it, and counts as 1.2. Once an amount of its column is taken as the language writes
 * it, so are those.
 */
function olderAmounts(table: HTMLTableElement, taken: readonly HTMLTableCellElement[]): Numbered[] {
  if (gridLocaleOf(table).decimal !== ',') return [];
  const { at, anchor } = addressMapOf(table);
  const telling = taken.filter((cell) => {
    const stored = cell.getAttribute(GRID_ATTRS.value);
    return stored !== null && Number(stored) === numberWithComma(heldText(cell)) && isPlain(cell);
  });
  const cols = new Set(telling.map((cell) => anchor.get(cell)?.col ?? -1));
  return [...cols].flatMap((col) => {
    const cells = at.flatMap((slots) => slots[col] ?? []).filter(isOlder);
    const sign = cells.length ? decimalSignOf(writtenIn(table, col)) : '.';
    if (sign === '.') return [];
    const read = sign === ',' ? numberWithComma : readerIn(table, at.flat());
    return cells.map((cell) => [cell, read(heldText(cell))] as const);
  });
}

/**
 * In older sheets, days that were written below those of a workbook are texts. As soon as one counts there, all do, however far away they
 * stand: of half a column, the last day would be the wrong one.
 */
function olderMoments(table: HTMLTableElement, taken: readonly HTMLTableCellElement[]): Numbered[] {
  const { at, anchor } = addressMapOf(table);
  const isMoment = (cell: Element) => momentOf(heldText(cell), 'day', true) !== null;
  const kindOf = (cell: Element) => (isTimeAlone(heldText(cell)) ? 'time' : 'datetime');
  const counting = new Map<number, Set<string>>();
  for (const cell of taken) {
    if (!cell.hasAttribute(GRID_ATTRS.value) || !isPlain(cell) || !isMoment(cell)) continue;
    const { col } = anchor.get(cell)!;
    counting.set(col, (counting.get(col) ?? new Set()).add(kindOf(cell)));
  }
  return [...counting].flatMap(([col, kinds]) => {
    const cells = at.flatMap((slots) => slots[col] ?? []);
    const older = cells.filter(
      (cell) =>
        !cell.hasAttribute(GRID_ATTRS.value) && isMoment(cell) && kinds.has(kindOf(cell)) && isPlain(cell),
    );
    if (!older.length) return [];
    const from = dayOrderAmong(cells.map(shownCell)) ?? dayOrderOf(table);
    return older.map((cell) => {
      const text = heldText(cell).trim();
      // "10-11-12" may be a part.
      const isSure = momentOf(text, 'day') !== null;
      return [cell, momentIn(table, cell, text, { from, ...(isSure && { kind: kindOf(cell) }) })] as const;
    });
  });
}

type Numbered = readonly [cell: HTMLTableCellElement, number: number | null];

function isOlder(cell: HTMLTableCellElement): boolean {
  return !cell.hasAttribute(GRID_ATTRS.value) && numberWithComma(heldText(cell)) !== null && isPlain(cell);
}

function isPlain(cell: HTMLTableCellElement): boolean {
  return !cell.hasAttribute(GRID_ATTRS.formula) && !effectiveGridFormat(cell);
}

const AMOUNTS: ReadonlySet<string> = new Set([
  'plain',
  'integer',
  'decimal',
  'thousands',
  'percent',
  'currency',
]);

function amountIn(text: string): number | null {
  return parseNumericText(withoutCurrency(text.trim()));
}

function writtenIn(table: HTMLTableElement, col: number): string[] {
  const cells = addressMapOf(table).at.flatMap((slots) => slots[col] ?? []);
  return cells.flatMap((cell) =>
    cell.hasAttribute(GRID_ATTRS.formula) ? [] : (cell.textContent ?? '').trim(),
  );
}

/**
 * Whether the text is a day or a time, and the number beside it is neither way that of this one. A moment may be shown as its day or its time
 * alone.
 */
function isAnotherDay(text: string, stored: string | null): boolean {
  if (stored === null || parseNumericText(text) !== null) return false;
  const held = Number(stored);
  const shown = text.includes(':') ? [held, held - Math.floor(held)] : [Math.floor(held + MINUTE)];
  return (['day', 'month'] as const).every((order) => {
    const moment = momentOf(text, order);
    return moment !== null && shown.every((each) => Math.abs(moment - each) > MINUTE);
  });
}

const MINUTE = 1 / 1440;

/** What belongs beside a text without a format; null where the text says it itself. */
function numberBeside(
  given: string,
  stored: string | null,
  isBelowZero: boolean,
  read: (text: string) => number | null,
): string | null {
  const text = isBelowZero ? withMinus(given) : given;
  // In brackets, the text doesn't say it itself.
  const number = read(text) ?? (text === given ? null : parseNumericText(text));
  const isShown = [numberWithComma(text), parseNumericText(text)].some(
    (each) => each !== null && stored !== null && isRounded(Number(stored), each),
  );
  // A day of a workbook has its number, too.
  const isDay = parseNumericText(text) === null && number === null && /\d/.test(withLatinDigits(text));
  return isShown || (stored !== null && isDay) ? stored : (number?.toString() ?? null);
}

function isRounded(number: number, shown: number): boolean {
  const places = String(shown).split('.')[1]?.length ?? 0;
  return Math.abs(number - shown) <= 0.500001 / 10 ** places;
}
