/*
 * Plays a person and a colleague on the same sheet and checks what undo and redo leave of both. A
 * test opens a sheet, edits it by keyboard, toolbar, fill or paste, and lets the colleague's
 * change in through `hear`: as single cells with `apply-remote-operation`, or as a whole page with
 * `set-content`. Where `ack` is given, it is a report id that says how much of the person's own
 * work the shell knew by then, so the moment at which it is read matters. The results are mostly
 * compared as the text that the cells show.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installNewContent } from '../../core/collaboration/new-content.ts';
import { stampReport } from '../../core/collaboration/report-stamp.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { pasteIntoGrid } from '../commands/paste.ts';
import { commitSheetEntry } from '../entry/sheet-entry.ts';
import { type OpenedSheet, openSheet } from '../opened-sheet.ts';
import { performGridFill } from '../pointer/fill.ts';
import { arriveAtGridCell } from '../selection/moves.ts';

beforeAll(installNewContent);

/** A colleague has written this into the first cell. */
const fromOther = (sheet: OpenedSheet, words: string) =>
  sheet.hear('apply-remote-operation', {
    type: 'sheetCells',
    tableId: 'grid',
    cells: [{ r: 0, c: 0, html: `<td>${words}</td>` }],
  });

test('whoever takes back what they typed finds what a colleague wrote there meanwhile, and never less', async () => {
  const sheet = openSheet([['old', '1']]);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.keyboard('mi');
  // This has to arrive between the two halves of the word, while the cell is still being typed in.
  // The typing wins on screen, but the undo step then starts from "theirs" and no longer from
  // "old".
  fromOther(sheet, 'theirs');
  await userEvent.keyboard('ne{Enter}');
  expect(sheet.shown()).toEqual([['mine', '1']]);
  performUndo();
  expect(sheet.shown()).toEqual([['theirs', '1']]);
  performRedo();
  expect(sheet.shown()).toEqual([['mine', '1']]);

  // The step expects to find "mine" in the cell. It finds "newer", so the undo refuses and changes
  // nothing.
  fromOther(sheet, 'newer');
  performUndo();
  expect(sheet.shown()).toEqual([['newer', '1']]);
});

test('a number that is shown in another way since, and a formula with another result, can be taken back', () => {
  const sheet = openSheet([['1', '2']]);
  commitSheetEntry(sheet.cell('A1'), '5');
  commitSheetEntry(sheet.cell('B1'), '=A1*2');
  // Neither cell shows what the person left there, yet both count as untouched. A1 is compared by
  // its stored value, 5, and not by "€5.00"; B1 by its formula, and not by "10.0" against 10.
  sheet.hear('apply-remote-operation', {
    type: 'sheetCells',
    tableId: 'grid',
    cells: [
      { r: 0, c: 0, html: '<td data-lx-grid-format="currency" data-lx-grid-value="5">€5.00</td>' },
      { r: 0, c: 1, html: '<td data-lx-grid-formula="=A1*2">10.0</td>' },
    ],
  });
  // One undo for each entry, the last one first: B1 goes from the formula back to 2, then A1 from
  // 5 back to 1.
  performUndo();
  performUndo();
  expect(sheet.shown()).toEqual([['1', '2']]);
});

test('a format is taken back, and made again, also where a colleague has typed another number since', () => {
  const sheet = openSheet([['1200', '2']]);
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'gridNumberFormat', value: '{"kind":"decimal","decimals":2}' } as never);
  expect(sheet.shown()).toEqual([['1200.00', '2']]);
  // The number differs from the 1200 that the step knows, but the step itself changed only the
  // look, as 1200 stands on both of its sides. So undo and redo move just the format, and the
  // colleague's 15 stays: 15, then 15.00.
  const html = '<td data-lx-grid-format="decimal" data-lx-grid-decimals="2" data-lx-grid-value="15">15.00</td>';
  const cells = [{ r: 0, c: 0, html }];
  sheet.hear('apply-remote-operation', { type: 'sheetCells', tableId: 'grid', cells });
  performUndo();
  expect(sheet.shown()).toEqual([['15', '2']]);
  performRedo();
  expect(sheet.shown()).toEqual([['15.00', '2']]);
});

