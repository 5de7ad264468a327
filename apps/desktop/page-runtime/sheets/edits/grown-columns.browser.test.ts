/*
 * Types a word in a spare column beside a sheet, then undoes and redoes it while colleagues' cells
 * or newer page versions arrive. Most tests open a long sheet, whose growth is told as a width and
 * not as rows; the others take an uneven table or one of two rows. What the page posts piles up in
 * one list that `told` empties, so each call answers for the steps since the last one.
 */
import { beforeAll, expect, test } from 'vitest';
import type { SheetCellsOp } from '#shared/page/edit-operation.ts';
import { installNewContent } from '../../core/collaboration/new-content.ts';
import { stampReport } from '../../core/collaboration/report-stamp.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { gridRows } from '../cells/table-views.ts';
import { commitSheetEntry, sheetEntry } from '../entry/sheet-entry.ts';
import { openSheet } from '../opened-sheet.ts';
import { nameNewCells } from '../view/new-row-ids.ts';
import { refreshRowWindows } from '../view/row-window.ts';

beforeAll(installNewContent);

/**
 * `growthByColumns` answers null unless `isBigSheetTable` accepts the table, so a width is told
 * only for a long one.
 */
const ROWS = 2001;

function openLongSheet(tableAttrs = '') {
  const sheet = openSheet(
    Array.from({ length: ROWS }, () => ['1', '2']),
    tableAttrs,
  );
  refreshRowWindows();
  const told = () => {
    const operations = sheet.posted.filter(({ channel }) => channel === 'operation');
    // Drops the messages of the other channels, too. The operations survive because `filter` has
    // made a list of its own.
    sheet.posted.length = 0;
    return operations.map(({ payload }) => payload as unknown as SheetCellsOp);
  };
  const write = (reference: string, text: string) => {
    sheetEntry.begin(sheet.cell(reference), text);
    sheetEntry.flush();
  };
  return { ...sheet, told, write };
}

test('a word beside a long sheet tells of a new column without its rows, and so do undo and redo', () => {
  const sheet = openLongSheet();
  const before = sheet.saved();
  sheet.write('C5', 'mine');
  const after = sheet.saved();
  expect(sheet.shown()[4]).toEqual(['1', '2', 'mine']);
  expect(sheet.shown()[ROWS - 1]).toEqual(['1', '2', '']);
  const [width, cells] = sheet.told();
  // `cells` counts the table before it grew: 3 × 2001 cells now, less the 2001 new ones, makes
  // 4002.
  expect(width!.width).toEqual({ come: 1, cells: ROWS * 2 });
  expect(cells!.cells).toMatchObject([{ r: 4, c: 2, html: '<td>mine</td>' }]);
  // The second round shows that a redo leaves a step that can be undone again.
  for (let times = 0; times < 2; times++) {
    performUndo();
    expect(sheet.saved()).toBe(before);
    // The word goes first, as `narrow` refuses while a leaving cell still holds something. A redo
    // goes the other way round: first the width, then the cell.
    const [emptied, narrower] = sheet.told();
    expect(emptied!.cells).toMatchObject([{ r: 4, c: 2, html: '<td></td>' }]);
    expect(narrower!.width).toEqual({ come: -1, cells: ROWS * 3 });
    performRedo();
    expect(sheet.saved()).toBe(after);
    expect(sheet.told().map(({ width, cells }) => [width?.come, cells.length])).toEqual([
      [1, 0],
      [undefined, 1],
    ]);
  }
});

test('a column in which others have written since stays when the word that began it is taken back', () => {
  const sheet = openLongSheet();
  sheet.write('C5', 'mine');
  const { rowId } = sheet.told()[1]!.cells[0]!;
  const theirs = { r: 6, c: 2, inRow: 3, html: '<td>theirs</td>' };
  sheet.hear('apply-remote-operation', { type: 'sheetCells', tableId: 'grid', cells: [theirs] });
  expect(rowId).toBeTruthy();
  // C7 holds a colleague's word, so the last column isn't bare: only C5 is emptied.
  performUndo();
  expect(sheet.shown().slice(4, 7)).toEqual([
    ['1', '2', ''],
    ['1', '2', ''],
    ['1', '2', 'theirs'],
  ]);
  performRedo();
  expect(sheet.shown()[4]).toEqual(['1', '2', 'mine']);
});

