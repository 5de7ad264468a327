/** Works out every grid of a page when it is opened: TODAY() has moved on, and another program may have written the file. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { fillDocFields } from '../../documents/references/fields.ts';
import { hasUntold, takeUntold, workOutAnew } from '../edits/own-results.ts';
import { lastToldAt, sheetCellsTable } from '../edits/transaction.ts';
import { changedBy, tellWorkedOut } from '../edits/worked-out.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { sheetTables } from '../view/pads.ts';
import { formulaReadersOf } from './formula-readers.ts';
import { isSteady, recalcGridTable } from './recalculate.ts';

/**
 * What it changes in a sheet is saved, without an undo step; in a document, with the next edit. The changes are told by
 * what it answers, which is to run when the page's elements have their ids.
 */
export function recalcAllGridsOnLoad(): () => void {
  const grids = document.querySelectorAll<HTMLTableElement>(
    `:is([data-lx-doc-tab], [data-lx-sheet-tab]) table[${GRID_ATTRS.grid}]`,
  );
  const changed = new Map<HTMLTableElement, HTMLTableCellElement[]>();
  for (const table of grids) {
    if (!__EDITOR_READONLY && table.closest('[data-lx-sheet-tab]')) changed.set(table, recalculated(table));
    else recalcGridTable(table);
  }
  if (grids.length) fillDocFields();
  return () => {
    for (const [table, cells] of changed) if (cells.length) tell(table, cells);
    // Read before the first figure is typed.
    requestIdleCallback(() => grids.forEach(formulaReadersOf));
  };
}

/** A newer version of the page may show results that go together with no cells that anybody has. */
export function workOutGrids(): void {
  for (const table of sheetTables())
    workOutAnew(table, [...table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`)]);
}

/**
 * Two people have changed cells at the same time: each has told the total without the other's, and what their pages have made
 * of both is neither. Called with each newer version of the page; whoever has told cells of late, or shows other results, works them out again. Not all
 * at once, or several would tell the same. `isAnew`: what others have told isn't worked out yet, which in a long sheet takes a while.
 */
export function settleResultsSoon(isAnew: boolean): void {
  isAllDue ||= isAnew;
  clearTimeout(settling);
  const isDue = Date.now() - lastToldAt() <= LATELY_MS || sheetTables().some(hasUntold);
  if (__EDITOR_READONLY || !isDue) return;
  settling = setTimeout(
    () => {
      const isTyping = sheetEntry.mode !== 'nav';
      for (const table of isTyping ? [] : sheetTables()) {
        const formulas = isAllDue ? table.querySelectorAll(`[${GRID_ATTRS.formula}]`) : [];
        // These are others each time: they would be told back and forth for ever.
        const areSteady = [...formulas].every(isSteady);
        const cells = new Set(formulas.length && areSteady ? recalculated(table) : []);
        for (const cell of takeUntold(table)) cells.add(cell);
        if (cells.size) tell(table, [...cells]);
      }
      if (isTyping) settleResultsSoon(false);
      else isAllDue = false;
    },
    SETTLES_AFTER_MS + Math.random() * SETTLES_WITHIN_MS,
  );
}

let settling: ReturnType<typeof setTimeout> | undefined;
let isAllDue = false;
const LATELY_MS = 20_000;
const SETTLES_AFTER_MS = 600;
const SETTLES_WITHIN_MS = 2400;

/** The cells that are written otherwise afterwards. */
function recalculated(table: HTMLTableElement): HTMLTableCellElement[] {
  return changedBy(table, () => void recalcGridTable(table));
}

function tell(table: HTMLTableElement, cells: readonly HTMLTableCellElement[]): void {
  const tableId = sheetCellsTable(table);
  if (!tableId) return;
  try {
    tellWorkedOut(table, tableId, cells);
  } catch (error) {
    console.warn('[sheet] open-time format not saved', String(error).slice(0, 120));
  }
}
