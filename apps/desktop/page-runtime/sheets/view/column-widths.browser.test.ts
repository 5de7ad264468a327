/*
 * Checks column widths and row numbers by measuring real layout in the browser. Sheets are opened
 * with the sheet styles in place, then fitted, dragged, merged or turned to, and the widths of
 * their cells are read. What is saved is compared as markup and also laid out in a frame of its
 * own, to see it without the editor around it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { layers } from '../../core/history/layers.ts';
import { performUndo } from '../../core/history/undo-history.ts';
import { installTabOperations } from '../../documents/tab-operations.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import css from '../../page-styles/sheet/sheet-widget.css?raw';
import { openSheet } from '../opened-sheet.ts';
import { setGridSelection } from '../selection/grid-selection.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { autoFitSheetColumns } from './columns.ts';
import { headsOf, paintRowHead } from './heads.ts';

const look = document.createElement('style');
look.textContent = css.replace(/@import[^;]*;/, '');
beforeAll(() => document.head.append(look));
afterAll(() => look.remove());

/**
 * 400 characters, far wider than the 360 pixels at which fitting stops.
 */
const NOTE = 'A note that nobody would want to see in one line. '.repeat(8);

/**
 * Each of `ways` is a distance from the starting point, not from the move before, and the last one
 * is where the pointer is let go, so at least one is needed. Columns count from 0 without the
 * corner: 1 is B.
 */
function dragEdge(table: HTMLTableElement, column: number, ...ways: number[]): void {
  const head = headsOf(table).letters[column]!;
  const { right, top } = head.getBoundingClientRect();
  const send = (type: string, clientX: number) =>
    head.dispatchEvent(
      new PointerEvent(type, { clientX, clientY: top + 5, button: 0, bubbles: true, cancelable: true }),
    );
  // One pixel inside the right edge, well within the reach of `EDGE_PX`.
  send('pointerdown', right - 1);
  for (const by of ways) send('pointermove', right - 1 + by);
  send('pointerup', right - 1 + ways.at(-1)!);
}

const widths = (table: HTMLTableElement, row: number) =>
  [...table.rows[row]!.cells].slice(-3).map(({ offsetWidth }) => offsetWidth);

/** As a reader of the saved page sees it. */
function published(markup: string): HTMLTableElement {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const page = frame.contentDocument!;
  // A copy, because appending the element itself would take the styles away from the page under
  // test.
  page.head.append(look.cloneNode(true));
  page.body.innerHTML = `<article data-lx-sheet><section data-lx-sheet-tab>${markup}</section></article>`;
  return page.querySelector('table')!;
}

test('a column is as wide as it was made, whatever it holds, here and on the published page', () => {
  const sheet = openSheet([
    ['Budget', '', ''],
    [NOTE, 'Bread', '3'],
  ]);
  const column = (at: string) => sheet.cell(at).offsetWidth;
  autoFitSheetColumns();
  // The note is cut to 360. "Bread" needs no more than the usual 104, so its column gets no width
  // of its own.
  expect([column('A2'), column('B2')]).toEqual([360, 104]);
  const before = sheet.saved();
  dragEdge(sheet.table(), 1, -60, 0);
  // Going 60 pixels left and back again within one drag leaves the saved markup as it was.
  expect(sheet.saved()).toBe(before);
  dragEdge(sheet.table(), 1, -60);
  // 104 - 60 = 44, and the neighbours keep their widths.
  expect([column('A2'), column('B2'), column('C2')]).toEqual([360, 44, 104]);
  performUndo();
  expect(sheet.saved()).toBe(before);
  dragEdge(sheet.table(), 1, -60);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('C1'));
  applyToolbarAction({ command: 'mergeCells' });
  const seen = published(sheet.saved());
  // The first saved row is the merged one, so the letters are not part of what is saved. The
  // widths are then read from the second row, which still has three cells.
  expect(seen.rows[0]!.cells.length).toBe(1);
  expect(widths(seen, 1)).toEqual([360, 44, 104]);
});

test('the columns of a sheet that was hidden are fitted when one turns to it, and nothing is saved', () => {
  const sheet = openSheet([[NOTE, 'Bread']]);
  const tab = sheet.table().closest('section')!;
  // A hidden table has an `offsetWidth` of 0, and fitting passes over it.
  tab.style.display = 'none';
  autoFitSheetColumns();
  tab.style.display = '';
  expect(sheet.cell('A1').offsetWidth).toBeLessThan(360);
  installTabOperations();
  // Taken before the fit, so it carries no widths, but it has the same table id under which the
  // shown widths are remembered.
  const unfitted = sheet.table().outerHTML;
  sheet.hear('rail:op', { rail: 'tabs', kind: 'goto', index: 0 });
  expect(sheet.cell('A1').offsetWidth).toBe(360);
  expect(sheet.posted.filter(({ channel }) => /operation|content-changed/.test(channel))).toEqual([]);
  // Others have changed the page.
  sheet.table().outerHTML = unfitted;
  layers.repairSheets();
  expect(sheet.cell('A1').offsetWidth).toBe(360);
});

test.each([9999, 49_999, 88_888, 100_000])('row number %i can be read', (number) => {
  const sheet = openSheet([['1']]);
  // Row 0 holds the letters. The number is painted directly, so the sheet need not have that many
  // rows.
  paintRowHead(sheet.table().rows[1]!, number);
  const head = sheet.table().rows[1]!.cells[0]!;
  // A range measures the text itself, even where the cell would cut it off.
  const words = document.createRange();
  words.selectNodeContents(head);
  const { paddingLeft, paddingRight } = getComputedStyle(head);
  const room = head.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  expect(words.getBoundingClientRect().width).toBeLessThanOrEqual(room);
});
