// Rows that a table has only in the other version of a document come into this one's table as rows, and its formulas follow them as when
// a person puts in a row.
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
import { partnersAmong, wordSet } from './partners.ts';
import { lcsPairs } from './word-diff.ts';

/**
 * `write` puts the words of one of the other version's cells into an empty one of the base. Answers the new rows, and those that they were
 * made after. What doesn't fit into the table, because of merged cells, isn't among them.
 */
export function addNewRows(
  base: Document,
  other: Document,
  write: (cell: HTMLTableCellElement, from: HTMLTableCellElement) => void,
): Set<Element> {
  const added = new Set<Element>();
  const [ours, theirs] = [base, other].map((doc) => [...doc.querySelectorAll('table')]);
  // Tables are paired in document order by the words they hold, so a table without a counterpart
  // is left as it is.
  for (const [i, j] of lcsPairs(ours!.map(wordsOf), theirs!.map(wordsOf), areOneTable)) {
    const table = ours![i]!;
    // The pairs hold row elements, not indexes, so they stay right while new rows shift the ones
    // below.
    const known = sameRows([...table.rows], [...theirs![j]!.rows]);
    let above: HTMLTableRowElement | undefined;
    for (const row of theirs![j]!.rows) {
      const own = known.get(row) ?? newRow(table, above, row, write);
      if (own && !known.has(row)) for (const one of [own, row]) added.add(one);
      // When a row doesn't fit, the last placed row stays the one to go on from, and the next new
      // row is put after that.
      above = own ?? above;
    }
  }
  return added;
}

function wordsOf(table: HTMLTableElement): Set<string> {
  return wordSet([...table.rows].map(textOf).join(' '));
}

/** Many rows may have come or gone. */
function areOneTable(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  // Measured by the smaller table: with 4 words against 10, sharing 3 is enough (6 > 4) and
  // sharing 2 is not. A table without words matches nothing.
  const least = Math.min(one.size, other.size);
  return least > 0 && one.intersection(other).size * 2 > least;
}

/** The old row for each of the new ones that isn't new. */
function sameRows(
  ours: readonly HTMLTableRowElement[],
  theirs: readonly HTMLTableRowElement[],
): Map<HTMLTableRowElement, HTMLTableRowElement> {
  const same = new Map<HTMLTableRowElement, HTMLTableRowElement>();
  let [i, j] = [0, 0];
  const isSame = (one: string, other: string) => one === other;
  const pairs = lcsPairs(ours.map(textOf), theirs.map(textOf), isSame);
  // The added last pair of both lengths closes the stretch behind the last equal row. It names no
  // row itself, hence the check of toI below.
  for (const [toI, toJ] of [...pairs, [ours.length, theirs.length] as const]) {
    for (const [row, own] of partnersAmong(ours.slice(i, toI), theirs.slice(j, toJ), textOf))
      same.set(row, own);
    if (toI < ours.length) same.set(theirs[toJ]!, ours[toI]!);
    [i, j] = [toI + 1, toJ + 1];
  }
  return same;
}

function textOf(row: HTMLTableRowElement): string {
  // The tab keeps cells apart, so "a" beside "bc" doesn't equal "ab" beside "c".
  return Array.from(row.cells, heldLine).join('\t');
}

function newRow(
  table: HTMLTableElement,
  above: HTMLTableRowElement | undefined,
  from: HTMLTableRowElement,
  write: (cell: HTMLTableCellElement, from: HTMLTableCellElement) => void,
): HTMLTableRowElement | null {
  const index = above ? above.rowIndex + 1 : 0;
  const below = table.rows[index];
  // The head of a table is no row of it.
  const isBelowHead = above?.closest('thead') && !from.closest('thead') && below && !below.closest('thead');
  // The row whose look is copied and in whose section the new one lands. Behind the last head row
  // that is the first body row, so that a body row doesn't end up in the head.
  const like = isBelowHead ? below : (above ?? below);
  const { at } = placesIn(table);
  const slots = like && at[like.rowIndex];
  // The same cell on both sides of the gap is a merged one that a new row would cut through.
  const isCut = at[index - 1]?.some((cell, col) => cell !== null && cell === at[index]?.[col]);
  // Counted in columns, not cells: spans of 2, 1 and 1 need a table row of 4 places.
  const width = Array.from(from.cells, ({ colSpan }) => colSpan).reduce((sum, columns) => sum + columns, 0);
  if (!slots || isCut || width !== slots.length || [...from.cells].some(({ rowSpan }) => rowSpan > 1))
    return null;
  const row = bareCopy(like);
  let col = 0;
  for (const cell of from.cells) {
    const own = bareCopy(slots[col] ?? cell);
    // The pattern's formula, result and spans belong to its own cell; the span of the other
    // version's cell is set afterwards.
    for (const name of OF_ONE_CELL) own.removeAttribute(name);
    if (cell.colSpan > 1) own.colSpan = cell.colSpan;
    own.append(table.ownerDocument.createElement('br'));
    row.append(own);
    write(own, cell);
    col += cell.colSpan;
  }
  // Either way the row gets the place `index`, which the formulas are then adjusted for.
  if (like === above) above.after(row);
  else like.before(row);
  followNewRow(table, { kind: 'insertRow', index });
  return row;
}

const OF_ONE_CELL = [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error, 'colspan', 'rowspan'];

function followNewRow(table: HTMLTableElement, edit: LineEdit): void {
  // Read only now that the new row is in the table, so `at[edit.index]` is that row and the one
  // before it is the row above.
  const { at, anchor } = placesIn(table);
  const isFigure = ({ row, col }: CellAddress) => {
    const cell = at[row]?.[col];
    return !!cell && !cell.hasAttribute(GRID_ATTRS.formula) && parseNumericText(heldLine(cell)) !== null;
  };
  const head = table.rows[edit.index - 1];
  // A row with some text and no typed number counts as a heading. At index 0 there is no row
  // above, so this is false.
  const isBelowHeading =
    !!head &&
    /\S/.test(textOf(head)) &&
    at[edit.index - 1]!.every((_, col) => !isFigure({ row: edit.index - 1, col }));
  const followed = [...anchor].flatMap(([cell, place]) => {
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    return formula === null ? [] : [{ cell, place, formula: adjustFormulaRefs(formula, edit) }];
  });
  // Results are matched to cells by position, so `followed` must keep its order and hold only
  // cells with a formula.
  for (const [n, formula] of totalsWithNewLine(edit, followed).entries())
    followed[n]!.cell.setAttribute(
      GRID_ATTRS.formula,
      isBelowHeading ? withNewFirstRows(formula, { first: edit.index, count: 1 }, isFigure) : formula,
    );
}

/**
 * A snapshot, to be taken again after each insertion. A rowSpan of 0 means all remaining rows in
 * HTML; it is taken as the row count, and larger spans are capped at that too.
 */
function placesIn(table: HTMLTableElement) {
  const rows = Array.from(table.rows, ({ cells }) => [...cells]);
  return buildGridAddressMap(rows, ({ rowSpan, colSpan }) => ({
    rows: Math.min(rowSpan || rows.length, rows.length),
    cols: colSpan,
  }));
}

function bareCopy<One extends Element>(element: One): One {
  // Copies the element with its attributes but without content. Ids go, since they may stand only
  // once in a document.
  const copy = element.cloneNode(false) as One;
  copy.removeAttribute('id');
  removeElementIds(copy);
  return copy;
}
