/** How the numbers of cells or of whole columns are shown. */
import { heldText } from '#shared/documents/dom/held-text.ts';
import { formatGridDisplay } from '#shared/sheets/formats/format-display.ts';
import { ADDED_HOURS, type GridFormat, parseGridFormat } from '#shared/sheets/formats/grid-format.ts';
import { canShow } from '#shared/sheets/formula/new-moments.ts';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import type { DayOrder } from '#shared/sheets/formula/values.ts';
import { dayOrderAmong, isTimeAlone, momentOf } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { oneColPerColumn } from '../../editing/tables/table-structure.ts';
import { addsUp, dayOrderOf, effectiveGridFormat, momentText, shownCell } from '../cells/commit-cell.ts';
import { gridLocaleOf, writeCellText } from '../cells/dom-io.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { addressMapOf, gridRows } from '../cells/table-views.ts';

/**
 * `writeFormat` pairs these with its values by position: kind, currency, decimals. Change the
 * order in both places or in neither.
 */
const FORMAT_ATTRS = [GRID_VIEW_ATTRS.format, GRID_VIEW_ATTRS.currency, GRID_VIEW_ATTRS.decimals];

/** Without a format the numbers are plain again, also those that formulas would show as days and hours. */
export function setGridFormat(
  cells: readonly HTMLTableCellElement[],
  spec: Partial<GridFormat> | null,
  scope: 'cells' | 'column' = 'cells',
): boolean {
  const table = cells[0]?.closest('table');
  if (!table) return false;
  const format =
    spec && parseGridFormat(spec.kind ?? null, spec.currency ?? null, spec.decimals?.toString() ?? null);
  const { at, anchor } = addressMapOf(table);
  let affected = cells;
  let targets: readonly Element[] = cells;
  if (scope === 'column') {
    // Several selected cells of one column name it once.
    const cols = [...new Set(cells.flatMap((cell) => anchor.get(cell)?.col ?? []))];
    targets = cols.map((col) => ensureColElement(table, col));
    // A merged cell fills several slots of the map, and the set keeps it from being handled more
    // than once.
    affected = [...new Set(at.flatMap((slots) => cols.flatMap((col) => slots[col] ?? [])))];
  }
  // Asked before any attribute changes: afterwards nobody could tell which cells had a format to
  // lose.
  const formatted = affected.filter(effectiveGridFormat);
  if (scope === 'column')
    for (const cell of affected) for (const name of FORMAT_ATTRS) cell.removeAttribute(name);
  for (const target of targets) writeFormat(target, format);
  if (!format) showPlainNumbers(table, formatted);
  else takeWrittenMoments(table, affected, format);
  if (format?.kind === 'time') {
    // Such cells get a format of their own, also when the rest of the column takes its format from
    // the `col` element.
    for (const cell of affected) if (holdsAddedHours(cell)) writeFormat(cell, ADDED_HOURS);
  }
  recalcGridTable(table);
  // Only the recalculation shows which results still come out as days or hours once the format is
  // gone. Those are marked plain, and a second run writes them as numbers.
  const moments = format ? [] : affected.filter(showsMoment);
  for (const cell of moments) writeFormat(cell, { kind: 'plain' });
  if (moments.length) recalcGridTable(table);
  return true;
}

function showsMoment(cell: Element): boolean {
  const isResult = cell.hasAttribute(GRID_ATTRS.formula) && cell.hasAttribute(GRID_ATTRS.value);
  return isResult && parseNumericText(heldText(cell)) === null;
}

/** No clock shows 30:00. */
function holdsAddedHours(cell: Element): boolean {
  const formula = cell.getAttribute(GRID_ATTRS.formula);
  if (formula !== null) return addsUp(formula);
  // With a day as the unit, 30:00 would be stored as 1.25 and counts as added hours, while 12:00
  // would be 0.5 and stays a time of day.
  return isTimeAlone(heldText(cell)) && Number(cell.getAttribute(GRID_ATTRS.value)) >= 1;
}

