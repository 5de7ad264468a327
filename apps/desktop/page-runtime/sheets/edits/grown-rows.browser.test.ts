/*
 * Lets a colleague's rows or a newer page version arrive while a person is typing below the data,
 * then checks where the text lands and what an undo leaves. `tail` builds the message for rows at
 * the end of the table. The entry stays open across the interruption, so the order of typing,
 * message and further typing is what is being tested.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installNewContent } from '../../core/collaboration/new-content.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { type OpenedSheet, openSheet } from '../opened-sheet.ts';
import { padTable } from '../view/pads.ts';
import { refreshRowWindows } from '../view/row-window.ts';
import { putTail } from './grown-rows.ts';

beforeAll(installNewContent);

/** A colleague's rows below the data, as the message tells of them. */
const tail = (from: number, gone: number, ...words: string[]) => {
  // The ids count on from `from`, so two tails that begin at the same row name the same rows, and
  // `putTail` can match them.
  const row = (word: string, at: number) =>
    `<tr data-lumivex-ele-id="grid-${from + at}"><td>${word}</td><td></td></tr>`;
  return {
    type: 'sheetCells',
    tableId: 'grid',
    cells: [],
    tail: { from, gone, html: words.map(row).join('') },
  };
};

test('whoever types in a row below the data writes there, also when the colleague who had begun it takes it back', async () => {
  const sheet = openSheet([['Bread', '3']]);
  sheet.hear('apply-remote-operation', tail(1, 0, 'Soup', 'Tea'));
  expect(sheet.shown()).toHaveLength(3);
  await userEvent.click(sheet.cell('B3'));
  await userEvent.keyboard('4');
  // One row stays and two go: 1 + 2 equals the three rows present, so `putTail` accepts it as the
  // end of the table.
  sheet.hear('apply-remote-operation', tail(1, 2));
  expect(sheet.shown()).toEqual([['Bread', '3']]);
  // The entry has outlived its row: the 2 joins the 4 typed before, and an empty row 2 fills the
  // gap above.
  await userEvent.keyboard('2{Enter}');
  expect(sheet.shown()).toEqual([
    ['Bread', '3'],
    ['', ''],
    ['', '42'],
  ]);
});

test('a row that a newer version lacks is put back where it was, and not above the one in which the person types', async () => {
  const sheet = openSheet([['Bread', '3']]);
  const older = stripTransientEditorChrome(document.body.innerHTML);
  const soup = tail(1, 0, 'Soup');
  sheet.hear('apply-remote-operation', tail(1, 0, 'Soup', 'Tea'));
  expect(sheet.shown()).toHaveLength(3);
  await userEvent.click(sheet.cell('B3'));
  await userEvent.keyboard('4');
  sheet.hear('set-content', `<!doctype html><title>t</title><body>${older}</body>`, { seq: 1 });
  expect(sheet.shown()).toEqual([['Bread', '3']]);
  // Without `areOthers`, a spare row is filled only where `wasRow` accepts it. A row inserted
  // instead would push the one being typed in down to row 4.
  putTail(sheet.table(), soup.tail);
  await userEvent.keyboard('2{Enter}');
  expect(sheet.shown()).toEqual([
    ['Bread', '3'],
    ['Soup', ''],
    ['', '42'],
  ]);
});

test('below a long sheet, one tells of one’s own words only, also where a colleague has begun the same rows', () => {
  const sheet = openSheet([...Array(2001)].map(() => ['1', '1']));
  padTable(sheet.table(), 2010);
  refreshRowWindows();
  const cell = sheet.cell('B2003');
  sheetEntry.begin(cell, 'mine');
  // These become rows 2002 to 2004, so the open entry in B2003 is in the second of them.
  sheet.hear('apply-remote-operation', tail(2001, 0, 'theirs', 'theirs', 'theirs'));
  sheet.posted.length = 0;
  sheetEntry.flush();
  expect(sheet.shown().slice(2001)).toEqual([
    ['theirs', ''],
    ['theirs', 'mine'],
    ['theirs', ''],
  ]);
  const told = sheet.posted.find(({ channel }) => channel === 'operation')!.payload.tail as { html: string };
  // With the tags taken out, any word of the colleague's in the message would show here.
  expect(told.html.replace(/<[^>]*>/g, '')).toBe('mine');
  performUndo();
  expect(sheet.shown().slice(2001)).toEqual([
    ['theirs', ''],
    ['theirs', ''],
    ['theirs', ''],
  ]);
});

test.each<[string, (sheet: OpenedSheet) => void, string]>([
  [
    'a number',
    (sheet) =>
      sheet.hear(
        'apply-remote-operation',
        { type: 'sheetCells', tableId: 'grid', cells: [{ r: 0, c: 1, html: '<td>70</td>' }] },
        { seq: 1 },
      ),
    'Bread 70',
  ],
  [
    'a new column',
    (sheet) => {
      const page = document.createElement('body');
      page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
      // The empty cell goes between the two that each row has, so the number moves from column B
      // to C.
      for (const row of page.querySelectorAll('tr')) row.cells[1]!.before(document.createElement('td'));
      sheet.hear('set-content', page.outerHTML, { seq: 1 });
    },
    'Bread  3',
  ],
])(
  'whoever takes back what they wrote below the data leaves %s that came meanwhile',
  async (_, change, left) => {
    const sheet = openSheet([['Bread', '3']]);
    await userEvent.click(sheet.cell('A2'));
    await userEvent.keyboard('So');
    // Comes in the middle of the word, between "So" and "up".
    change(sheet);
    await userEvent.keyboard('up{Enter}');
    const written = sheet.saved();
    performUndo();
    // A single row is left, so the written one is gone again. The two spaces in "Bread  3" stand
    // around the new empty cell.
    expect(sheet.shown().map((row) => row.join(' '))).toEqual([left]);
    performRedo();
    expect(sheet.saved()).toBe(written);
  },
);
