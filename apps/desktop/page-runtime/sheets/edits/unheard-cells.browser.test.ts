/*
 * Checks that a word the person has just written outlives a version of the page sent without it.
 * Each test saves the page's markup, takes a report id, writes a cell, and then lets the saved
 * markup arrive as `set-content` with that id as `ack`. The word must stand in the table again,
 * and two of the tests also look for it in what is posted afterwards.
 */
import { beforeAll, expect, test } from 'vitest';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { installNewContent } from '../../core/collaboration/new-content.ts';
import { stampReport } from '../../core/collaboration/report-stamp.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { commitSheetEntry } from '../entry/sheet-entry.ts';
import { openSheet } from '../opened-sheet.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { nameNewCells } from '../view/new-row-ids.ts';
import { padTable } from '../view/pads.ts';
import { refreshRowWindows } from '../view/row-window.ts';

beforeAll(installNewContent);

const pageNow = () =>
  `<!doctype html><title>t</title><body>${stripTransientEditorChrome(document.body.innerHTML)}</body>`;

// The colleague's own word goes, as the version lacks it; in the second case their row stays,
// empty, to keep the person's in its place.
test.each([
  ['in a new row of a colleague’s', 'B2002', [['', 'mine']]],
  [
    'below a new row of a colleague’s',
    'B2003',
    [
      ['', ''],
      ['', 'mine'],
    ],
  ],
])('a word %s stays when a version comes that lacks that row', (_where, place, left) => {
  const sheet = openSheet([...Array(2001)].map(() => ['1', '1']));
  nameNewCells(sheet.table());
  padTable(sheet.table(), 2010);
  refreshRowWindows();
  const older = pageNow();
  // Taken before the word is written, so the telling of that word is later than what the version
  // answers.
  const ack = stampReport(null).collab.reportId;
  const html = '<tr data-lumivex-ele-id="grid-2001"><td>theirs</td><td></td></tr>';
  const told = { type: 'sheetCells', tableId: 'grid', cells: [], tail: { from: 2001, gone: 0, html } };
  sheet.hear('apply-remote-operation', told, { seq: 1, ack });
  // Turns the older version into the page with the colleague's row, still without the person's
  // word.
  const toBefore = computeMinimalEdit(older, pageNow());
  commitSheetEntry(sheet.cell(place), 'mine');
  // Drops what the entry itself posted, so that `find` below meets only what is told again.
  sheet.posted.length = 0;
  sheet.hear('set-content', older, { seq: 2, ack, toBefore });
  expect(sheet.shown().slice(2001)).toEqual(left);
  const again = sheet.posted.find(({ channel }) => channel === 'operation')?.payload.tail;
  expect(again).toMatchObject({ from: 2001, gone: 0 });
  // The tail starts at the first row that is lacking, even where the word is a row further down.
  expect((again as { html: string }).html).toMatch(/^<tr data-lumivex-ele-id="grid-2001">/);
});

test('so does a word below a few rows, where somebody has scrolled far down before', () => {
  const sheet = openSheet([['1']]);
  nameNewCells(sheet.table());
  padTable(sheet.table(), 2010);
  refreshRowWindows();
  const older = pageNow();
  const ack = stampReport(null).collab.reportId;
  commitSheetEntry(sheet.cell('A2'), 'mine');
  arriveAtGridCell(sheet.cell('A3'));
  sheet.hear('set-content', older, { seq: 1, ack, toBefore: { index: 0, deleteCount: 0, insert: '' } });
  expect(sheet.shown()).toEqual([['1'], ['mine']]);
});

test('a new row goes along with a column that somebody has put in before they could hear of it', () => {
  const sheet = openSheet([...Array(2001)].map((_, r) => [`a${r}`, `b${r}`]));
  nameNewCells(sheet.table());
  padTable(sheet.table(), 2010);
  refreshRowWindows();
  const before = pageNow();
  const ack = stampReport(null).collab.reportId;
  // Puts an empty cell before each one whose text starts with `a`, so the spare rows stay as they
  // are. Column B moves from index 1 to 2, and the word has to follow it.
  const wider = before.replace(/(<tr[^>]*>)(?=<td[^>]*>a)/g, '$1<td></td>');
  commitSheetEntry(sheet.cell('B2002'), 'mine');
  sheet.posted.length = 0;
  sheet.hear('set-content', wider, { seq: 1, ack, toBefore: computeMinimalEdit(wider, before) });
  expect(sheet.shown().slice(2000)).toEqual([
    ['', 'a2000', 'b2000'],
    ['', '', 'mine'],
  ]);
  const again = sheet.posted.find(({ channel }) => channel === 'operation')?.payload.tail;
  expect((again as { html: string }).html).toMatch(/^<tr[^>]*><td[^>]*><\/td><td[^>]*><\/td><td[^>]*>mine</);
});
