// In sheets above a certain size the cells carry no element ids, or the page would be twice as long. Their rows do: somebody
// may sort the sheet while others write in it, and a cell is told of by its row and its place there. The frame and the shell
// ask the same questions here, or they would disagree about every cell.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';

/** The most authored cells that a sheet may have when it is first opened, and still give each an id. */
export const MOST_IDENTIFIED_CELLS = 2000;

export const SHEET_TABLE_SELECTOR = '[data-lx-sheet-tab] table';

/** Whether it has an id though its table is a big sheet. */
export function isNamedInBigSheet({ localName }: Element): boolean {
  return localName === 'tr' || localName === 'tbody' || localName === 'thead' || localName === 'tfoot';
}

/**
 * What its cells have settles it, and not their number alone: others may be writing in it while a row or column comes or goes, and would no
 * longer know its cells by what they were called. Only at twice the size do they lose their ids, and at half of it they get some.
 */
export function isBigSheetTable(el: Element): boolean {
  if (el.localName !== 'table' || !el.matches(SHEET_TABLE_SELECTOR)) return false;
  let cells = 0;
  /** Rows, as a new column has no ids yet, either. */
  let [named, unnamed] = [0, 0];
  for (const row of (el as HTMLTableElement).rows) {
    if (row.hasAttribute(SHEET_PAD_ATTR) || row.hasAttribute(OVERLAY_ATTR)) continue;
    // A new one has none yet, whatever its sheet has.
    const isKnown = elementIdOf(row) !== null;
    let isNamed = false;
    for (const cell of row.cells) {
      if (cell.hasAttribute(SHEET_PADCOL_ATTR) || cell.hasAttribute(OVERLAY_ATTR)) continue;
      if (++cells > 2 * MOST_IDENTIFIED_CELLS) return true;
      isNamed ||= isKnown && elementIdOf(cell) !== null;
    }
    if (isNamed) named++;
    else if (isKnown) unnamed++;
  }
  if (named + unnamed === 0) return cells > MOST_IDENTIFIED_CELLS;
  return unnamed > named && cells > MOST_IDENTIFIED_CELLS / 2;
}
