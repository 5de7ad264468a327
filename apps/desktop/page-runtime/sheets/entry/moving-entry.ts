/**
 * Others may sort the sheet while the person is in the middle of a formula, or about to begin one: what it names belongs to its row and
 * goes along. For a moment one still writes what one had in mind before.
 */

import { type LineEdit, totalsWithNewLine } from '#shared/sheets/formula/adjust-references.ts';
import { looksLikeFormula } from '#shared/sheets/formula/formula-text.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { rangeAtTextOffset } from '../../editing/session/text-offsets.ts';
import { textHolder } from '../cells/dom-io.ts';
import { carriedSince, columnEditsSince, type GridOrder, gridOrderOf, rowIdOf } from '../cells/grid-order.ts';
import { addressMapOf, gridRows } from '../cells/table-views.ts';
import { typedInBar } from './formula-bar.ts';
import { caretOffsetIn, refreshFormulaDecorations } from './formula-entry.ts';
import { sheetEntry, whenEntryEnds } from './sheet-entry.ts';

/** Before a newer version of the page comes. Answers what is to be done afterwards. */
export function holdRowOfEntry(): () => void {
  const bar = typedInBar();
  const cell = bar?.cell ?? sheetEntry.cell;
  const table = cell?.closest('table');
  const row = cell && rowIdOf(cell);
  if (!table || !row) return () => {};
  const [before, sort] = [gridRows(table), table.getAttribute(GRID_VIEW_ATTRS.sort)];
  return () => {
    const now = cell.closest('table');
    // Nearly always nothing has moved, and a sheet can have thousands of rows.
    if (!cell.isConnected || !now || gridRows(now) === before) return;
    const order = gridOrderOf(now, before, sort);
    if (!carriedSince(now, order)) return;
    if (bar) carryBar(bar.input, { cell, row, order });
    else if (moved?.cell !== cell) {
      moved = { cell, row, order };
      clearTimeout(carrying);
      carrying = setTimeout(carryEntry, STILL_UNSEEN_MS);
    }
  };
}

export function installMovingEntry(): void {
  whenEntryEnds(carryEntry);
  // Whoever presses a cell has looked where it stands.
  document.addEventListener('pointerdown', () => sheetEntry.mode === 'nav' && (moved = null), true);
}

interface Moved {
  cell: HTMLTableCellElement;
  row: string;
  /** As they stood before. */
  order: GridOrder;
}

let moved: Moved | null = null;
let carrying: ReturnType<typeof setTimeout> | undefined;
const STILL_UNSEEN_MS = 1000;

function carryEntry(): void {
  const entry = moved;
  moved = null;
  const text = entry?.cell.textContent ?? '';
  if (!entry || entry.cell !== sheetEntry.cell || !looksLikeFormula(text)) return;
  const { cell } = entry;
  const carry = carrierOf(entry);
  if (carry(text) === text) return;
  const place = carry(text.slice(0, caretOffsetIn(cell))).length;
  textHolder(cell).textContent = carry(text);
  const caret = rangeAtTextOffset(cell, place);
  if (caret) getSelection()?.collapse(caret.startContainer, caret.startOffset);
  refreshFormulaDecorations(cell);
}

function carryBar(input: HTMLInputElement, entry: Moved): void {
  const carry = carrierOf(entry);
  const [text, place] = [carry(input.value), carry(input.value.slice(0, input.selectionStart!)).length];
  if (text === input.value) return;
  input.value = text;
  input.setSelectionRange(place, place);
}

function carrierOf({ cell, row, order }: Moved): (formula: string) => string {
  const table = cell.closest('table');
  const carry = table && carriedSince(table, order);
  if (!table || !carry) return (formula) => formula;
  const withLines = withNewLines(table, cell, order);
  return (formula) => (looksLikeFormula(formula) ? withLines(carry(formula, row)) : formula);
}

/** A total counts what others have put in right above it, or beside it, like one that is finished. */
function withNewLines(
  table: HTMLTableElement,
  cell: HTMLTableCellElement,
  order: GridOrder,
): (formula: string) => string {
  const { anchor } = addressMapOf(table);
  const [own, now, known] = [anchor.get(cell), gridOrderOf(table), new Set(order.rows)];
  if (!own || now.sort !== order.sort) return (formula) => formula;
  const edits: LineEdit[] = [
    ...now.rows.flatMap((id, index) => (known.has(id) ? [] : [{ kind: 'insertRow' as const, index }])),
    ...columnEditsSince(table, order.columns).flatMap((edit) => (edit.kind === 'insertCol' ? [edit] : [])),
  ];
  // Between the new line and this total there may be other new ones, and other totals.
  const between = [
    ...Array.from(table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`), (one) =>
      anchor.get(one),
    ),
    ...edits.map(({ kind, index }) => (kind === 'insertRow' ? { row: index, col: 0 } : { row: 0, col: index })),
  ].flatMap((place) => (place ? [{ formula: '', place }] : []));
  return (formula) =>
    edits.reduce(
      (text, edit) => totalsWithNewLine(edit, [{ formula: text, place: own }, ...between])[0]!,
      formula,
    );
}
