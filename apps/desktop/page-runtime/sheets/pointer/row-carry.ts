/** A selected row is carried to another place by its number. A line shows where it would land. */
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { addressMapOf, gridRows } from '../cells/table-views.ts';
import { moveGridRow } from '../commands/reindex.ts';
import { changeGrid } from '../edits/transaction.ts';
import { gridSelectionCells, setGridSelection } from '../selection/grid-selection.ts';
import { headCellAt, headIndex, ROW_HEAD_ATTR } from '../view/heads.ts';
import { whenGivenUp } from './passed-click.ts';

const DROP_ATTR = 'data-lxp-drop';

/** Answers whether the press was on the number of a row that is selected whole. */
export function beginRowCarry(event: PointerEvent, head: HTMLTableCellElement): boolean {
  const table = head.closest('table');
  if (!table || !head.hasAttribute(ROW_HEAD_ATTR) || event.shiftKey || __EDITOR_READONLY) return false;
  const from = headIndex(head);
  const row = new Set(addressMapOf(table).at[from]?.filter((cell) => cell !== null));
  const chosen = gridSelectionCells();
  if (!row.size || chosen.length !== row.size || !chosen.every((cell) => row.has(cell))) return false;
  event.preventDefault();
  event.stopPropagation();
  let to = from;
  const end = new AbortController();
  const { signal } = end;
  document.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      const over = headCellAt(document.elementFromPoint(clientX, clientY));
      if (!over?.hasAttribute(ROW_HEAD_ATTR) || over.closest('table') !== table) return;
      to = headIndex(over);
      paintRowDropLine(table, to, from);
    },
    { signal, capture: true },
  );
  const stop = () => {
    end.abort();
    clearRowDropLine(table);
    if (to === from) return;
    let isMoved = false;
    changeGrid(table, 'Grid', null, () => {
      isMoved = moveGridRow(table, from, to);
    });
    const landed = gridRows(table)[isMoved ? to : from];
    if (landed?.length) setGridSelection(landed[0]!, landed.at(-1)!);
  };
  whenGivenUp(signal, () => {
    to = from;
    stop();
  });
  addEventListener('pointerup', stop, { signal });
  return true;
}

export function paintRowDropLine(table: HTMLTableElement, to: number, from: number): void {
  clearRowDropLine(table);
  const row = gridRows(table)[to]?.[0]?.parentElement;
  if (row && to !== from) row.setAttribute(DROP_ATTR, to > from ? 'below' : 'above');
}

export function clearRowDropLine(table: HTMLTableElement): void {
  for (const row of table.querySelectorAll(`[${DROP_ATTR}]`)) row.removeAttribute(DROP_ATTR);
}

/** Kept out of the cells' own styles, which are saved. */
export const DROP_LINE_CSS = `
[data-lx-sheet-tab] tr[${DROP_ATTR}="below"] > * { box-shadow: inset 0 -2px #1a73e8 !important; }
[data-lx-sheet-tab] tr[${DROP_ATTR}="above"] > * { box-shadow: inset 0 2px #1a73e8 !important; }`;
