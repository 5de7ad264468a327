/**
 * Others have put in or taken out columns. The cells of a long sheet have no ids, and are settled by their places: these have to make
 * room first. So do the spare rows below the data, or whoever is in one of them would write on in the column beside theirs.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { namedColumns, ROWS_COMPARED } from '#shared/sheets/column-change.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';
import { columnEdits } from '#shared/sheets/formula/carried-formula.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';

/**
 * Afterwards, each cell that is settled by its place stands where its column does in the next table, of which the first rows are enough. Answers
 * whether any had to make room.
 */
export function alignColumns(
  table: HTMLTableElement,
  next: HTMLTableElement | HTMLTableSectionElement,
): boolean {
  const rows = [...table.rows].filter((row) => !HEADS.some((name) => row.hasAttribute(name)));
  const first = rows[0] && cellsOf(rows[0])[0];
  if (!first || !next.rows[0] || isSpare(rows[0]!)) return false;
  const nextRows = new Map(Array.from(next.rows, (row) => [elementIdOf(row), row]));
  const isKnown = (row: Element) => elementIdOf(row) !== null && nextRows.has(elementIdOf(row));
  const pairs = rows
    .filter(isKnown)
    .slice(0, ROWS_COMPARED)
    .map((row) => [cellsOf(row), cellsOf(nextRows.get(elementIdOf(row))!)] as const);
  // In a long sheet, only this window may have given one an id, as whoever pressed it.
  const isNamed = elementIdOf(first) !== null && !isBigSheetTable(table);
  const changes = changesBetween(...(isNamed ? columnsById(pairs) : columnsByWords(pairs)));
  if (!changes.length) return false;
  const width = Math.max(...pairs.map(([old]) => old.length));
  // Where cells were merged, no column has gone.
  const plain = pairs.some(isPlain) ? changes : [];
  for (const row of rows) {
    if (isSpare(row)) for (const change of plain) changeSpareRow(row, change, width);
    else if (!isNamed) for (const change of changes) changeRow(row, cellsOf(row), change);
  }
  return true;
}

/** The cells of one row, as they stand and as they will. */
type RowPair = readonly [old: readonly HTMLTableCellElement[], now: readonly HTMLTableCellElement[]];

function columnsByWords(pairs: readonly RowPair[]): [then: string[], now: string[]] {
  const wordsOf = (cells: readonly HTMLTableCellElement[]) => cells.map((cell) => cell.textContent);
  return namedColumns(pairs.map(([old, now]) => [wordsOf(old), wordsOf(now)]));
}

function isPlain(row: RowPair): boolean {
  return row.flat().every(({ colSpan }) => colSpan === 1);
}

function columnsById(pairs: readonly RowPair[]): [then: string[], now: string[]] {
  const plain = pairs.filter(isPlain);
  const most = Math.max(...plain.map(([old]) => old.length));
  const row = plain.find(([old]) => old.length === most) ?? [[], []];
  return row.map((cells) => cells.map((cell) => elementIdOf(cell) ?? '')) as [string[], string[]];
}

interface ColumnChange {
  at: number;
  /** One has come; below zero, it has gone. */
  more: number;
}

/** One after the other. */
function changesBetween(then: readonly string[], now: readonly string[]): ColumnChange[] {
  if (!then.some((name) => name && now.includes(name))) return [];
  const changes = columnEdits(then, now).flatMap((edit) =>
    edit.kind === 'insertCol' || edit.kind === 'deleteCol'
      ? [{ at: edit.index, more: edit.kind === 'insertCol' ? 1 : -1 }]
      : [],
  );
  const end = now.findLastIndex((name) => then.includes(name)) + 1;
  return [...changes, ...now.slice(end).map((_, at) => ({ at: end + at, more: 1 }))];
}

/** What comes behind the data takes a spare column, and moves none. */
function changeSpareRow(row: HTMLTableRowElement, change: ColumnChange, width: number): void {
  const cells = [...row.cells].filter((cell) => !HEADS.some((name) => cell.hasAttribute(name)));
  if (change.more < 0 || change.at < width) changeRow(row, cells, change);
}

function changeRow(
  row: HTMLTableRowElement,
  cells: readonly HTMLTableCellElement[],
  { at, more }: ColumnChange,
): void {
  if (more < 0) for (const cell of cells.slice(at, at - more)) cell.remove();
  const behind = cells[at] ?? cells.at(-1)?.nextElementSibling ?? null;
  for (let made = 0; made < more; made++) row.insertBefore(row.ownerDocument.createElement('td'), behind);
}

function cellsOf(row: HTMLTableRowElement): HTMLTableCellElement[] {
  return [...row.cells].filter(
    (cell) => ![...HEADS, SHEET_PADCOL_ATTR].some((name) => cell.hasAttribute(name)),
  );
}

function isSpare(row: Element): boolean {
  return row.hasAttribute(SHEET_PAD_ATTR);
}

const HEADS = [OVERLAY_ATTR, SHEET_HEAD_ATTR];
