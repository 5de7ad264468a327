/** Works out every grid of a page when it is opened: TODAY() has moved on, and another program may have written the file. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { fillDocFields } from '../../documents/references/fields.ts';
import { recalcGridTable } from './recalculate.ts';

/** What it changes in a sheet is saved, without an undo step; in a document, with the next edit. */
export function recalcAllGridsOnLoad(): void {
  const grids = document.querySelectorAll<HTMLTableElement>(
    `:is([data-lx-doc-tab], [data-lx-sheet-tab]) table[${GRID_ATTRS.grid}]`,
  );
  for (const table of grids) {
    const isSaved = !__EDITOR_READONLY && table.closest('[data-lx-sheet-tab]') !== null;
    const before = isSaved ? table.outerHTML : null;
    recalcGridTable(table);
    if (before === null || before === table.outerHTML) continue;
    try {
      if (stripTransientEditorChrome(before) === stripTransientEditorChrome(table.outerHTML)) continue;
      emitOperation(buildElementReplaceOp(table, before, 'Grid'));
      sendContentChanged(buildCssSelector(table));
    } catch (error) {
      console.warn('[sheet] open-time format not saved', String(error).slice(0, 120));
    }
  }
  if (grids.length) fillDocFields();
}