test('a colleague’s number goes into its own column when the person has just put one in before it', () => {
  const sheet = openSheet([['Bread', '3']]);
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'insertColumnLeft' } as never);
  const cells = [{ r: 0, c: 1, html: '<td>4</td>' }];
  const told = { type: 'sheetCells', tableId: 'grid', cells };
  // With `ack` null the shell has not heard of the new column, so its column 1 is the one that
  // held 3, which is column 2 here by now. Once the column is acknowledged, the very same message
  // means column 1 as it stands, and overwrites "Bread".
  sheet.hear('apply-remote-operation', told, { seq: 1, ack: null });
  expect(sheet.shown()).toEqual([['', 'Bread', '4']]);
  // By now, the shell knows of the column.
  sheet.hear('apply-remote-operation', told, { seq: 2, ack: stampReport(null).collab.reportId });
  expect(sheet.shown()).toEqual([['', '4', '4']]);
});

/** The shell knows of the first steps only. */
test.each([
  ['taken that back', [performUndo], 0, 1, ['Bread', '4']],
  ['taken that back, too', [performUndo], 1, 2, ['Bread', '4']],
  ['put it in again', [performUndo, performRedo], 1, 2, ['', 'Bread', '4']],
  ['put it in again, too', [performUndo, performRedo], 2, 1, ['', 'Bread', '4']],
])('so it does when the person has %s', (_what, steps, known, c, shown) => {
  const sheet = openSheet([['Bread', '3']]);
  arriveAtGridCell(sheet.cell('A1'));
  // The id is read before the step runs, so `reports[known]` stands for a shell that knows exactly
  // the first `known` steps. With insert and undo done and `known` at 1, the shell still counts
  // the inserted column: its column 2 is column 1 here.
  const reports = [() => applyToolbarAction({ command: 'insertColumnLeft' } as never), ...steps].map((step) => {
    const before = stampReport(null).collab.reportId;
    step();
    return before;
  });
  const told = { type: 'sheetCells', tableId: 'grid', cells: [{ r: 0, c, html: '<td>4</td>' }] };
  sheet.hear('apply-remote-operation', told, { seq: 1, ack: reports[known] });
  expect(sheet.shown()).toEqual([shown]);
});

test('a number stays that a colleague writes beside a column which the person puts in and takes back meanwhile', () => {
  const sheet = openSheet([['Bread', '3']]);
  // The ids are what the colleague's cell is found by at the end. Counted by columns alone, column
  // 1 would be the inserted one for a shell that knows of it, and that one is gone again.
  sheet.cell('A1').setAttribute('data-lumivex-ele-id', 'bread');
  sheet.cell('B1').setAttribute('data-lumivex-ele-id', 'price');
  arriveAtGridCell(sheet.cell('A1'));
  applyToolbarAction({ command: 'insertColumnRight' } as never);
  // Read after the insertion and before the undo, so that the shell knows of the first and not of
  // the second.
  const ack = stampReport(null).collab.reportId;
  performUndo();
  // The shell knows of the column, and the colleague has never heard of it.
  const cells = [{ r: 0, c: 1, html: '<td data-lumivex-ele-id="price">4</td>' }];
  sheet.hear('apply-remote-operation', { type: 'sheetCells', tableId: 'grid', cells }, { seq: 1, ack });
  expect(sheet.shown()).toEqual([['Bread', '4']]);
});

test.each<[how: string, change: (sheet: OpenedSheet) => void]>([
  ['filled', (sheet) => performGridFill([sheet.cell('A1'), sheet.cell('B1')], sheet.cell('A3'))],
  ['pasted', (sheet) => void pasteIntoGrid('a\tb\na\tb\na\tb', sheet.cell('A1'))],
])(
  'what somebody has %s is taken back cell by cell: what a colleague has written there since stays',
  (_how, change) => {
    const sheet = openSheet([
      ['a', 'b', ''],
      ['1', '2', ''],
      ['3', '4', ''],
    ]);
    change(sheet);
    expect(sheet.shown().map(([one, other]) => `${one}${other}`)).toEqual(['ab', 'ab', 'ab']);
    // This is B3, one of the cells just changed. It no longer holds "b", so the undo leaves it
    // out, while A3 beside it goes back to 3.
    const theirs = { r: 2, c: 1, html: '<td>theirs</td>' };
    sheet.hear('apply-remote-operation', { type: 'sheetCells', tableId: 'grid', cells: [theirs] });
    performUndo();
    expect(sheet.shown()).toEqual([
      ['a', 'b', ''],
      ['1', '2', ''],
      ['3', 'theirs', ''],
    ]);
  },
);