test('a column comes back with its word also after a newer version of the page', () => {
  const sheet = openLongSheet();
  // Taken before the word is written, so it has two columns. A plain string replaces the first
  // match only, which marks A1.
  const older = stripTransientEditorChrome(document.body.innerHTML).replace('>1<', '>one<');
  sheet.write('C5', 'mine');
  performUndo();
  sheet.hear('set-content', `<!doctype html><title>t</title><body>${older}</body>`, { seq: 1 });
  expect(sheet.shown()[0]).toEqual(['one', '2']);
  performRedo();
  expect(sheet.shown()[0]).toEqual(['one', '2', '']);
  expect(sheet.shown()[4]).toEqual(['1', '2', 'mine']);
});

// The sort moves the first row behind the 40th, so the word written in row 5 is then in row 4. In
// the other case the last column holds x, so the emptied column C has to stay.
test.each([
  ['sorted the rows', (rows: string[]) => [...rows.slice(1, 40), rows[0]!, ...rows.slice(40)], ['1', '2']],
  [
    'put a column behind it',
    (rows: string[]) => rows.map((row) => row.replace('</tr>', '<td>x</td></tr>')),
    ['1', '2', '', 'x'],
  ],
])('a word comes back in its own column, and with no other, when others have %s', (_what, change, undone) => {
  const sheet = openLongSheet();
  // The ids must be there before the markup is copied, so that a row can be recognised after it
  // has moved.
  for (const [cell] of gridRows(sheet.table())) getOrAssignElementId(cell!.parentElement!);
  sheet.write('C5', 'mine');
  const body = stripTransientEditorChrome(document.body.innerHTML);
  const rows = body.match(/<tr\b.*?<\/tr>/gs)!;
  // A function as the replacement keeps any `$` in the rows from being read as a pattern.
  const theirs = body.replace(/<tr\b.*<\/tr>/s, () => change(rows).join(''));
  // Asked for after the write, so the version below counts as one that knows of column C.
  const ack = stampReport(null).collab.reportId;
  sheet.hear('set-content', `<!doctype html><title>t</title><body>${theirs}</body>`, { seq: 2, ack });
  const heard = sheet.shown();
  expect(heard.flat()).toContain('mine');
  performUndo();
  expect(sheet.shown()).toEqual(heard.map(() => undone));
  performRedo();
  expect(sheet.shown()).toEqual(heard);
});

test('a column that a colleague’s formula names stays, too', () => {
  const sheet = openLongSheet();
  sheet.write('C5', '7');
  // The range begins in column 2, counted from 0. With a width of 3 and one column leaving,
  // `areNamed` finds 2 >= 3 - 1.
  const html = '<td data-lx-grid-formula="=SUM(C1:C9)+1">8</td>';
  sheet.hear('apply-remote-operation', {
    type: 'sheetCells',
    tableId: 'grid',
    cells: [{ r: 6, c: 0, html }],
  });
  performUndo();
  expect(sheet.shown()[6]).toEqual(['1', '2', '']);
});

test('where rows would grow by different numbers of cells, the whole table is told', () => {
  // Up to D5, row 5 would grow by two cells but the first row by only one, so `growthByColumns`
  // answers null.
  const sheet = openSheet([['1', '2', '3'], ...Array.from({ length: ROWS }, () => ['1', '2'])]);
  refreshRowWindows();
  sheetEntry.begin(sheet.cell('D5'), 'mine');
  sheet.posted.length = 0;
  sheetEntry.flush();
  const told = sheet.posted.find(({ channel }) => channel === 'operation')!;
  expect(told.payload.type).toBe('elementReplace');
});

test.each([
  ['a formula that names it', 'A2', ' data-lx-grid-formula="=SUM(C1:C2)+1">8', ['1', '4', '']],
  ['a word in it', 'C2', '>theirs', ['3', '4', 'theirs']],
])('a word that began a column is taken back, and the column stays for a colleague’s: %s', (...given) => {
  const [, where, theirs, row] = given;
  const sheet = openSheet([
    ['1', '2'],
    ['3', '4'],
  ]);
  nameNewCells(sheet.table());
  commitSheetEntry(sheet.cell('C1'), '7');
  // `theirs` ends the opening tag itself, so a case can add attributes as well as text.
  const html = `<td data-lumivex-ele-id="${getOrAssignElementId(sheet.cell(where))}"${theirs}</td>`;
  const cells = [{ r: 1, c: where === 'A2' ? 0 : 2, html }];
  sheet.hear('apply-remote-operation', { type: 'sheetCells', tableId: 'grid', cells }, { seq: 1 });
  // With C1 empty again the sum is 0, so A2 must show 1 and not the 8 that was told.
  performUndo();
  expect(sheet.shown()).toEqual([['1', '2', ''], row]);
  performRedo();
  expect(sheet.shown()[0]).toEqual(['1', '2', '7']);
});