/** Days and times that stand there as texts get their numbers, or a format could show them no other way, and no formula would count them. */
function takeWrittenMoments(
  table: HTMLTableElement,
  cells: readonly HTMLTableCellElement[],
  { kind }: GridFormat,
): void {
  const { at, anchor } = addressMapOf(table);
  const orders = new Map<number, DayOrder>();
  // The texts of the whole column decide how its days are read, not just the selected ones. Where
  // they settle nothing, the table's own order holds.
  const orderIn = (col: number) =>
    dayOrderAmong(at.flatMap((slots) => (slots[col] ? [shownCell(slots[col])] : []))) ?? dayOrderOf(table);
  for (const cell of cells) {
    if (cell.hasAttribute(GRID_ATTRS.formula) || cell.hasAttribute(GRID_ATTRS.value)) continue;
    const text = momentText(table, heldText(cell));
    // The order given here only serves to find out whether the text is a moment at all. The number
    // that is stored comes from the second reading, in the column's order.
    if (momentOf(text, 'day', true) === null || !canShow(kind, text)) continue;
    const { col } = anchor.get(cell)!;
    // Worked out once per column, before its first number is written, as it walks through all
    // rows.
    if (!orders.has(col)) orders.set(col, orderIn(col));
    cell.setAttribute(GRID_ATTRS.value, String(momentOf(text, orders.get(col)!, true)));
  }
}

/** In place of a format: each cell keeps its own, with so many decimals more or fewer than it shows. */
export interface MoreDecimals {
  decimalsBy: number;
}

export function changeDecimals(
  cells: readonly HTMLTableCellElement[],
  by: number,
  scope: 'cells' | 'column',
): void {
  // Cells that end up with the same format are changed in one call, which spares a recalculation
  // for each. For a column, the first cell alone decides.
  const alike = Map.groupBy(scope === 'column' ? cells.slice(0, 1) : cells, (cell) =>
    JSON.stringify(withDecimals(cell, by)),
  );
  for (const [written, group] of alike) {
    const format = JSON.parse(written) as GridFormat | null;
    if (format) setGridFormat(scope === 'column' ? cells : group, format, scope);
  }
}

/** Null for dates and texts, which have no decimals. */
function withDecimals(cell: HTMLTableCellElement, by: number): GridFormat | null {
  const own = effectiveGridFormat(cell);
  if (own && ['date', 'time', 'datetime', 'text'].includes(own.kind)) return null;
  // Plain numbers and integers move to a kind that can carry decimals.
  const kind = !own || own.kind === 'plain' ? 'decimal' : own.kind === 'integer' ? 'thousands' : own.kind;
  const locale = gridLocaleOf(cell.closest('table')!);
  const text = cell.textContent ?? '';
  // An empty cell or one with words has no decimals to count, so a formatted zero stands in for
  // it.
  const shown = parseNumericText(text) === null ? formatGridDisplay(0, own ?? { kind }, locale) : text;
  // With a decimal point, 12.50 splits into 12 and 50, which makes two places; one more gives
  // three. Without a decimal sign it is zero, and the result stays between 0 and 10.
  const places = shown.split(locale.decimal)[1]?.match(/^\d+/)?.[0].length ?? 0;
  return { ...own, kind, decimals: Math.min(10, Math.max(0, places + by)) };
}

export function ensureColElement(table: HTMLTableElement, col: number): Element {
  let group = table.querySelector(':scope > colgroup');
  if (!group) {
    group = document.createElement('colgroup');
    // A new group starts with as many columns as the longest row has cells.
    const widest = gridRows(table).reduce((most, cells) => Math.max(most, cells.length), 0);
    for (let n = 0; n < widest; n++) group.append(document.createElement('col'));
    table.prepend(group);
  }
  // Counted afresh after each addition, until there is an element at this index.
  while (oneColPerColumn(group).length <= col) group.append(document.createElement('col'));
  return oneColPerColumn(group)[col]!;
}

export function writeFormat(target: Element, format: GridFormat | null): void {
  const values = [format?.kind, format?.currency, format?.decimals?.toString()];
  for (const [at, name] of FORMAT_ATTRS.entries()) {
    const value = values[at];
    // What the new format doesn't name is removed, so no currency or decimals of an earlier one
    // linger. Null clears all three.
    if (value === undefined) target.removeAttribute(name);
    else target.setAttribute(name, value);
  }
}

/** For cells that had a format. The stored number stays where its text would not be read back as it. */
export function showPlainNumbers(table: HTMLTableElement, cells: readonly HTMLTableCellElement[]): void {
  const locale = gridLocaleOf(table);
  for (const cell of cells) {
    const stored = cell.getAttribute(GRID_ATTRS.value);
    // A cell that still has a format, perhaps from its column, is skipped, and formulas are left
    // to the recalculation.
    if (stored === null || cell.hasAttribute(GRID_ATTRS.formula) || effectiveGridFormat(cell)) continue;
    const number = Number(stored);
    const text = formatGridDisplay(number, null, locale);
    writeCellText(cell, text);
    // If a third were shown as 0.33, reading that back would give another number, so the stored
    // one would stay. A 5 shown as 5 needs none.
    if (parseNumericText(text) === number) cell.removeAttribute(GRID_ATTRS.value);
  }
}
