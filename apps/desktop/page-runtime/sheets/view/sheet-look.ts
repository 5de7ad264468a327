/** How a sheet looks while it can be edited: the formula bar above it, and heads that stay while it is scrolled. */
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { FROZEN_ATTR, SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { BAR_PX } from '../entry/formula-bar.ts';
import { RESIZE_ATTR } from '../pointer/resize-mark.ts';
import { DROP_LINE_CSS } from '../pointer/row-carry.ts';
import { HEAD_COLUMN_PX } from './column-elements.ts';
import { FITTED_FROM_PX } from './columns.ts';
import { CORNER_ATTR, ROW_HEAD_ATTR } from './heads.ts';
import { sheetTables } from './pads.ts';

/**
 * Sheets are looked for once, at the call, so they must stand in the document by then; a page
 * without any gets no stylesheet. The call must also wait until this module has run, as LOOK is a
 * constant set further down.
 */
export function installSheetLook(): void {
  if (sheetTables().length) chromeStyle('lx-sheet-look', 'sheet-look', LOOK);
}

/**
 * Rules add to this without a space, since a space would turn to what lies inside a head. The mark
 * stands on rows too, such as the spacers of the row window, so `:is(th, td)` keeps the sticky box
 * to cells.
 */
const HEAD = `[data-lx-sheet-tab] > table [${SHEET_HEAD_ATTR}]`;

/**
 * The padding above the sheet and the `top` of the column heads are both BAR_PX, so the heads stay
 * just below the formula bar. What lies over what goes by z-index: 1 for a cell being typed in, 2
 * to 4 for frozen cells, 8 for heads, 9 for frozen heads, 11 for the corner. A new layer has to
 * fit into that order. Frozen cells need a ground of their own, or the text scrolled beneath them
 * would show through.
 */
const LOOK = `
[data-lx-sheet] { padding-top: ${BAR_PX}px !important; }
[data-lx-sheet-tab] { position: relative; width: max-content; min-width: 100%; }
[data-lx-sheet-tab] > table { table-layout: fixed; width: min-content; }
${HEAD}:is(th, td) {
  position: sticky;
  z-index: 8;
  width: ${FITTED_FROM_PX}px;
  min-width: 0;
  padding: 0 6px;
  border-color: #d9dcd6;
  background: #f1f2ee;
  color: #66716c;
  font: 500 11px/18px Inter, system-ui, sans-serif;
  text-align: center;
  cursor: default;
  user-select: none;
}
${HEAD}:is(th, td):not([${ROW_HEAD_ATTR}]) { top: ${BAR_PX}px; }
${HEAD}:is([${ROW_HEAD_ATTR}], [${CORNER_ATTR}]) { left: 0; width: ${HEAD_COLUMN_PX}px; padding: 0 1px; }
${HEAD}[${FROZEN_ATTR}] { z-index: 9; }
${HEAD}[${CORNER_ATTR}] { z-index: 11; }
[data-lx-sheet-tab] > table [${FROZEN_ATTR}] { position: sticky; z-index: 2; }
[data-lx-sheet-tab] > table [${FROZEN_ATTR}="row"] { z-index: 3; }
[data-lx-sheet-tab] > table [${FROZEN_ATTR}="both"] { z-index: 4; }
[data-lx-sheet-tab] > table td[${FROZEN_ATTR}] { background-color: #fff; }
[data-lx-sheet-tab] > table :is(td, th) { cursor: cell; }
[${RESIZE_ATTR}="col"] ${HEAD}:is(th, td) { cursor: col-resize; }
[${RESIZE_ATTR}="row"] ${HEAD}:is(th, td) { cursor: row-resize; }
[data-lx-sheet-tab] :is(td, th)[contenteditable="true"] { outline: none !important; box-shadow: none !important; }
[data-lx-sheet-tab] :is(td, th)[contenteditable="true"]:not([${ENTERING_ATTR}]) { caret-color: transparent !important; }
[data-lx-sheet-tab] :is(td, th)[${ENTERING_ATTR}] { --lxp-typed-ground: #fff; overflow: visible; background: #fff; cursor: text; }
[data-lx-sheet-tab] :is(td, th)[${ENTERING_ATTR}]:not([${FROZEN_ATTR}]) { position: relative; z-index: 1; }
[data-lx-sheet-tab] :is(td, th)[contenteditable="true"]::first-line { background: var(--lxp-typed-ground); }
/* Nobody can write where nothing is shown: a row that a colleague's filter hides stays until the person has left it. */
[data-lx-sheet-tab] > table tr[hidden]:has(> [contenteditable="true"]) { display: table-row; }
[data-lx-sheet-tab] [data-lx-grid-num]:is(td, th) { text-align: end; }${DROP_LINE_CSS}`;
