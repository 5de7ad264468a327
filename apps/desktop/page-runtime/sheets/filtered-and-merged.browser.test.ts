/*
 * Opens small sheets in a real browser page, changes them through the toolbar, the keyboard, the
 * clipboard or direct calls, and compares the cells that result. The first tests are about filters
 * and sorting; later ones cover merged cells, dates, amounts in several languages, and what
 * happens at the edges of the data. Most steps act on the cell last arrived at or on the selection
 * last set, so the order of the calls is part of what a test says. Page, scroll position and local
 * storage are shared by the tests, which is why some of them tidy up at their end.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performUndo } from '../core/history/undo-history.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { gridRows } from './cells/table-views.ts';
import { cellMenuFor } from './commands/grid-commands.ts';
import { pasteIntoGrid } from './commands/paste.ts';
import { moveGridRow } from './commands/reindex.ts';
import { applyRemoteSheetCells } from './edits/replay.ts';
import { commitSheetEntry } from './entry/sheet-entry.ts';
import { type OpenedSheet, openSheet } from './opened-sheet.ts';
import { performGridFill } from './pointer/fill.ts';
import { gridBlockText } from './selection/block.ts';
import { gridSelectionCells, setGridSelection } from './selection/grid-selection.ts';
import { arriveAtGridCell } from './selection/moves.ts';
import { headsOf } from './view/heads.ts';
import { padTable } from './view/pads.ts';
import { refreshRowWindows } from './view/row-window.ts';

/** Copies the block, and pastes it at a cell; answers what went through the clipboard. */
function copyTo(sheet: OpenedSheet, from: string, to: string, at: string): DataTransfer {
  // One transfer object serves both events: the copy handler fills it, the paste handler reads it.
  // A caller can therefore look afterwards at exactly what was pasted.
  const data = new DataTransfer();
  const send = (type: string) =>
    document.activeElement!.dispatchEvent(
      new ClipboardEvent(type, { clipboardData: data, bubbles: true, cancelable: true }),
    );
  // The selection is set after arriving at its first cell, and the element that has the focus is
  // looked up again for each event, because the second arrival changes the place between copy and
  // paste.
  arriveAtGridCell(sheet.cell(from));
  setGridSelection(sheet.cell(from), sheet.cell(to));
  send('copy');
  arriveAtGridCell(sheet.cell(at));
  send('paste');
  return data;
}

/** Somebody else has written that into A1. */
function hearOf(sheet: OpenedSheet, text: string): void {
  // The text goes into the markup as it is, so callers hand over plain digits. The position counts
  // from zero: r 0 and c 0 are A1.
  const cells = [{ r: 0, c: 0, html: `<td>${text}</td>` }];
  applyRemoteSheetCells(sheet.table(), {
    type: 'sheetCells',
    elementId: 'grid',
    tableId: 'grid',
    timestamp: 0,
    cells,
  });
}

/** Only the rows of "North" are shown: 2 and 4. */
function openFiltered(): OpenedSheet {
  const sheet = openSheet([
    ['Where', 'Sold', 'Twice'],
    ['North', '1', '=B2*2'],
    ['South', '2', '=B3*2'],
    ['North', '3', '=B4*2'],
    ['South', '4', '=B5*2'],
  ]);
  // The filter goes to the column of the cell arrived at, here A. Addresses go on counting hidden
  // rows: the second "North" is in row 4, not in row 3.
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridFilter', value: 'North' });
  return sheet;
}

/**
 * Takes a column counted from zero. The rows that a filter hides are in the answer too, so a test
 * can see whether they were touched. A cell covered by a merged one is missing from its row, and
 * the later cells of that row then move one index to the left.
 */
const column = (sheet: OpenedSheet, at: number) => sheet.shown().map((row) => row[at]);

// B2 to B4 spans three rows, yet the selection holds two cells, "1" and "3". Delete empties these
// two, and "Delete row" takes their rows away; the hidden "2" and "4" come through both.
test('a filtered sheet: what is done to the rows in sight leaves the others as they are', async () => {
  const sheet = openFiltered();
  const choose = () => setGridSelection(sheet.cell('B2'), sheet.cell('B4'));
  choose();
  expect(gridSelectionCells().map((cell) => cell.textContent)).toEqual(['1', '3']);
  arriveAtGridCell(sheet.cell('B2'));
  choose();
  await userEvent.keyboard('{Delete}');
  expect(column(sheet, 1)).toEqual(['Sold', '', '2', '', '4']);
  // Brings back "1" and "3", so that deleting the rows starts from the full sheet again.
  performUndo();
  choose();
  applyToolbarAction({ command: 'deleteRow' });
  expect(column(sheet, 1)).toEqual(['Sold', '2', '4']);
});

// The new column on the left pushes the filtered one from A to B, and the menu of B2 has to name
// "North" there. Once the new column is deleted, the filter is back on A with its two rows still
// hidden.
test('a filter stays with its column, and goes with it', () => {
  const sheet = openFiltered();
  const hidden = () => [...sheet.table().rows].filter((row) => row.hidden).length;
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'insertColumnLeft' });
  expect(cellMenuFor(sheet.cell('B2'))!.gridFilterOnThisCol).toEqual(['North']);
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'deleteColumn' });
  expect([hidden(), cellMenuFor(sheet.cell('A2'))!.gridFilterOnThisCol]).toEqual([2, ['North']]);
  // No cell is arrived at in between: the place is still in column A, which is now the filtered
  // one. With it go the hidden state of the rows and the attribute on the table.
  applyToolbarAction({ command: 'deleteColumn' });
  expect([hidden(), sheet.table().hasAttribute('data-lx-grid-filter')]).toEqual([0, false]);
});

// The new filter replaces the old one and hides row 2, where one stands. "West" has to land in row
// 3, the next "South", and must not overwrite the hidden "North" in row 2.
test('whoever stands in a row that the filter hides types on in the next one in sight', async () => {
  const sheet = openFiltered();
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridFilter', value: 'South' });
  await userEvent.keyboard('West{Enter}');
  expect(column(sheet, 0)).toEqual(['Where', 'North', 'West', 'North', 'South']);
});

