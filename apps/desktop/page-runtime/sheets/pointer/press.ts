/** Presses in a sheet: a cell is selected, a block is drawn, a second press goes into the cell's text. */
import { waitsForTouchEditing } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { cellsBetween } from '../cells/ranges.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { gridSelectionCells, setGridSelection, sheetCellAt } from '../selection/grid-selection.ts';
import { arriveAtGridCell, drawGridBlock, leaveSelectedObject, selectWholeSheet } from '../selection/moves.ts';
import {
  activeGridCell,
  gridSelAnchor,
  gridSelFocus,
  setGridSelDragging,
} from '../selection/selection-state.ts';
import { cornerAt, headCellAt, headIndex, ROW_HEAD_ATTR } from '../view/heads.ts';

/** Offered each press on a cell or head before it selects. Answers whether it took it. */
export type SheetPressRule = (event: PointerEvent, cell: HTMLTableCellElement) => boolean;

export function offerSheetPresses(rule: SheetPressRule): void {
  rules.push(rule);
}

export function installSheetPresses(): void {
  document.addEventListener('pointerdown', onPress, true);
  document.addEventListener('contextmenu', openHeadMenu, true);
  // The page's own selecting has no part in a sheet's cells.
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    document.addEventListener(type, keepFromPage, true);
  }
}

const rules: SheetPressRule[] = [];
let hasBegunInSheet = false;
/** The press was about something else than the cell, such as a formula that names it now. */
let isTaken = false;

function onPress(event: PointerEvent): void {
  const corner = cornerAt(event.target);
  if (corner && event.button === 0) pressCorner(corner.closest('table')!);
  const cell = sheetCellAt(event.target) ?? headCellAt(event.target);
  hasBegunInSheet = cell !== null;
  isTaken = false;
  if (!cell || event.pointerType === 'touch') return;
  if (event.button === 2) aimMenu(cell);
  if (event.button !== 0) return;
  leaveSelectedObject();
  isTaken = rules.some((rule) => rule(event, cell));
  if (isTaken) return;
  if (sheetEntry.cell === cell && sheetEntry.mode !== 'nav') {
    // It was closed when the person looked elsewhere. Open again, it gets the caret where it was pressed.
    sheetEntry.arrive(cell);
    return;
  }
  const head = headCellAt(cell);
  const [first, last] = head ? lineOf(head) : [cell, cell];
  if (!first || !last) return;
  const keptAnchor = event.shiftKey ? (gridSelAnchor ?? activeGridCell) : null;
  const select = head ? setGridSelection : drawGridBlock;
  if (keptAnchor) select(keptAnchor, last);
  else {
    arriveAtGridCell(first);
    if (last !== first) setGridSelection(first, last);
  }
  dragFrom(keptAnchor ?? first, head);
}

/** A menu is about the cell, row or column under the pointer, or the block that it lies in. */
function aimMenu(cell: HTMLTableCellElement): void {
  const head = headCellAt(cell);
  const [first, last] = head ? lineOf(head) : [cell, cell];
  const selected = gridSelectionCells();
  if (!first || !last || (selected.includes(first) && selected.includes(last))) return;
  arriveAtGridCell(first);
  if (last !== first) setGridSelection(first, last);
}

/** The letters and numbers are no part of the page: their menu is that of the first cell which they stand for. */
function openHeadMenu(event: MouseEvent): void {
  const head = headCellAt(event.target);
  const [first] = head ? lineOf(head) : [];
  if (!head || !first || waitsForTouchEditing()) return;
  event.preventDefault();
  // A finger that rests there has selected nothing yet.
  aimMenu(head);
  const { clientX, clientY } = event;
  // Any other button would be the menu key, whose menu stands elsewhere.
  first.dispatchEvent(
    new MouseEvent('contextmenu', { clientX, clientY, button: 2, bubbles: true, cancelable: true }),
  );
}

/** All of the sheet is selected, and one types where the mark is. */
function pressCorner(table: HTMLTableElement): void {
  const isHere = activeGridCell?.closest('table') === table;
  const cell = isHere ? activeGridCell : addressMapOf(table).at[0]?.[0];
  if (!cell) return;
  arriveAtGridCell(cell);
  selectWholeSheet();
}

function dragFrom(anchor: HTMLTableCellElement, head: HTMLTableCellElement | null): void {
  const end = new AbortController();
  const { signal } = end;
  const select = head ? setGridSelection : drawGridBlock;
  setGridSelDragging(true);
  document.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      const under = document.elementFromPoint(clientX, clientY);
      const over = head ? headCellAt(under) : sheetCellAt(under);
      if (!over || over.closest('table') !== anchor.closest('table')) return;
      const target = head ? lineOf(over)[1] : over;
      if (target && cellsBetween(anchor, target).length) select(anchor, target);
    },
    { signal, capture: true },
  );
  const stop = () => {
    end.abort();
    setGridSelDragging(false);
    setGridSelection(anchor, gridSelFocus ?? anchor);
  };
  for (const type of ['pointerup', 'pointercancel', 'blur']) addEventListener(type, stop, { signal });
}

/** The first and last cell of the row or column that a head stands for. */
function lineOf(head: HTMLTableCellElement): (HTMLTableCellElement | undefined)[] {
  const table = head.closest('table')!;
  const isRow = head.hasAttribute(ROW_HEAD_ATTR);
  const index = headIndex(head);
  const at = addressMapOf(table).at;
  if (isRow) {
    const row = at[index]?.filter((cell) => cell !== null) ?? [];
    return [row[0], row.at(-1)];
  }
  const column = at.map((row) => row[index]).filter((cell) => cell != null);
  return [column[0], column.at(-1)];
}

function keepFromPage(event: MouseEvent): void {
  const cell = sheetCellAt(event.target);
  const isHead = (headCellAt(event.target) ?? cornerAt(event.target)) !== null;
  // Who has drawn over cells clicks on what holds them all; the cell in which they go on typing stays open.
  const isDrawn = event.type === 'click' && hasBegunInSheet;
  if (event.type === 'click') hasBegunInSheet = false;
  if ((!cell && !isHead && !isDrawn) || event.button !== 0) return;
  // A link in a cell, a box to tick: what the author put there keeps working.
  if (elementOf(event.target)?.closest('button, input, select, textarea, [data-lxp-fill-handle]')) return;
  event.stopImmediatePropagation();
  const isTyping = cell !== null && sheetEntry.cell === cell && sheetEntry.mode !== 'nav';
  if (event.type === 'dblclick' && cell && !isTyping && !isTaken) {
    event.preventDefault();
    sheetEntry.editAt(cell);
  }
  // The browser would take the caret away from the cell that has just been opened.
  if (event.type === 'mousedown' && !isTyping) event.preventDefault();
}