test('rows that a colleague has frozen since stay frozen when the person takes their own choice back', () => {
  const sheet = openSheet([['a'], ['b'], ['c']]);
  const frozen = () => sheet.table().getAttribute('data-lx-grid-freeze');
  arriveAtGridCell(sheet.cell('A1'));
  const freeze = () => applyToolbarAction({ command: 'gridFreeze', value: '{"rows":1}' } as never);
  freeze();
  // The first round shows that an undo does remove the freeze when nobody else has touched it.
  // Without it, the last check would also pass if undo did nothing at all.
  performUndo();
  expect(frozen()).toBeNull();
  freeze();
  const tableAttrs = [{ name: 'data-lx-grid-freeze', value: 'rows:2' }];
  sheet.hear(
    'apply-remote-operation',
    { type: 'sheetCells', tableId: 'grid', cells: [], tableAttrs },
    { seq: 1, ack: stampReport(null).collab.reportId },
  );
  performUndo();
  expect(frozen()).toBe('rows:2');
});

test('a filter that a colleague has chosen since stays when the person takes their own back', () => {
  const regions = ['North', 'South', 'East'];
  const sheet = openSheet([['Region'], ...regions.map((region) => [region])]);
  const seen = () => {
    const rows = [...sheet.table().querySelectorAll<HTMLTableRowElement>('tr:not([hidden])')];
    return regions.filter((region) => rows.some((row) => row.textContent.includes(region)));
  };
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridFilter', value: 'North' });
  expect(seen()).toEqual(['North']);
  const own = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  // The lookahead only accepts a "North" inside a tag, so the chosen filter changes and the cell's
  // text does not. Then the rows have to match by hand: South loses `hidden`, North gets it, and
  // East stays hidden as it was.
  const theirs = own
    .replace(/North(?=[^<>]*">)/, 'South')
    .replace(/<tr\b[^>]*>(?=<td[^>]*>(North|South))/g, (tag, region) =>
      region === 'South' ? tag.replace(' hidden=""', '') : tag.replace('>', ' hidden="">'),
    );
  sheet.hear('set-content', `<!doctype html><title>t</title><body>${theirs}</body>`, {
    seq: 1,
    ack: stampReport(null).collab.reportId,
  });
  expect(seen()).toEqual(['South']);
  performUndo();
  expect(seen()).toEqual(['South']);
});

test('rows that a colleague has sorted since stay so when the person takes their own sorting back', () => {
  const sheet = openSheet([
    ['Name', 'Number'],
    ['b', '1'],
    ['c', '3'],
    ['a', '2'],
  ]);
  const rows = () =>
    sheet
      .shown()
      .slice(1)
      .map((row) => row.join(''));
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'gridSort', value: 'asc' });
  expect(rows()).toEqual(['a2', 'b1', 'c3']);
  const own = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  // The rows stand sorted by name here, so after the heading come a2, b1 and c3; the variables are
  // called after the numbers. The `s` flag lets a row run over line breaks.
  const [, two, one, three] = own.match(/<tr\b.*?<\/tr>/gs)!;
  // The order is turned into 3, 2, 1 to go with the new sort mark. The rows must follow each other
  // directly in the markup, or nothing is replaced. The function keeps a `$` in the markup from
  // being read as a pattern.
  const theirs = own
    .replace(/ data-lx-grid-sort="[^"]*"/, ' data-lx-grid-sort="1:desc"')
    .replace(`${two}${one}${three}`, () => `${three}${two}${one}`);
  sheet.hear('set-content', `<!doctype html><title>t</title><body>${theirs}</body>`, {
    seq: 1,
    ack: stampReport(null).collab.reportId,
  });
  expect(rows()).toEqual(['c3', 'a2', 'b1']);
  performUndo();
  expect(rows()).toEqual(['c3', 'a2', 'b1']);
});

/** The page as the person sees it, with something that a colleague has written. */
const hearPage = (sheet: OpenedSheet, change: (article: string) => string) => {
  // Page and `ack` are both taken at the moment of the call, so the message counts as written by
  // somebody who knew of the person's edits up to then.
  const own = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  sheet.hear('set-content', `<!doctype html><title>t</title><body>${change(own)}</body>`, {
    seq: ++seq,
    ack: stampReport(null).collab.reportId,
  });
};
/**
 * Shared by the tests that use `hearPage`, so its numbers go on rising from one call to the next.
 */