test('a filtered sheet: one steps, fills and pastes over what is hidden', async () => {
  const sheet = openFiltered();
  arriveAtGridCell(sheet.cell('B2'));
  // One press of the arrow goes from B2 to B4, past the hidden row 3, so the 9 replaces the "3"
  // there.
  await userEvent.keyboard('{ArrowDown}9{Enter}');
  expect(column(sheet, 1)).toEqual(['Sold', '1', '2', '9', '4']);
  // The formula moves by the distance between the rows, not by the number of visible steps:
  // "=B2*2" filled from row 2 to row 4 becomes "=B4*2". In column A the hidden "South" of row 3
  // must survive the same fill.
  performGridFill([sheet.cell('C2')], sheet.cell('C4'));
  expect(sheet.cell('C4').getAttribute('data-lx-grid-formula')).toBe('=B4*2');
  performGridFill([sheet.cell('A2')], sheet.cell('A4'));
  expect(column(sheet, 0)).toEqual(['Where', 'North', 'South', 'North', 'South']);
  // The source leaves out C3 and the target leaves out D3, which is why no formula is expected
  // there.
  copyTo(sheet, 'C2', 'C4', 'D2');
  // Each formula has moved from its own cell.
  const formulas = ['D2', 'D3', 'D4'].map((at) => sheet.cell(at).getAttribute('data-lx-grid-formula'));
  expect(formulas).toEqual(['=C2*2', null, '=C4*2']);
});

// The rows alternate, beginning with "South" in row 2, so the first "North" is in A3. With half of
// 1600 rows hidden, a wrong guess at the height above the screen would leave gaps or rows out of
// place at the heights that are looked at.
test('of a long sheet, the rows that a filter keeps stand on screen, also after scrolling and sorting', async () => {
  const rows = Array.from({ length: 1600 }, (_, at) => [at % 2 ? 'North' : 'South', String(at)]);
  const sheet = openSheet([['Where', 'Number'], ...rows]);
  const inSight = () => {
    // The rectangle has to go through toJSON: its measures are getters of the prototype, and
    // spreading the object itself would copy none of them.
    const laidOut = [...sheet.table().rows].map((row) => ({ row, ...row.getBoundingClientRect().toJSON() }));
    // Looks near the top, in the middle and near the bottom of the window. Three pixels are
    // allowed below each row, so that a height falling on the line between two rows still finds
    // one. The first cell of a row holds its number, so index 1 is column A.
    return [80, innerHeight / 2, innerHeight - 30].map(
      (y) =>
        laidOut.find(({ row, top, bottom }) => top <= y && bottom + 3 > y && row.cells[1])?.row.cells[1]
          .textContent,
    );
  };
  // Waits for a frame and a little longer, so that what scrolling sets off has had time to run
  // before the first look; the poll then takes care of slower machines.
  const settled = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 50)));
  const north = ['North', 'North', 'North'];
  arriveAtGridCell(sheet.cell('A3'));
  applyToolbarAction({ command: 'gridFilter', value: 'North' });
  scrollTo(0, 200);
  await settled();
  await expect.poll(inSight).toEqual(north);
  scrollTo(0, 12_000);
  await settled();
  await expect.poll(inSight).toEqual(north);
  applyToolbarAction({ command: 'gridSort', value: 'desc' });
  scrollTo(0, 300);
  await settled();
  await expect.poll(inSight).toEqual(north);
  // Shows all rows again. Sorted downwards, the 800 "South" rows come before the 800 "North" ones,
  // so at 5000 pixels all three heights must show "South".
  applyToolbarAction({ command: 'gridFilter', value: '' });
  scrollTo(0, 5000);
  await settled();
  await expect.poll(inSight).toEqual(['South', 'South', 'South']);
  // Leaves the page at its top for the next test.
  scrollTo(0, 0);
});

