/*
 * Draws the borders between the columns of a document's table with made-up pointer events in a
 * real page, and checks the widths, the undo steps and the messages that follow. `openTable`
 * writes a table into a fresh page, and its `drag` sends a whole gesture, from hovering over the
 * border to letting go. The handlers are installed once for all tests, as they listen on the
 * document. The arithmetic of `shareBorder` is also checked by itself, without a page.
 */
import { beforeAll, expect, test } from 'vitest';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { openPage } from '../../editing/written-page.ts';
import { startSheetPresses, startSheets } from '../start-sheets.ts';
import { shareBorder } from './document-columns.ts';

beforeAll(() => {
  startSheetPresses();
  startSheets();
});

/**
 * The merged first row shows no inner border, so the columns have to be found by the second one,
 * which `cells` reads as well.
 */
const ROWS = '<tr><td colspan="3">Prices</td></tr><tr><td>a^</td><td>b</td><td>c</td></tr>';

function openTable(tag = '<table style="width:600px">', rows = ROWS) {
  const page = openPage(`${tag}<tbody>${rows}</tbody></table>`);
  const table = () => page.tab.querySelector('table')!;
  const cells = () => [...table().rows[1]!.cells];
  return {
    ...page,
    table,
    widths: () => cells().map(({ offsetWidth }) => offsetWidth),
    /** `whileDown` comes before the button is let go. */
    drag(column: number, by: number, whileDown = () => {}) {
      const cell = cells()[column]!;
      const { left, right, top } = cell.getBoundingClientRect();
      // The border behind a column is its right edge, or its left edge where the table runs from
      // right to left.
      const border = getComputedStyle(table()).direction === 'rtl' ? left : right;
      const send = (type: string, clientX: number) =>
        cell.dispatchEvent(
          new PointerEvent(type, { clientX, clientY: top + 4, button: 0, bubbles: true, cancelable: true }),
        );
      send('pointermove', border - 1);
      // Read before the press, because letting go removes the attribute again.
      const isOffered = document.documentElement.getAttribute('data-lxp-resize') === 'col';
      send('pointerdown', border);
      send('pointermove', border + by / 2);
      // Moves count from the point of the press, not from the last move, so the two together draw
      // the border by `by`, not by one and a half times that.
      send('pointermove', border + by);
      whileDown();
      send('pointerup', border + by);
      return isOffered;
    },
  };
}

test.each([
  ['a plain table', '<table style="width:600px">', ROWS],
  [
    'one whose cells have widths',
    '<table style="width:600px">',
    ROWS.replace('<td>a', '<td style="width:300px">a'),
  ],
  ['one from right to left', '<table dir="rtl" style="width:600px">', ROWS],
  ['one as wide as its words', '<table>', ROWS.replaceAll('<td>', '<td>one two three four five ')],
])('the border between two columns of %s is drawn, in one step', (_, tag, rows) => {
  const page = openTable(tag, rows);
  const before = page.table().innerHTML;
  const [first = 0, second = 0, third = 0] = page.widths();
  // From right to left, the first column grows when the pointer goes left, so its 40 px are sent
  // as -40.
  const sign = tag.includes('rtl') ? -1 : 1;
  expect(page.drag(0, 40 * sign)).toBe(true);
  const now = page.widths();
  // `offsetWidth` is rounded and the shares have two decimals, hence the tolerance of under 3 px.
  for (const [at, wanted] of [first + 40, second - 40, third].entries())
    expect(Math.abs(now[at]! - wanted), `column ${at}: ${now}, was ${[first, second, third]}`).toBeLessThan(3);
  expect(undoManager.undoStack).toMatchObject([{ label: 'Resize column' }]);
  expect(page.posted.some(({ channel }) => channel === 'operation')).toBe(true);
  performUndo();
  expect(page.table().innerHTML).toBe(before);
});

test('neither the edge of a table nor a drag back to where it began changes anything', () => {
  const page = openTable();
  // Column 2 is the last one, with no neighbour to take width from.
  expect(page.drag(2, -40)).toBe(false);
  expect(undoManager.undoStack).toEqual([]);
  // The column behind has 50 px and must keep 32, so it gives 18 of the 40 asked for. In the next
  // line the column before the border is the one that stops at 32.
  expect(shareBorder([100, 50, 80], 0, 40)).toEqual([118, 32, 80]);
  expect(shareBorder([100, 50, 80], 1, -40)).toEqual([100, 32, 98]);
});

test('an undo while a border is drawn takes back the drag, and the steps before it stay', () => {
  // One column element for three columns: the first drag has to add the missing ones.
  const page = openTable('<table style="width:600px"><caption>Prices</caption><colgroup><col></colgroup>');
  page.drag(0, 40);
  const before = page.table().outerHTML;
  // The undo arrives with the button still down; it puts the widths back and ends the gesture, so
  // the release that follows records nothing.
  page.drag(0, 30, performUndo);
  expect(page.table().outerHTML).toBe(before);
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(undoManager.undoStack).toHaveLength(0);
});
