/**
 * For tests: a sheet that is open for typing, in a page without a shell. A cell that begins with "=" is a formula.
 *
 *   const sheet = openSheet([['Price', '2'], ['Twice', '=B1*2']]);
 *   sheet.cell('B1').click(); await userEvent.keyboard('3{Enter}');
 *   sheet.shown()   // [['Price', '3'], ['Twice', '6']]
 */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { parseRef } from '#shared/sheets/formula/references.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { refreshDeckShell } from '../canvas/deck-shell.ts';
import { setDocShellOn } from '../core/frame/frame-state.ts';
import { replaceHost } from '../core/frame/host-link.ts';
import { beginFrame } from '../core/frame/test-mode.ts';
import { installHistoryChrome } from '../core/history/editor-chrome.ts';
import { undoManager } from '../core/history/undo-history.ts';
import { sheets } from '../core/neighbours/sheets.ts';
import { stripTransientEditorChrome } from '../core/operations/clean-markup.ts';
import { stopTextEditing } from '../editing/session/text-session.ts';
import { startEditing } from '../editing/start-editing.ts';
import { recalcAllGridsOnLoad } from './cells/on-load.ts';
import { addressMapOf } from './cells/table-views.ts';
import { sheetEntry } from './entry/sheet-entry.ts';
import { clearGridSelection } from './selection/grid-selection.ts';
import { setActiveGridCell } from './selection/selection-state.ts';
import { startSheetPresses, startSheets } from './start-sheets.ts';

export interface OpenedSheet {
  table(): HTMLTableElement;
  cell(reference: string): HTMLTableCellElement;
  /** The texts of the rows that would be saved. */
  shown(): string[][];
  /** The table's markup as it would be saved, without ids. */
  saved(): string;
  /**
   * The same array for the life of the sheet, emptied at the end of opening, so it holds what was
   * sent since. Of each message just the first argument is kept.
   */
  posted: { channel: string; payload: Record<string, unknown> }[];
  /** Sends a message of the shell. */
  hear(channel: string, ...args: unknown[]): void;
}

/**
 * Outlives a single sheet: the handlers are installed at the first opening and serve the later
 * ones, where a second installation would answer each press twice.
 */
let started = false;

/**
 * Opens in a fixed order: what the last sheet left is ended, the handlers are put in place, the
 * markup is written, the formulas are worked out, and the traces of all this are wiped.
 */
export function openSheet(rows: readonly (readonly string[])[], tableAttrs = ''): OpenedSheet {
  const posted: OpenedSheet['posted'] = [];
  const hear = replaceHost((channel, args) =>
    posted.push({ channel, payload: args[0] as Record<string, unknown> }),
  );
  // Comes before the body is replaced, while the cell of an unfinished entry is still in the page.
  sheetEntry.flush();
  sheetEntry.cell = null;
  stopTextEditing();
  clearGridSelection();
  setActiveGridCell(null);
  beginFrame();
  // Those of the test's own page would count as the sheet's, which draw in it.
  for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
  setDocShellOn(true);
  if (!started) {
    installHistoryChrome();
    startSheetPresses();
    startEditing();
    startSheets();
  }
  started = true;
  // A formula's cell starts empty with the formula in its attribute; its result appears with the
  // recalculation below.
  const cells = (row: readonly string[]) =>
    row
      .map((text) =>
        text.startsWith('=') ? `<td data-lx-grid-formula="${escapeHtml(text)}"></td>` : `<td>${text}</td>`,
      )
      .join('');
  const body = rows.map((row) => `<tr>${cells(row)}</tr>`).join('');
  // Messages to `hear` have to name the table by the id "grid".
  document.body.innerHTML = `<article data-lx-visual="sheet@v1" data-lx-sheet><section data-lx-sheet-tab data-lx-sheet-tab-title="A"><table data-lx-grid="" data-lumivex-ele-id="grid" ${tableAttrs}><tbody>${body}</tbody></table></section></article>`;
  refreshDeckShell();
  // The first call returns the function that the second one runs. It needs the new table in the
  // page.
  recalcAllGridsOnLoad()();
  sheets.padSheetRows();
  sheets.paintSheetHeads();
  sheets.refreshFormulaBar(null);
  // Emptied last, so that a test finds no undo step or message that stems from opening. `posted`
  // is cut to length instead of replaced, because the host's callback and the returned object
  // share it.
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  posted.length = 0;
  // Looked up at each call, so a caller doesn't hold on to a table that an edit or undo has
  // replaced.
  const table = () => document.querySelector<HTMLTableElement>('[data-lx-sheet-tab] > table')!;
  const saved = () =>
    stripTransientEditorChrome(table().outerHTML).replace(/ data-lumivex-ele-id="[^"]*"| style=""/g, '');
  return {
    table,
    posted,
    hear: (channel, ...args) => hear(channel, args),
    saved,
    // Goes by address, not by place in the row, so merged cells before it don't shift the result.
    // The reference has to lie in the sheet, padding included.
    cell(reference) {
      const { row, col } = parseRef(reference)!;
      return addressMapOf(table()).at[row]![col]!;
    },
    // Reads the saved markup in a template, apart from the page, so what the editor adds for
    // display is not counted. A merged cell appears once, in the row where it begins.
    shown() {
      const template = document.createElement('template');
      template.innerHTML = saved();
      return [...template.content.querySelectorAll('tr')].map((row) =>
        [...row.cells].map((cell) => cell.textContent ?? ''),
      );
    },
  };
}
