/**
 * Of a long sheet only the rows around the window are laid out. The others are parked: they stay in the table, where formulas
 * and edits find them, and two rows of their height stand in their place.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { GRID_VIEW_ATTRS, PARKED_ATTR, SHEET_HEAD_ATTR, SPACER_ATTR } from '#shared/sheets/grid-attrs.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { whenParsed } from '../../core/hygiene/page-watch.ts';
import { gridShape } from '../cells/table-views.ts';
import { parseGridFreeze } from './frozen-panes.ts';
import { paintRowHead } from './heads.ts';
import { sheetTables } from './pads.ts';

export interface RowWindow {
  first: number;
  last: number;
}

interface WindowState extends RowWindow {
  rowPx: number;
  /** The list that the window counts in; another one begins anew. */
  of: ShownRows;
}

/** The rows that no filter hides, and the number that each has in the table. */
interface ShownRows {
  rows: HTMLTableRowElement[];
  numbers: number[];
}

/** So many rows are laid out before the window and behind it. */
export const SHEET_WINDOW_MARGIN = 60;
const WINDOWED_FROM = 300;
const MOST_TRIES = 3;
const ROW_PX = 26;

/** Whether the window still covers what is on screen, with room to spare. */
export function windowHolds(
  { first, last }: RowWindow,
  top: number,
  onScreen: number,
  total: number,
  margin = SHEET_WINDOW_MARGIN,
): boolean {
  const slack = Math.floor(margin / 3);
  if (top < first || top + onScreen > last + 1) return false;
  return (first === 0 || top - first >= slack) && (last >= total - 1 || last - (top + onScreen) >= slack);
}

export function windowAround(top: number, onScreen: number, total: number): RowWindow {
  return {
    first: Math.max(0, top - SHEET_WINDOW_MARGIN),
    last: Math.min(total - 1, top + onScreen + SHEET_WINDOW_MARGIN),
  };
}

export function installRowWindow(): void {
  let isWaiting = false;
  const soon = () => {
    if (isWaiting) return;
    isWaiting = true;
    requestAnimationFrame(() => {
      isWaiting = false;
      refreshRowWindows();
    });
  };
  document.addEventListener('scroll', soon, { capture: true, passive: true });
  addEventListener('resize', soon);
  document.addEventListener('selectionchange', () => {
    const selection = getSelection();
    for (const node of [selection?.anchorNode, selection?.focusNode]) rowOf(node)?.removeAttribute(PARKED_ATTR);
  });
}

/**
 * A sheet is laid out for the first time when most rows of a long one are parked, and when its heads are there: they move
 * every cell, and a press that was meant for one would reach its neighbour.
 */
export function holdBackLayout(): void {
  chromeStyle(WAITS_ID, 'sheet-window', '[data-lx-sheet-tab] > table { display: none; }');
  whenParsed(refreshRowWindows);
  // Without the shell's tools around it, a sheet gets no heads.
  onHostMessage('doc:configure', ({ enabled }) => {
    if (!enabled) letLayoutBegin();
  });
}

export function letLayoutBegin(): void {
  document.getElementById(WAITS_ID)?.remove();
}