let seq = 0;

test.each([
  ['a row', 'deleteRow', 'A2'],
  ['a column', 'deleteColumn', 'C1'],
])(
  '%s that a colleague’s words have brought back goes as a whole when it is deleted again, or not at all',
  (_what, command, at) => {
    // With no words the page comes back unchanged, and redo deletes again. With "u2" in C2, redo
    // must leave the whole row or column alone, not just that cell.
    for (const words of ['', 'u2']) {
      const sheet = openSheet([
        ['one', '1', '', '=B1*2'],
        ['two', '2', '', '=B2*2'],
        ['three', '3', '', '=B3*2'],
        ['', '=SUM(B1:B3)', '', ''],
      ]);
      for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])'))
        getOrAssignElementId(el);
      const before = sheet.shown();
      // Read before the deletion, as another cell may be C2 afterwards. C2 lies both in row 2 and
      // in column C, so it serves both cases.
      const id = sheet.cell('C2').getAttribute('data-lumivex-ele-id')!;
      arriveAtGridCell(sheet.cell(at));
      applyToolbarAction({ command } as never);
      const deleted = sheet.shown();
      performUndo();
      expect(sheet.shown()).toEqual(before);
      hearPage(sheet, (page) => page.replace(new RegExp(`(<td[^>]*"${id}"[^>]*>)`), `$1${words}`));
      const there = sheet.shown();
      performRedo();
      expect(sheet.shown()).toEqual(words ? there : deleted);
      performUndo();
      expect(sheet.shown()).toEqual(there);
    }
  },
);

test('a deleted row that came back for a colleague’s words is whole after undo, redo and undo', async () => {
  const sheet = openSheet([
    ['one', '1', '', '=B1*2'],
    ['two', '2', '', '=B2*2'],
    ['three', '3', '', '=B3*2'],
    ['', '=SUM(B1:B3)'],
  ]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const cell = sheet.cell('C2').dataset.lumivexEleId!;
  const first = sheet.cell('A1').closest('tr')!.dataset.lumivexEleId!;
  // The row as it comes back: its texts are emptied and only "u2" is put into C2. This relies on
  // the id being the last attribute of that cell's tag.
  const back = stripTransientEditorChrome(sheet.cell('A2').closest('tr')!.outerHTML)
    .replace(/(?<=>)[^<>]+(?=<)/g, '')
    .replace(`"${cell}">`, '$&u2');
  arriveAtGridCell(sheet.cell('A2'));
  applyToolbarAction({ command: 'deleteRow' });
  hearPage(sheet, (page) => page.replace(new RegExp(`<tr[^>]*"${first}".*?</tr>`, 's'), (tr) => tr + back));
  const isWhole = () =>
    expect(sheet.shown()).toEqual([
      ['one', '1', '', '2'],
      ['two', '2', 'u2', '4'],
      ['three', '3', '', '6'],
      ['', '6'],
    ]);
  // The rest of the row is filled in by a timer, 300 ms later at the earliest, so the test has to
  // wait for it. By then the sum covers three rows again: 1 + 2 + 3 = 6.
  await expect.poll(() => sheet.cell('A2').textContent).toBe('two');
  isWhole();
  for (const step of [performUndo, performRedo, performUndo]) {
    step();
    isWhole();
  }
});

test('a long column that is filled to its end brings the spare row that its last formula names', () => {
  // One row more than the 2000 up to which a copy of the table is kept for an edit, so the fill
  // takes the path for long tables.
  const sheet = openSheet(Array.from({ length: 2001 }, () => ['1', '']));
  const fill = (formula: string) => {
    commitSheetEntry(sheet.cell('B1'), formula);
    // The entry in B1 has posted its own message, which must not be counted with those of the
    // fill.
    sheet.posted.length = 0;
    performGridFill([sheet.cell('B1')], sheet.cell('B2001'));
    const kinds = sheet.posted.flatMap(({ channel, payload }) => (channel === 'operation' ? payload.type : []));
    return [kinds.join(), sheet.shown().length];
  };
  expect(fill('=A1*2')).toEqual(['sheetCells', 2001]);
  // Filled down to B2001, this formula names A2002, one row past the end. That row has to become a
  // real one, so the whole table is sent; `=A1*2` ends at A2001, and cells are enough.
  expect(fill('=A2*2')).toEqual(['elementReplace', 2002]);
});