// The numbers run from 400 down to 1, so sorting upwards turns the whole list round. Then the
// filter is first narrow and then wider, which brings rows back into sight that were hidden when
// the numbers were last needed.
test('whichever rows of a sorted list a filter shows, each has the number by which it is deleted', async () => {
  const rows = Array.from({ length: 400 }, (_, at) => [['North', 'South', 'East'][at % 3]!, String(400 - at)]);
  const sheet = openSheet([['Where', 'Number'], ...rows]);
  refreshRowWindows();
  arriveAtGridCell(sheet.cell('B2'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridFilter', value: 'North' });
  applyToolbarAction({ command: 'gridFilter', value: 'North,South' });
  // Collects the visible rows whose written number leads to another row. The number counts from
  // one and gridRows from zero: a row marked 5 must be the parent of the first cell at index 4.
  const wrong = [...sheet.table().tBodies[0]!.rows]
    .filter((row) => !row.hidden)
    .filter(
      (row) => gridRows(sheet.table())[Number(row.cells[0]!.textContent) - 1]?.[0]?.parentElement !== row,
    );
  expect(wrong).toEqual([]);
});

// Without "1", the next "North" is the old row 4, now row 3, so 7 replaces "3" in B3. Sorting
// gives 2, 4, 7 and puts a hidden "South" into row 3; typing therefore goes on in row 4, where 8
// replaces the 7.
test('after "Delete row" in a filtered sheet, one types on in the next row in sight, also when it is sorted', async () => {
  const sheet = openFiltered();
  arriveAtGridCell(sheet.cell('B2'));
  applyToolbarAction({ command: 'deleteRow' });
  await userEvent.keyboard('7{Enter}');
  expect(column(sheet, 1)).toEqual(['Sold', '2', '7', '4']);
  arriveAtGridCell(sheet.cell('B3'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  await userEvent.keyboard('8{Enter}');
  expect(column(sheet, 1)).toEqual(['Sold', '2', '4', '8']);
});

// Sorting carries the "3" from A2 to A4 and puts "1" in its place. The x has to replace that "1";
// if the place followed the row, it would replace the "3" at the end.
test('after sorting, one types on at the same place, not where the row has gone', async () => {
  const sheet = openSheet([['Head'], ['3'], ['1'], ['2']]);
  await userEvent.click(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  await userEvent.keyboard('x{Enter}');
  expect(sheet.shown()).toEqual([['Head'], ['x'], ['2'], ['3']]);
});

test('a paste below a long sheet is taken back: its end stays on screen, and one types on there', async () => {
  const sheet = openSheet(Array.from({ length: 900 }, (_, at) => [`${at}`]));
  refreshRowWindows();
  // Adds empty rows up to 910, so that A901, the first one below the data, is there to be arrived
  // at.
  padTable(sheet.table(), 910);
  arriveAtGridCell(sheet.cell('A901'));
  pasteIntoGrid('1\n2', sheet.cell('A901'));
  expect(document.querySelector<HTMLInputElement>('.lxk-grid-input')!.value).toBe('1');
  performUndo();
  // shown() leaves out the empty rows at the end, so 900 means that both pasted rows are gone
  // although the spare ones may still stand in the table.
  expect(sheet.shown()).toHaveLength(900);
  // A height above zero tells that the row is really laid out, and the two comparisons that its
  // upper edge is within the window.
  const { top, height } = sheet.cell('A899').getBoundingClientRect();
  expect(height > 0 && top > 0 && top < innerHeight).toBe(true);
  await userEvent.keyboard('5{Enter}');
  // Index 899 is row 900 with the text "899"; the 5 comes directly after it, in A901, where the
  // paste had begun.
  expect(sheet.shown().slice(899)).toEqual([['899'], ['5']]);
  scrollTo(0, 0);
});

// An empty value stands for "(blank)" when the column is not yet filtered by it, and clears the
// filter when it is.
test('"(blank)" filters its column, whichever was filtered before, and clears it the second time', async () => {
  const sheet = openSheet([
    ['A', 'B'],
    ['x', ''],
    ['', 'y'],
  ]);
  const hidden = () => [...sheet.table().rows].filter((row) => row.hidden).length;
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridFilter', value: 'x' });
  arriveAtGridCell(sheet.cell('B2'));
  applyToolbarAction({ command: 'gridFilter', value: '' });
  // Row 3 was hidden before as well, because A3 is not "x". Now it is hidden because B3 holds "y".
  // The later 0 shows that nothing is left of the filter on A either.
  expect([hidden(), sheet.cell('B3').parentElement!.hidden]).toEqual([1, true]);
  applyToolbarAction({ command: 'gridFilter', value: '' });
  expect(hidden()).toBe(0);
});

// The menu does not list all thousand names: "n900" is missing when it is opened on A2. Opened on
// A902, which holds that name, the menu adds it at the end, so the cell that was pressed can
// always be chosen.
test('a column of a thousand names is filtered by the one that was pressed, and shown whole again', () => {
  const sheet = openSheet([['Name'], ...Array.from({ length: 1000 }, (_, at) => [`n${at}`])]);
  const choices = (at: string) => cellMenuFor(sheet.cell(at))!.gridColumnChoices as string[];
  expect(choices('A2').includes('n900')).toBe(false);
  expect(choices('A902').at(-1)).toBe('n900');
  arriveAtGridCell(sheet.cell('A902'));
  applyToolbarAction({ command: 'gridFilter', value: 'n900' });
  // The head is all that is left beside the row, and offers to take the tick away.
  expect(cellMenuFor(sheet.cell('A1'))).toMatchObject({ gridFilterOnThisCol: ['n900'] });
  expect(choices('A1').at(-1)).toBe('n900');
  // Now no cell holds "n900" any more, yet the filter still uses it. The name has to stay among
  // the choices, or nobody could take its tick away.
  sheet.cell('A902').textContent = 'other';
  expect(choices('A1').at(-1)).toBe('n900');
});

test('frozen columns stay side by side when one of them is made wider', async () => {
  const sheet = openSheet([['a', 'b', 'c']]);
  applyToolbarAction({ command: 'gridFreeze', value: '{"cols":2}', target: '' });
  const edge = headsOf(sheet.table()).letters[0]!.getBoundingClientRect();
  // Looks the heading up anew for each event instead of keeping the element, since it may have
  // been drawn again in the meantime.
  const send = (type: string, x: number) =>
    headsOf(sheet.table()).letters[0]!.dispatchEvent(
      new PointerEvent(type, { clientX: x, clientY: edge.top + 4, button: 0, bubbles: true, cancelable: true }),
    );
  // Takes hold one pixel inside the right edge of column A and pulls it 60 pixels to the right.
  // The check asks for more than 50, which leaves room for rounding.
  send('pointerdown', edge.right - 1);
  send('pointermove', edge.right + 59);
  send('pointerup', edge.right + 59);
  const { letters, numbers } = headsOf(sheet.table());
  expect(letters[0]!.offsetWidth).toBeGreaterThan(edge.width + 50);
  // A frozen cell is held at a fixed distance from the left. For B1 that is the width of the row
  // numbers plus the new width of A; with the old width it would lie over A.
  expect(sheet.cell('B1').style.left).toBe(`${numbers[0]!.offsetWidth + letters[0]!.offsetWidth}px`);
});

test('after another figure was chosen for the selected cells, one types on in them', async () => {
  const sheet = openSheet([['5'], ['7']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  const figures = () => document.querySelector<HTMLSelectElement>('.lxk-gridstat:not([hidden]) select');
  await expect.poll(figures).not.toBeNull();
  // Puts the focus on the list of figures, outside the cells. After the choice it has to be back
  // in the sheet, or the 9 would go to the list instead of A1.
  figures()!.focus();
  await userEvent.selectOptions(figures()!, 'max');
  await userEvent.keyboard('9{Enter}');
  expect(sheet.shown()).toEqual([['9'], ['7']]);
  // The choice outlives the test in local storage, and the next test expects the sum.
  localStorage.removeItem('lx-sheet-stat');
});

test('the selected cells are added up whenever one changes, and not for each step of a scroll', async () => {
  const sheet = openSheet([['5'], ['7']]);
  const figure = () => document.querySelector('.lxk-gridstat:not([hidden]) option:checked')?.textContent;
  const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  await userEvent.click(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('A2'));
  await expect.poll(figure).toBe('Sum  12');
  // Keeps the element itself, not its text. If it is still the same one two frames after the
  // scroll event, the figures were not built again.
  const shown = document.querySelector('.lxk-gridstat select');
  document.dispatchEvent(new Event('scroll'));
  await frame();
  await frame();
  expect(document.querySelector('.lxk-gridstat select')).toBe(shown);
  hearOf(sheet, '6');
  await expect.poll(figure).toBe('Sum  13');
  // Both cells are still selected and are emptied together. Without numbers there is no figure to
  // show, and the query, which skips a hidden box, finds nothing.
  await userEvent.keyboard('{Delete}');
  expect(sheet.shown()).toEqual([[''], ['']]);
  await expect.poll(figure).toBeUndefined();
});

test('Enter in the formula bar puts nothing back that a colleague has changed meanwhile', async () => {
  const sheet = openSheet([['5'], ['7']]);
  const bar = document.querySelector<HTMLInputElement>('.lxk-grid-input')!;
  await userEvent.click(sheet.cell('A1'));
  await userEvent.click(bar);
  hearOf(sheet, '6');
  // Nothing has been typed yet, so the bar takes over the colleague's 6. Enter then must not write
  // the 5 that was there when the bar was clicked.
  expect(bar.value).toBe('6');
  await userEvent.keyboard('{Enter}');
  expect(sheet.shown()).toEqual([['6'], ['7']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.click(bar);
  // This time something is typed: the 1 goes behind the 6. The 8 that arrives afterwards does not
  // replace the text in the bar, and Enter writes "61" over it.
  await userEvent.keyboard('1');
  hearOf(sheet, '8');
  await userEvent.keyboard('{Enter}');
  expect(sheet.shown()).toEqual([['61'], ['7']]);
});

test('dates of a workbook stay dates when they are copied, filled and shown as typed', async () => {
  const sheet = openSheet([
    ['2024-12-31', '(5)'],
    ['2025-01-01', ''],
  ]);
  // The attribute holds the number that counts, the text what is read. A date is a count of days:
  // 45657 is 2024-12-31 and 45658 the day after. "(5)" is a way of writing -5.
  for (const [at, value] of [
    ['A1', '45657'],
    ['A2', '45658'],
    ['B1', '-5'],
  ])
    sheet.cell(at!).setAttribute('data-lx-grid-value', value!);
  const held = (at: string) => [sheet.cell(at).textContent, sheet.cell(at).getAttribute('data-lx-grid-value')];
  // The choices are the numbers, with the text to show for each of them. Row 1 counts as the head
  // and is not offered.
  expect(cellMenuFor(sheet.cell('A2'))).toMatchObject({
    gridColumnChoices: ['45658'],
    gridColumnTexts: { 45658: '2025-01-01' },
  });
  const data = copyTo(sheet, 'A1', 'B1', 'C1');
  expect([held('C1'), held('D1')]).toEqual([
    ['2024-12-31', '45657'],
    ['(5)', '-5'],
  ]);
  // Plain text carries the date as it is shown, but the number as -5, since brackets could be
  // taken for words elsewhere. The HTML carries both, the text in the cell and the number in its
  // attribute.
  expect(data.getData('text/plain')).toBe('2024-12-31\t-5');
  expect(data.getData('text/html')).toContain('<td sdval="45657">2024-12-31</td><td sdval="-5">(5)</td>');
  // The step between the two dates is one day, so the fill goes on with 45659, written in the same
  // manner as the dates above.
  performGridFill([sheet.cell('A1'), sheet.cell('A2')], sheet.cell('A3'));
  expect(held('A3')).toEqual(['2025-01-02', '45659']);
  // A date in words is also copied as it is shown, and not as the number 45658 that the cell still
  // holds.
  sheet.cell('A2').textContent = 'mercredi 1 janvier 2025';
  setGridSelection(sheet.cell('A2'), sheet.cell('A2'));
  expect(gridBlockText()).toBe('mercredi 1 janvier 2025');
  arriveAtGridCell(sheet.cell('A1'));
  // Taking the format away must not turn the date into a bare 45657.
  applyToolbarAction({ command: 'gridNumberFormat', value: '' });
  expect(held('A1')).toEqual(['2024-12-31', '45657']);
});

// In every case the tenth of January 2025 is typed, each time in the manner of the date that it
// replaces. Fourteen days later is Jan 24, whatever the manner.
test.each([
  ['2024-12-31', '2025-01-10'],
  ['31.12.2024', '10.01.2025'],
  ['12/31/24', '1/10/25'],
  ['31/12/2024', '10/01/2025'],
])('another day is typed in the place of %s, and what is counted from it follows', async (was, typed) => {
  const sheet = openSheet([
    [was, '=A1+14'],
    ['31/12/2024', ''],
  ]);
  sheet.cell('A1').setAttribute('data-lx-grid-value', '45657');
  // Only the last case keeps the date in A2. There "10/01/2025" could also be the first of
  // October; the expected result holds only if the day is read first.
  if (!was.startsWith('31/')) sheet.cell('A2').textContent = '';
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard(`${typed}{Enter}`);
  expect(sheet.shown()[0]).toEqual([typed, 'Jan 24, 2025']);
});

// Hours are parts of a day: 10:30 is 10.5 / 24 = 0.4375, and 1:30 pm is 13.5 / 24 = 0.5625. With a
// date, noon adds a half to the number of the day, which gives 45658.5.
test.each([
  ['9:30', '10:30', '0.4375'],
  ['9:30 AM', '1:30 pm', '0.5625'],
  ['2024-12-31 09:30', '2025-01-01 12:00', '45658.5'],
])(
  'another time is typed in the place of %s, and the hours that are counted from it follow',
  async (was, typed, now) => {
    const sheet = openSheet([[was, '=A1*1']]);
    sheet.cell('A1').setAttribute('data-lx-grid-value', was.startsWith('2') ? '45657.395833' : '0.395833');
    await userEvent.click(sheet.cell('A1'));
    await userEvent.keyboard(`${typed}{Enter}`);
    expect(sheet.shown()[0]).toEqual([typed, now]);
  },
);

test.each(['CHF', 'INR', 'AUD', 'EUR'])(
  'an amount in %s that is corrected as it is shown still counts',
  async (currency) => {
    const sheet = openSheet([['1250', '=A1*2']]);
    await userEvent.click(sheet.cell('A1'));
    applyToolbarAction({ command: 'gridNumberFormat', value: JSON.stringify({ kind: 'currency', currency }) });
    const shown = sheet.cell('A1').textContent!;
    expect(shown).toMatch(/1,250\.00/);
    // Changes one digit and leaves the currency sign wherever it stands, so the entry is read back
    // just as the format has written it: 3,250.00 times 2 is 6500.
    commitSheetEntry(sheet.cell('A1'), shown.replace('1,', '3,'));
    expect(sheet.shown()[0]).toEqual([shown.replace('1,', '3,'), '6500']);
  },
);

// The three codes look like numbers but would lose something as numbers: a leading zero, or the
// way their digits are grouped. Only 1250 is an amount and gets its comma.
test('a format for the whole sheet leaves telephone numbers and codes as they are, also where they are copied to', () => {
  const codes = ['01067', '+49 171 2345678', '4111 1111 1111 1111'];
  const sheet = openSheet([
    [...codes, '1250'],
    ['', '', '', ''],
  ]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('D2'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"thousands"}' });
  expect(sheet.shown()[0]).toEqual([...codes, '1,250']);
  copyTo(sheet, 'A1', 'D1', 'A2');
  expect(sheet.shown()[1]).toEqual([...codes, '1,250']);
  // D2 has just received the format together with the amount, and still a telephone number typed
  // there stays as it is.
  commitSheetEntry(sheet.cell('D2'), codes[1]!);
  expect(sheet.shown()[1]).toEqual([...codes, codes[1]]);
  commitSheetEntry(sheet.cell('D1'), '01712345678');
  expect(sheet.shown()[0]).toEqual([...codes, '01712345678']);
  // A plus sign alone does not make a telephone number: here a group of three digits follows, so
  // this is 1250 and is formatted.
  commitSheetEntry(sheet.cell('D1'), '+1 250');
  expect(sheet.shown()[0]).toEqual([...codes, '1,250']);
});

test('whoever only looks into a cell of a workbook changes nothing', async () => {
  const sheet = openSheet([['1.3', '(5)', '2024-12-31']]);
  // The first cell shows 1.3 but holds 1.256. Opening it and pressing Enter must not make the
  // rounded text its value, which is why the whole saved sheet is compared.
  for (const [at, value] of Object.entries({ A1: '1.256', B1: '-5', C1: '45657' }))
    sheet.cell(at).setAttribute('data-lx-grid-value', value);
  const before = sheet.saved();
  for (const at of ['A1', 'B1', 'C1']) {
    arriveAtGridCell(sheet.cell(at));
    await userEvent.keyboard('{F2}{Enter}');
  }
  expect(sheet.saved()).toBe(before);
  arriveAtGridCell(sheet.cell('A1'));
  // Once something is changed, what was on screen counts: "1.3" becomes "1.4". The result may be
  // held in the attribute or in the text alone, so either is accepted.
  await userEvent.keyboard('{F2}{Backspace}4{Enter}');
  expect(sheet.cell('A1').getAttribute('data-lx-grid-value') ?? sheet.cell('A1').textContent).toBe('1.4');
});

test('in a column of a German file, "13.500" is typed as thirteen thousand; elsewhere a point stands before decimals', async () => {
  const sheet = openSheet([
    ['12.500', '1.5'],
    ['', ''],
    ['=SUM(A1:A2)', '=SUM(B1:B2)'],
  ]);
  // The text "12.500" with the value 12500 tells that points part thousands in column A. So A2
  // becomes 13500 and the sum 26000, while in column B, after "1.5", the same keys give 13.5 and
  // the sum 15.
  sheet.cell('A1').setAttribute('data-lx-grid-value', '12500');
  for (const at of ['A2', 'B2']) {
    await userEvent.click(sheet.cell(at));
    await userEvent.keyboard('13.500{Enter}');
  }
  expect(sheet.shown()[2]).toEqual(['26000', '15']);
  // Replaces the very cell that first told how to read the column. A2 is still there to tell it,
  // so "10.000" is ten thousand and the sum 23500.
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('10.000{Enter}');
  expect(sheet.shown()[2]![0]).toBe('23500');
});

test('below "850,50" a rent of "1.200" is more than a thousand, typed or pasted', async () => {
  const sheet = openSheet([
    ['850,50', ''],
    ['', ''],
    ['=SUM(A1:A2)', '=SUM(B1:B2)'],
  ]);
  await userEvent.click(sheet.cell('A2'));
  await userEvent.keyboard('1.200{Enter}');
  // Column B is empty before the paste, so the pasted block itself has to tell, by "850,50", how
  // its "1.200" is meant.
  pasteIntoGrid('850,50\n1.200', sheet.cell('B1'));
  expect(sheet.shown()).toEqual([
    ['850,50', '850,50'],
    ['1.200', '1.200'],
    ['2050.5', '2050.5'],
  ]);
});

// The language decides where the column says nothing: "1.200" is 1200 and "1,125" is a little more
// than one. In column C the "1.5" above wins, so "2.125" has decimals and the sum is 3,625. In the
// formula, 1.19 keeps its decimal point, and 1200 * 1.19 is 1428.
test('in a German sheet, the first amounts are read as they are written there, unless their column has decimal points', async () => {
  const rows = [
    ['', '', '1.5', ''],
    ['850', '', '', ''],
    ['=SUM(A1:A2)', '=B1*2', '=SUM(C1:C2)', '=D1+1'],
  ];
  const sheet = openSheet(rows, 'lang="de"');
  for (const [at, text] of Object.entries({
    A1: '1.200',
    B1: '1,125',
    C2: '2.125',
    D1: '=ROUND(A1*1.19, 1)',
  })) {
    await userEvent.click(sheet.cell(at));
    await userEvent.keyboard(`${text}{Enter}`);
  }
  expect(sheet.shown()).toEqual([
    ['1.200', '1,125', '1.5', '1428'],
    ['850', '', '2.125', ''],
    ['2050', '2,25', '3,625', '1429'],
  ]);
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"currency","currency":"EUR"}' });
  expect(sheet.cell('A1').textContent).toBe('1.200,00\u00a0€');
});

test('a formula may begin with the wide sign of a Japanese keyboard; what is copied has the signs of its sheet', async () => {
  const sheet = openSheet([['2', '']], 'lang="de"');
  arriveAtGridCell(sheet.cell('B1'));
  // The wide signs are read like the usual ones. In a German sheet a point before exactly three
  // digits parts thousands, so this is 2 * 1125 = 2250, and not 2.25.
  commitSheetEntry(sheet.cell('B1'), '＝Ａ１＊１．１２５');
  expect(sheet.cell('B1').textContent).toBe('2250');
  commitSheetEntry(sheet.cell('B1'), '=A1/16');
  // The text is taken before the paste writes over A1, the cell that the formula reads: 2 / 16 is
  // 0.125, copied with a decimal comma.
  const data = copyTo(sheet, 'B1', 'B1', 'A1');
  expect(data.getData('text/plain')).toBe('0,125');
});

// Nothing in either column tells how amounts are written, and three digits follow the sign in
// both, so both entries are 1200 and each sum is 2050.
test('in a Spanish sheet, thousands may be parted as in Mexico or as in Spain', async () => {
  const sheet = openSheet(
    [
      ['', ''],
      ['850', '850'],
      ['=SUM(A1:A2)', '=SUM(B1:B2)'],
    ],
    'lang="es"',
  );
  for (const [at, text] of Object.entries({ A1: '1,200', B1: '1.200' })) {
    await userEvent.click(sheet.cell(at));
    await userEvent.keyboard(`${text}{Enter}`);
  }
  expect(sheet.shown()[2]).toEqual(['2050', '2050']);
});

// After "12,50" the comma stands before decimals: "1,125" doubled is 2.25, shown as "2,25". After
// "12.50" it parts thousands, and the double is 2250.
test('in a Spanish sheet that has decimals elsewhere, they tell how thousands are parted', async () => {
  for (const [price, weight] of [
    ['12,50', '2.25'],
    ['12.50', '2250'],
  ]) {
    const sheet = openSheet([[price!, '', '=B1*2']], 'lang="es"');
    await userEvent.click(sheet.cell('B1'));
    await userEvent.keyboard('1,125{Enter}');
    expect(sheet.cell('C1').textContent).toBe(weight!.replace('.', ','));
  }
});

// None of the amounts has a stored value at first. One new entry of the same kind settles how the
// column is read: 1200 + 850 + 2300 + 1250 = 5600, and two of them, 2300 and 1250, are above 1200.
test.each(['typed', 'pasted'])(
  'the amounts of an older German sheet count as they read once one is %s below them',
  async (how) => {
    const column = ['Rent', '1.200', '850', '2.300', '', '=SUM(A2:A5)', '=COUNTIF(A2:A5;">1.200")'];
    const sheet = openSheet(
      column.map((text) => [text, '1.125']),
      'lang="de"',
    );
    const before = sheet.shown();
    await userEvent.click(sheet.cell('A5'));
    if (how === 'typed') await userEvent.keyboard('1.250{Enter}');
    else pasteIntoGrid('1.250\tx', sheet.cell('A5'));
    expect([sheet.cell('A6').textContent, sheet.cell('A7').textContent]).toEqual(['5600', '2']);
    // The pasted "x" in column B is no amount, so the "1.125" cells there are left without a
    // value.
    expect(sheet.cell('B1').hasAttribute('data-lx-grid-value')).toBe(false);
    // One step takes back the entry and also what it has changed in the cells above it.
    performUndo();
    expect(sheet.shown()).toEqual(before);
    expect(sheet.cell('A2').hasAttribute('data-lx-grid-value')).toBe(false);
  },
);

// The text is the same before and after, but it was typed and not merely looked at. It may not be
// dropped as unchanged: the entry has to make A1 count as 1200.
test('an amount of an older German sheet counts as it reads once it is typed again', async () => {
  const sheet = openSheet([['1.200'], ['1.300'], ['=A1+0']], 'lang="de"');
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('1.200{Enter}');
  expect(sheet.cell('A3').textContent).toBe('1200');
});

// The block is judged before the language of the sheet. "12.5" has a decimal point, so the comma
// in "1,200" parts thousands; beside the whole amount 850, "1,200" is read so as well, although
// the same kind of entry, typed into a German sheet, has decimals.
test.each([
  ['a table from an English page', '12.5\t1,200', '1200'],
  ['amounts that tell nothing', '850\t1.200', '1200'],
  ['whole amounts of an English page', '850\t1,200', '1200'],
])('what is pasted into a German sheet keeps its value: %s', (_, text, value) => {
  const sheet = openSheet([['', '', '=B1+0']], 'lang="de"');
  pasteIntoGrid(text, sheet.cell('A1'));
  expect(sheet.cell('C1').textContent).toBe(value);
});

test('in a French sheet, the day stands first in a date that is typed over another one', async () => {
  const sheet = openSheet([['x', '=A1+1']], 'lang="fr"');
  // Text, format and value are set by hand, as a loaded file would have them: 46086 is the fifth
  // of March 2026. With the month first, the typed date would be the third of June, and the day
  // after it would not be 07/03.
  Object.assign(sheet.cell('A1'), { textContent: '05/03/2026' });
  sheet.cell('A1').setAttribute('data-lx-grid-format', 'date');
  sheet.cell('A1').setAttribute('data-lx-grid-value', '46086');
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('06/03/2026{Enter}');
  expect(sheet.shown()[0]).toEqual(['06/03/2026', '07/03/2026']);
});

// The step is a half, and the new cells keep one decimal place, hence "2,0". The sum of 5 shows
// that they count as numbers: 0.5 + 1 + 1.5 + 2.
test('decimals with a comma go on when they are filled down', () => {
  const sheet = openSheet([['0,5'], ['1'], [''], [''], ['=SUM(A1:A4)']], 'lang="de"');
  performGridFill([sheet.cell('A1'), sheet.cell('A2')], sheet.cell('A4'));
  expect(sheet.shown().flat()).toEqual(['0,5', '1', '1,5', '2,0', '5']);
});

/** Merges the block, and answers the sheet. */
function openMerged(rows: string[][], from: string, to: string): OpenedSheet {
  const sheet = openSheet(rows);
  // The command takes its block from the selection, so this has to come first.
  setGridSelection(sheet.cell(from), sheet.cell(to));
  applyToolbarAction({ command: 'mergeCells', target: '' });
  return sheet;
}

/**
 * A3 is empty, so that merging A2 with A3 leaves the text "a2" alone.
 */
const BESIDE = [
  ['a1', 'b1', 'c1'],
  ['a2', 'b2', 'c2'],
  ['', 'b3', 'c3'],
  ['a4', 'b4', 'c4'],
];

// In the first case the formula moves from B1 into A1 and still refers to A2. In the second its
// result, 5 * 2 = 10, becomes part of a text, and no formula can remain.
test.each([
  ['beside an empty cell a formula stays one', ['', '=A2*2'], '10', '=A2*2'],
  ['beside words its result is one of them', ['=A2*2', 'a month'], '10 a month', null],
])('merged: %s', (_, row, shown, formula) => {
  const cell = openMerged([row, ['5', '']], 'A1', 'B1').cell('A1');
  expect([cell.textContent, cell.getAttribute('data-lx-grid-formula')]).toEqual([shown, formula]);
});

test.each([
  ['A1', ['12.500', '', '=A1*2']],
  ['B1', ['', '12.500', '=A1*2']],
])('merged with an empty cell, %s is the same number as before', (at, row) => {
  const sheet = openSheet([row]);
  // As it comes from a file that parts thousands by points.
  sheet.cell(at).setAttribute('data-lx-grid-value', '12500');
  setGridSelection(sheet.cell('A1'), sheet.cell('B1'));
  applyToolbarAction({ command: 'mergeCells', target: '' });
  // The merged cell appears once in the row, so two entries are left of three. 25000 shows that
  // the stored 12500 came along; read from the text alone it could have been 12.5.
  expect(sheet.shown()).toEqual([['12.500', '25000']]);
});

// The merged title covers A and B but is filled into A2 alone, and "kept" stays in B2. The other
// way round, A1 and B1 both point at the merged cell below, and the 1 from its first column must
// not be replaced by the 2.
test('a merged cell is filled on once, and keeps what is filled into it', () => {
  const rows = [
    ['Title', ''],
    ['', 'kept'],
  ];
  const from = openMerged(rows, 'A1', 'B1');
  performGridFill([from.cell('A1')], from.cell('A2'));
  expect(from.shown()[1]).toEqual(['Title', 'kept']);
  const into = openMerged(
    [
      ['1', '2'],
      ['', ''],
    ],
    'A2',
    'B2',
  );
  performGridFill([into.cell('A1'), into.cell('B1')], into.cell('A2'));
  expect(into.shown()[1]).toEqual(['1']);
});

// Positions count from zero, and the second one is where the row ends up. Carried from 0 to 4, "a"
// stands in A5 and the formula follows it; in the other case "a" stays in A1 and so does the
// reference.
test.each([
  ['a row that is carried below the data', 0, 4, ['b', 'a', '', '', 'a']],
  ['an empty row that is carried among the data', 4, 1, ['a', '', 'b', 'a', '']],
])('%s is saved where it was put', (_, from, to, words) => {
  const sheet = openSheet([['a'], ['b'], ['=A1']]);
  moveGridRow(sheet.table(), from, to);
  expect(column(sheet, 0)).toEqual(words);
  expect(sheet.table().querySelector('[data-lx-grid-formula]')!.getAttribute('data-lx-grid-formula')).toBe(
    from ? '=A1' : '=A5',
  );
});

test('beside a merged cell the chosen rows are deleted, and the first column is frozen', async () => {
  const sheet = openMerged(BESIDE, 'A2', 'A3');
  applyToolbarAction({ command: 'gridFreeze', value: '{"cols":1}' });
  const frozen = [...sheet.table().querySelectorAll('td[data-lxp-frozen]')].map((cell) => cell.textContent);
  // In row 3 the first cell of the markup is "b3", because A3 is covered by the merged cell. It
  // must not be taken for a cell of the first column and frozen.
  expect(frozen.filter(Boolean)).toEqual(['a1', 'a2', 'a4']);
  arriveAtGridCell(sheet.cell('B3'));
  // Only row 3 is chosen, though the merged cell beside it begins in row 2. Row 2 with "b2" has to
  // stay.
  setGridSelection(sheet.cell('B3'), sheet.cell('C3'));
  applyToolbarAction({ command: 'deleteRow' });
  expect(column(sheet, 1)).toEqual(['b1', 'b2', 'b4']);
});

// Here the colour makes the sheet grow: to hold C3 it becomes three rows by three columns, and
// exactly the four chosen cells are red.
test('empty cells below and beside the data keep the colour that they are given', () => {
  const sheet = openSheet([['a']]);
  arriveAtGridCell(sheet.cell('B2'));
  setGridSelection(sheet.cell('B2'), sheet.cell('C3'));
  applyToolbarAction({ command: 'cellFill', value: 'red' });
  expect(sheet.shown()).toEqual([
    ['a', '', ''],
    ['', '', ''],
    ['', '', ''],
  ]);
  expect(sheet.saved().match(/background-color: red/g)).toHaveLength(4);
  performUndo();
  expect(sheet.saved()).not.toContain('red');
});

// A selection that runs far past the data is taken for a whole row or column. Only the cells that
// hold data are coloured, two in the row and one in the column, instead of saving a long line of
// empty red ones.
test.each([
  ['row', 'Z1', 2],
  ['column', 'A100', 1],
])('a whole %s that is coloured makes the sheet no larger', (_, end, coloured) => {
  const sheet = openSheet([['a', 'b']]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell(end));
  applyToolbarAction({ command: 'cellFill', value: 'red' });
  expect(sheet.shown()).toEqual([['a', 'b']]);
  expect(sheet.saved().match(/background-color: red/g)).toHaveLength(coloured);
});

// Either sign, a merged title or two frozen rows, has to tell that the names of the columns are in
// row 2, so sorting begins with row 3.
test.each(['merged', 'frozen'])('below a title that is %s, the names of the columns are not sorted', (how) => {
  const rows = [
    ['Costs', ''],
    ['Item', 'Price'],
    ['Soup', '4'],
    ['Bread', '3'],
  ];
  const sheet =
    how === 'merged' ? openMerged(rows, 'A1', 'B1') : openSheet(rows, 'data-lx-grid-freeze="rows:2"');
  arriveAtGridCell(sheet.cell('A3'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(column(sheet, 0)).toEqual(['Costs', 'Item', 'Bread', 'Soup']);
});

test.each([
  ['a heading', [['Class 7b', '']]],
  [
    'a heading and an empty row',
    [
      ['Class 7b', ''],
      ['', ''],
    ],
  ],
  ['nothing', []],
])('below %s, names and marks are sorted; the names of the columns and the total stay', (_, above) => {
  // The row of the first name, counted from one: what stands above, then the names of the columns.
  // With a heading alone, that is row 3.
  const first = above.length + 2;
  const sheet = openSheet([
    ...above,
    ['Name', 'Mark'],
    ['Zoe', '2'],
    ['Ada', '3'],
    ['All', `=B${first}+B${first + 1}`],
  ]);
  arriveAtGridCell(sheet.cell(`A${first}`));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  // By the alphabet "All" would come between "Ada" and "Zoe". It stays last because it is the
  // total, and its sum is still 2 + 3.
  expect(sheet.shown().slice(above.length)).toEqual([
    ['Name', 'Mark'],
    ['Ada', '3'],
    ['Zoe', '2'],
    ['All', '5'],
  ]);
  applyToolbarAction({ command: 'gridFilter', value: 'Zoe' });
  const isHidden = (row: number) => sheet.cell(`A${row}`).parentElement!.hidden;
  // After sorting, "Ada" is in the first row of names and "Zoe" in the second. The filter hides
  // "Ada" alone; the head and the total are not subject to it.
  expect([first - 1, first, first + 1, first + 2].map(isHidden)).toEqual([false, true, false, false]);
});

test('two lists in one sheet are sorted each by itself, and the note below stays', () => {
  const sheet = openSheet([
    ...[
      ['Name', 'Mark'],
      ['Zoe', '2'],
      ['Ada', '3'],
      ['', ''],
    ],
    ...[
      ['Name', 'Mark'],
      ['Yara', '1'],
      ['Ben', '4'],
      ['', ''],
    ],
    ['Marks from 1 to 6', ''],
  ]);
  // A1 is the head of the first list and A6 a name in the second: sorting works from either, and
  // goes no further than the empty row.
  for (const at of ['A1', 'A6']) {
    arriveAtGridCell(sheet.cell(at));
    applyToolbarAction({ command: 'gridSort', value: 'asc' });
  }
  const names = ['Name', 'Ada', 'Zoe', '', 'Name', 'Ben', 'Yara', '', 'Marks from 1 to 6'];
  expect(column(sheet, 0)).toEqual(names);
});

// "=B2*2" moves with its row and gives the same result. $E$2 stays where it is while the list in E
// is sorted along: "Ada" brings her 2 up there, so Zoe's mark changes from 9 to 18.
test.each([
  ['of their own row', '=B2*2', '=B3*2', ''],
  ['of a list beside them, which is sorted along', '=B2*$E$2', '=B3*$E$2', 'other results'],
])('whoever sorts rows hears it when their formulas show something else: %s', (_, first, second, told) => {
  // A message left by an earlier test would otherwise be taken for the one expected here.
  document.querySelector('.lxk-toast')?.remove();
  const sheet = openSheet([
    ['Name', 'Points', 'Mark', '', 'Times'],
    ['Zoe', '9', first, '', '1'],
    ['Ada', '5', second, '', '2'],
  ]);
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(column(sheet, 0)).toEqual(['Name', 'Ada', 'Zoe']);
  const toast = document.querySelector('.lxk-toast')?.textContent ?? '';
  expect(toast.includes('other results')).toBe(told !== '');
});

test('what would cut a merged cell is refused; what lies beside it moves', async () => {
  const rows = [
    ['Head', ''],
    ['c', '1'],
    ['b', '2'],
    ['a', '3'],
    ['z', '4'],
    ['', '5'],
  ];
  const below = openMerged(rows, 'A5', 'A6');
  arriveAtGridCell(below.cell('B2'));
  applyToolbarAction({ command: 'gridSort', value: 'desc' });
  // The merged cell lies across rows 5 and 6, within what would be sorted, so nothing moves. Those
  // two rows are left out of the comparison, since row 6 has one cell fewer and its index 1 is not
  // column B.
  expect(column(below, 1).slice(0, 4)).toEqual(['', '1', '2', '3']);
  expect(document.querySelector('.lxk-toast')?.textContent).toMatch('merged cell');
  const above = openMerged(
    [
      ['Head', ''],
      ['a', '1'],
      ['', '2'],
      ['d', '4'],
      ['c', '3'],
    ],
    'A2',
    'A3',
  );
  arriveAtGridCell(above.cell('B4'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  // The merged cell is above the place where one stands, so rows 4 and 5 are sorted without it.
  // The last cell of each row is taken, because in row 3 the covered A3 is missing.
  expect(above.shown().map((row) => row.at(-1))).toEqual(['', '1', '2', '3', '4']);
});

test('a block with a merged cell is pasted column by column, from its first cell on', async () => {
  const sheet = openMerged(
    [
      ['ab', '', 'c'],
      ['d', 'e', 'f'],
    ],
    'A1',
    'B1',
  );
  // The merged "ab" is pasted as a text and an empty cell, which keeps "c" in the third column,
  // above "f".
  copyTo(sheet, 'A1', 'C2', 'A4');
  expect(sheet.shown().slice(3)).toEqual([
    ['ab', '', 'c'],
    ['d', 'e', 'f'],
  ]);
  const data = new DataTransfer();
  data.setData('text/plain', '1\t2\n3\t4');
  arriveAtGridCell(sheet.cell('B5'));
  // Selected backwards, from B5 up to A4. The paste has to begin at the upper left cell, A4, and
  // not at the one where the selection was started.
  setGridSelection(sheet.cell('B5'), sheet.cell('A4'));
  document.activeElement!.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }),
  );
  expect(sheet.shown().slice(3)).toEqual([
    ['1', '2', 'c'],
    ['3', '4', 'f'],
  ]);
});

// Writing in C and then in D uses up the spare column each time, and each time a new one must
// follow. The last letter is therefore E.
test('beside the data of a long sheet there is always a column to write in', async () => {
  const sheet = openSheet(Array.from({ length: 2100 }, (_, at) => [String(at), 'a']));
  arriveAtGridCell(sheet.cell('C2'));
  await userEvent.keyboard('5{Enter}');
  arriveAtGridCell(sheet.cell('D2'));
  await userEvent.keyboard('6{Enter}');
  expect(sheet.shown().slice(0, 2)).toEqual([
    ['0', 'a', '', ''],
    ['1', 'a', '5', '6'],
  ]);
  expect(headsOf(sheet.table()).letters.at(-1)!.textContent).toBe('E');
});

test.each(['gridCopy', 'gridCut'] as const)(
  'what "%s" takes in the menu is pasted there with its formulas',
  (command) => {
    const sheet = openSheet([
      ['1', '=A1*2', ''],
      ['', '', ''],
    ]);
    arriveAtGridCell(sheet.cell('A1'));
    setGridSelection(sheet.cell('A1'), sheet.cell('B1'));
    // The text is taken from the menu before the command runs, since cutting empties the cells
    // that it describes.
    const { gridText } = cellMenuFor(sheet.cell('A1'))!;
    applyToolbarAction({ command });
    arriveAtGridCell(sheet.cell('A2'));
    applyToolbarAction({ command: 'gridPasteText', value: gridText! });
    expect(sheet.shown()[0]!.slice(0, 2)).toEqual(command === 'gridCopy' ? ['1', '2'] : ['', '']);
    expect(sheet.shown()[1]!.slice(0, 2)).toEqual(['1', '2']);
    // The formula came as part of the text and was moved down by one row, in the same way after
    // cutting as after copying.
    expect(sheet.cell('B2').getAttribute('data-lx-grid-formula')).toBe('=A2*2');
  },
);

// The text was taken in row 3, and the new row pushes everything down before it is pasted into row
// 1. Its formula has to count from row 3, which gives "=A1*B1" and 5 * 6 = 30; the rows below
// still show 2 and 12.
test('a row that was cut keeps its own figures where a row was put in for it', () => {
  const sheet = openSheet([
    ['1', '2', '=A1*B1'],
    ['3', '4', '=A2*B2'],
    ['5', '6', '=A3*B3'],
  ]);
  arriveAtGridCell(sheet.cell('A3'));
  setGridSelection(sheet.cell('A3'), sheet.cell('C3'));
  const { gridText } = cellMenuFor(sheet.cell('A3'))!;
  applyToolbarAction({ command: 'gridCut' });
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'insertRowAbove' });
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'gridPasteText', value: gridText! });
  expect(sheet.cell('C1').getAttribute('data-lx-grid-formula')).toBe('=A1*B1');
  expect(column(sheet, 2).slice(0, 3)).toEqual(['30', '2', '12']);
});

// Without its rows the sheet is empty; without its column two rows remain that hold no cells. In
// both states A1 must still take an entry.
test.each([
  ['deleteRow', []],
  ['deleteColumn', [[], []]],
])('after %s for all that a sheet holds, one writes on in it, and takes that back', async (command, left) => {
  const sheet = openSheet([['a'], ['b']]);
  arriveAtGridCell(sheet.cell('A1'));
  setGridSelection(sheet.cell('A1'), sheet.cell('A2'));
  applyToolbarAction({ command: command as CommandName });
  expect(sheet.shown()).toEqual(left);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('x{Enter}');
  expect(sheet.shown()[0]).toEqual(['x']);
  // Two steps back: the first takes away the x, the second brings back what was deleted.
  performUndo();
  performUndo();
  expect(sheet.shown()).toEqual([['a'], ['b']]);
});

test('a spare column is deleted beside a list of one column, which stays', () => {
  const sheet = openSheet([['a'], ['b']]);
  arriveAtGridCell(sheet.cell('B1'));
  applyToolbarAction({ command: 'deleteColumn' });
  expect(sheet.shown()).toEqual([['a'], ['b']]);
});

test('what is typed in a cell whose width another program has written as "100%" can be taken back', async () => {
  const sheet = openSheet([['a', 'b']]);
  // The browser reads the leading digits of such a value, so the cell counts as 100 columns wide,
  // while the attribute itself is no plain number. The way back to the old text has to cope with
  // both.
  sheet.cell('B1').setAttribute('colspan', '100%');
  await userEvent.dblClick(sheet.cell('B1'));
  await userEvent.keyboard('x{Enter}');
  expect(sheet.cell('B1').textContent).toBe('bx');
  performUndo();
  expect(sheet.cell('B1').textContent).toBe('b');
});