/** Brings every long sheet in step with what is on screen. */
export function refreshRowWindows(): void {
  for (const table of sheetTables()) {
    const shown = contentRows(table);
    if (!shown || shown.rows.length < WINDOWED_FROM) {
      // Rows that come back were hidden when the others got their numbers.
      if (windows.has(table) || (unwindowed.has(table) && unwindowed.get(table) !== shown))
        unwindow(table, shown);
      continue;
    }
    const { rows } = shown;
    const known = windows.get(table);
    if (known && !table.offsetParent) continue;
    if (known && known.of !== shown) {
      // Sorted, filtered or with other rows: the same stretch of what is shown now.
      const first = Math.min(known.first, rows.length - 1);
      const last = Math.min(rows.length - 1, Math.max(known.last, first + SHEET_WINDOW_MARGIN));
      apply(table, { first, last, rowPx: known.rowPx, of: shown });
    }
    // After a jump the rows may turn out to be higher or lower than thought, and others are on screen.
    for (let tries = 0; tries < MOST_TRIES; tries++) {
      const state = windows.get(table);
      const { top, onScreen } = viewOf(rows, state);
      if (state && windowHolds(state, top, onScreen, rows.length)) break;
      apply(table, { ...windowAround(top, onScreen, rows.length), rowPx: measured(rows, state), of: shown });
      // At first nothing is laid out yet. A table that an undo puts in anew may stand where somebody has scrolled down.
      if (!state && (document.getElementById(WAITS_ID) || !table.offsetParent)) break;
    }
  }
}

/** A row that somebody is taken to is laid out before they get there. */
export function ensureShown(el: Element): void {
  const row = rowOf(el);
  const table = row?.hasAttribute(PARKED_ATTR) ? row.closest('table') : null;
  const state = table && windows.get(table);
  const shown = state && contentRows(table);
  const index = shown ? shown.rows.indexOf(row!) : -1;
  if (!state || !shown || index < 0 || (index >= state.first && index <= state.last)) return;
  const onScreen = Math.ceil(innerHeight / Math.max(8, state.rowPx)) + 1;
  const top = Math.max(0, index - Math.floor(onScreen / 2));
  apply(table, { ...windowAround(top, onScreen, shown.rows.length), rowPx: state.rowPx, of: shown });
}

const WAITS_ID = 'lx-sheet-waits';
const windows = new WeakMap<HTMLTableElement, WindowState>();
const rowLists = new WeakMap<HTMLTableElement, ShownRows>();
/** The tables that were long before, with the rows that have their numbers. */
const unwindowed = new WeakMap<HTMLTableElement, ShownRows | null>();
const SPACER = `tr[${SPACER_ATTR}]`;

/** Null for a table that has a foot or several bodies. */
function contentRows(table: HTMLTableElement): ShownRows | null {
  const [body, ...others] = table.tBodies;
  if (!body || others.length || table.tFoot) return null;
  const known = rowLists.get(table);
  if (known && !gridShape.dirty(table, 'window')) return known;
  const shown: ShownRows = { rows: [], numbers: [] };
  let number = 0;
  for (const row of body.rows) {
    if (row.hasAttribute(OVERLAY_ATTR)) continue;
    number++;
    if (row.hidden) continue;
    shown.rows.push(row);
    shown.numbers.push(number);
  }
  rowLists.set(table, shown);
  gridShape.settle(table, 'window');
  return shown;
}

function apply(table: HTMLTableElement, next: WindowState): void {
  const { rows, numbers } = next.of;
  chromeStyle('lx-sheet-window', 'sheet-window', LOOK);
  const before = windows.get(table);
  // Asking for the selection lays the whole table out; at first there is none.
  const selection = before ? getSelection() : null;
  const held = [selection?.anchorNode, selection?.focusNode].map(rowOf);
  const frozen = parseGridFreeze(table.getAttribute(GRID_VIEW_ATTRS.freeze)).rows;
  const isShown = (at: number) => at < frozen || (at >= next.first && at <= next.last);
  const park = (from: number, to: number) => {
    for (let at = from; at <= to; at++) {
      const row = rows[at];
      if (!row) continue;
      const isParked = !isShown(at) && !held.includes(row);
      row.toggleAttribute(PARKED_ATTR, isParked);
      if (!isParked) paintRowHead(row, numbers[at]!);
    }
  };
  // Afterwards only the rows of both windows can differ.
  if (before?.of !== next.of) park(0, rows.length - 1);
  else {
    park(before!.first, before!.last);
    park(next.first, next.last);
  }
  const above = next.first * next.rowPx;
  const below = (rows.length - 1 - next.last) * next.rowPx;
  spacer(table, 'top', above, rows[0]!);
  spacer(table, 'bottom', below, null);
  windows.set(table, next);
}

