// Tables are compared row by row. Rows that only the other version of a document has come into the table as rows, and its formulas follow
// them as when a person puts in a row.
import { heldLine } from '#shared/documents/dom/held-text.ts';
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import {
  adjustFormulaRefs,
  type LineEdit,
  totalsWithNewLine,
  withNewFirstRows,
} from '#shared/sheets/formula/adjust-references.ts';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import type { CellAddress } from '#shared/sheets/formula/values.ts';
import { buildGridAddressMap } from '#shared/sheets/grid/address-map.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { partnersAmong, wordsIn } from './partners.ts';
import { lcsPairs } from './word-diff.ts';

/** Puts the words of one of the other version's cells into an empty one of the base. */
export type WriteCell = (cell: HTMLTableCellElement, from: HTMLTableCellElement) => void;

/**
 * How compareRows hands its findings to the caller. Pairs and rows without a place are told in the
 * order of the other version's rows; rows that are gone follow after all of these.
 */
export interface RowsCompared {
  same(own: HTMLTableRowElement, row: HTMLTableRowElement): void;
  gone(own: HTMLTableRowElement): void;
  /** Merged cells leave no place for it. */
  left(row: HTMLTableRowElement): void;
  write: WriteCell;
}

/** The old table for each of the new ones, as far as there are any. */
export function sameTables(
  ours: readonly HTMLTableElement[],
  theirs: readonly HTMLTableElement[],
): Map<Element, HTMLTableElement> {
  // Rows are known by their text, and a repeated row counts once.
  const rowsOf = (table: HTMLTableElement) => new Set(Array.from(table.rows, textOf));
  return partnersAmong(ours, theirs, rowsOf, areOneTable);
}

/** Many rows may have come or gone. The same headings alone say little. */
function areOneTable(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  // More than half of the smaller table's rows must be shared. With 3 and 5 rows, two shared ones
  // are enough (4 > 3) and one is not. Two tables of two rows with only the heading in common stay
  // apart (2 > 2 fails).
  return one.intersection(other).size * 2 > Math.min(one.size, other.size);
}

export function tableText(table: HTMLTableElement): string {
  return Array.from(table.rows, textOf).join('\n');
}

/**
 * Changes the base table in place: new rows are put in as they are met, while rows that are gone
 * are only reported.
 */
export function compareRows(
  table: HTMLTableElement,
  from: HTMLTableElement,
  { same, gone, left, write }: RowsCompared,
): void {
  // table.rows is live and grows with each new row. The copy keeps new rows from being reported as
  // gone at the end.
  const before = [...table.rows];
  const known = sameRows(before, [...from.rows]);
  const kept = new Set(known.values());
  // The last row that found its place, under which the next new one goes. It stays undefined until
  // then, which sends a new first row to the top; a row without a place doesn't move it.
  let above: HTMLTableRowElement | undefined;
  for (const row of from.rows) {
    const own = known.get(row);
    const added = own ? null : newRow(table, above, row, write);
    if (own) same(own, row);
    else if (!added) left(row);
    above = own ?? added ?? above;
  }
  for (const row of before) if (!kept.has(row)) gone(row);
}

/** The old row for each of the new ones that isn't new. */
function sameRows(
  ours: readonly HTMLTableRowElement[],
  theirs: readonly HTMLTableRowElement[],
): Map<HTMLTableRowElement, HTMLTableRowElement> {
  // Equal rows split both tables into gaps, and only within a gap are changed rows matched by
  // their words. A figure that many rows share thus can't pull a row past an equal one.
  const known = new Map<HTMLTableRowElement, HTMLTableRowElement>();
  const same = lcsPairs(ours.map(textOf), theirs.map(textOf), (one, other) => one === other);
  let [i, j] = [0, 0];
  // The pair of lengths at the end closes the last gap. It names no row, hence the check before
  // the equal rows are entered.
  for (const [toI, toJ] of [...same, [ours.length, theirs.length] as const]) {
    const changed = partnersAmong(ours.slice(i, toI), theirs.slice(j, toJ), (row) => wordsIn(textOf(row)));
    for (const [row, own] of changed) known.set(row, own);
    if (toI < ours.length) known.set(theirs[toJ]!, ours[toI]!);
    [i, j] = [toI + 1, toJ + 1];
  }
  return known;
}