function spacer(table: HTMLTableElement, side: 'top' | 'bottom', px: number, before: Element | null): void {
  const body = table.tBodies[0]!;
  let row = body.querySelector<HTMLTableRowElement>(`:scope > tr[${SPACER_ATTR}="${side}"]`);
  if (!row) {
    row = document.createElement('tr');
    const cell = document.createElement('td');
    for (const el of [row, cell]) {
      el.setAttribute(OVERLAY_ATTR, 'sheet-window');
      el.setAttribute(SHEET_HEAD_ATTR, '');
    }
    row.setAttribute(SPACER_ATTR, side);
    row.setAttribute('contenteditable', 'false');
    row.setAttribute('aria-hidden', 'true');
    cell.style.cssText = 'position: static; padding: 0; border: 0; background: none';
    row.append(cell);
  }
  if (side === 'bottom' ? body.lastElementChild !== row : row.nextElementSibling !== before) {
    body.insertBefore(row, before);
  }
  const cell = row.cells[0]!;
  const height = Math.round(px);
  cell.colSpan = table.querySelector<HTMLTableRowElement>(`tr[${SHEET_HEAD_ATTR}]`)?.cells.length || 1;
  cell.style.height = `${height}px`;
  row.style.display = height ? '' : 'none';
}

function unwindow(table: HTMLTableElement, shown: ShownRows | null): void {
  for (const row of table.querySelectorAll(SPACER)) row.remove();
  for (const row of table.querySelectorAll(`tr[${PARKED_ATTR}]`)) row.removeAttribute(PARKED_ATTR);
  for (const [at, row] of (shown?.rows ?? []).entries()) paintRowHead(row, shown!.numbers[at]!);
  windows.delete(table);
  unwindowed.set(table, shown);
}

/** The row at the top of the screen, and how many there are on it. */
function viewOf(
  rows: readonly HTMLTableRowElement[],
  state: WindowState | undefined,
): { top: number; onScreen: number } {
  const rowPx = state?.rowPx ?? ROW_PX;
  const onScreen = Math.ceil(innerHeight / Math.max(8, rowPx)) + 1;
  // Measuring would lay out every row, which is what this is there to spare.
  if (!state) return { top: 0, onScreen };
  const first = rows[state.first]!.getBoundingClientRect();
  const last = rows[state.last]!.getBoundingClientRect();
  if (first.top > 0) return { top: Math.max(0, state.first - Math.ceil(first.top / rowPx)), onScreen };
  if (last.bottom < 0) {
    return { top: Math.min(rows.length - 1, state.last + 1 + Math.floor(-last.bottom / rowPx)), onScreen };
  }
  const below = firstWhere(
    rows.slice(state.first + 1, state.last + 1),
    (row) => row.getBoundingClientRect().top > 0,
  );
  return { top: state.first + below, onScreen };
}

function measured(rows: readonly HTMLTableRowElement[], state: WindowState | undefined): number {
  if (!state || state.first === state.last) return state?.rowPx ?? ROW_PX;
  const height =
    rows[state.last]!.getBoundingClientRect().bottom - rows[state.first]!.getBoundingClientRect().top;
  const each = height / (state.last - state.first + 1);
  return each > 4 && each < 400 ? each : state.rowPx;
}

function rowOf(node: Node | null | undefined): HTMLTableRowElement | null {
  const el = node instanceof Element ? node : node?.parentElement;
  return el?.closest<HTMLTableRowElement>('[data-lx-sheet-tab] tr') ?? null;
}

const LOOK = `
[data-lx-sheet-tab] tr[${PARKED_ATTR}] { display: none !important; }
[data-lx-sheet-tab]:has(> table ${SPACER}) { overflow-anchor: none; }`;