/** Its rows and cells, without the look that they have there. */
export function newTable(doc: Document, from: HTMLTableElement, write: WriteCell): HTMLTableElement {
  const table = doc.createElement('table');
  for (const row of from.rows) {
    const isHead = row.parentElement?.localName === 'thead';
    // createTHead gives back the head if there is one, so several heading rows share it. All other
    // rows go into a single body.
    const part = isHead ? table.createTHead() : (table.tBodies[0] ?? table.createTBody());
    const own = part.appendChild(doc.createElement('tr'));
    for (const cell of row.cells) {
      const place = own.appendChild(doc.createElement(cell.localName as 'td' | 'th'));
      if (cell.colSpan > 1) place.colSpan = cell.colSpan;
      if (cell.rowSpan > 1) place.rowSpan = cell.rowSpan;
      place.append(doc.createElement('br'));
      write(place, cell);
    }
  }
  return table;
}

/**
 * The tab keeps "a b" beside "c" apart from "a" beside "b c".
 */
function textOf(row: HTMLTableRowElement): string {
  return Array.from(row.cells, heldLine).join('\t');
}

/**
 * Puts the row under the one above, or at the top, and returns it. Null means that the table was
 * left as it is.
 */
function newRow(
  table: HTMLTableElement,
  above: HTMLTableRowElement | undefined,
  from: HTMLTableRowElement,
  write: WriteCell,
): HTMLTableRowElement | null {
  const index = above ? above.rowIndex + 1 : 0;
  const below = table.rows[index];
  // The head of a table is no row of it.
  const isBelowHead = above?.closest('thead') && !from.closest('thead') && below && !below.closest('thead');
  const like = isBelowHead ? below : (above ?? below);
  const { at } = placesIn(table);
  const slots = like && at[like.rowIndex];
  // The same cell on both sides of the gap is a merged one that the new row would cut in two.
  const isCut = at[index - 1]?.some((cell, col) => cell !== null && cell === at[index]?.[col]);
  // Counted in columns of the grid: a cell with a colspan of 2 beside a plain one makes 3.
  const width = Array.from(from.cells, ({ colSpan }) => colSpan).reduce((sum, columns) => sum + columns, 0);
  if (!slots || isCut || width !== slots.length || [...from.cells].some(({ rowSpan }) => rowSpan > 1))
    return null;
  const row = bareCopy(like);
  let col = 0;
  for (const cell of from.cells) {
    // Looks come from the cell of the base in the same column, so a price stays aligned like its
    // neighbours.
    const own = bareCopy(slots[col] ?? cell);
    for (const name of OF_ONE_CELL) own.removeAttribute(name);
    if (cell.colSpan > 1) own.colSpan = cell.colSpan;
    own.append(table.ownerDocument.createElement('br'));
    row.append(own);
    write(own, cell);
    col += cell.colSpan;
  }
  if (like === above) above.after(row);
  else like.before(row);
  // Comes last, because the formulas are worked out from a map that must already hold the new row
  // and its words.
  followNewRow(table, { kind: 'insertRow', index });
  return row;
}

const OF_ONE_CELL = [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error, 'colspan', 'rowspan'];

function followNewRow(table: HTMLTableElement, edit: LineEdit): void {
  const { at, anchor } = placesIn(table);
  const isFigure = ({ row, col }: CellAddress) => {
    const cell = at[row]?.[col];
    return !!cell && !cell.hasAttribute(GRID_ATTRS.formula) && parseNumericText(heldLine(cell)) !== null;
  };
  // A heading is a row with some text and no plain figure. For a row at the top there is none, and
  // ranges are not widened upwards.
  const head = table.rows[edit.index - 1];
  const isBelowHeading =
    !!head &&
    /\S/.test(textOf(head)) &&
    at[edit.index - 1]!.every((_, col) => !isFigure({ row: edit.index - 1, col }));
  const followed = [...anchor].flatMap(([cell, place]) => {
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    return formula === null ? [] : [{ cell, place, formula: adjustFormulaRefs(formula, edit) }];
  });
  // Relies on the formulas coming back in the order of the cells they belong to.
  for (const [n, formula] of totalsWithNewLine(edit, followed).entries())
    followed[n]!.cell.setAttribute(
      GRID_ATTRS.formula,
      isBelowHeading ? withNewFirstRows(formula, { first: edit.index, count: 1 }, isFigure) : formula,
    );
}

function placesIn(table: HTMLTableElement) {
  const rows = Array.from(table.rows, ({ cells }) => [...cells]);
  // A rowspan of 0 reaches to the end and is read as the number of rows, which also caps larger
  // ones: in a table of 3 rows, both 0 and 9 count as 3.
  return buildGridAddressMap(rows, ({ rowSpan, colSpan }) => ({
    rows: Math.min(rowSpan || rows.length, rows.length),
    cols: colSpan,
  }));
}

/**
 * Attributes come along but no contents. Ids are dropped, since they may stand only once in a
 * document.
 */
function bareCopy<One extends Element>(element: One): One {
  const copy = element.cloneNode(false) as One;
  copy.removeAttribute('id');
  removeElementIds(copy);
  return copy;
}
