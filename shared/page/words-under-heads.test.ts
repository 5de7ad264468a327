/*
 * Checks which rows of inserted markup count as new, and that words written in a new row stand
 * once under their heading. For the latter, the words are recorded from one table and the splices
 * are worked out against a later one.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { newRowsIn, underHeads, wordsOfRows } from './words-under-heads.ts';

const id = (name: string) => ` ${ELEMENT_ID_ATTR}="${name}"`;

test('new rows are known by their ids', () => {
  const rows = ['a', 'b'].map((name) => `<tr class="x"${id(name)}><td class="y"${id(`${name}1`)}>x</td></tr>`);
  expect(newRowsIn(rows[0]!, rows.join(''))).toEqual([id('b')]);
  expect(newRowsIn('', `<tr${id('c')}><td>x</td></tr>${rows[0]}`)).toEqual([id('c'), id('a')]);
});

test('a new row is known beside many that have changed, but a whole list is none of somebody who writes', () => {
  const rows = (count: number, first = 0) =>
    Array.from({ length: count }, (_, at) => `<tr${id(`r${first + at}`)}><td>1</td></tr>`).join('');
  const marked = rows(80).replaceAll('<td>', '<td data-lx-grid-num="">');
  // All 81 rows are inserted again, but 80 ids are known, which leaves one; below, 80 unknown ids
  // exceed the limit of 50.
  expect(newRowsIn(rows(80), marked + rows(1, 80))).toEqual([id('r80')]);
  expect(newRowsIn(rows(80), rows(80, 80))).toEqual([]);
});

test.each([
  ['rows that never end', `<tr${id('a')}>`.repeat(50_000), []],
  ['ids in one tag', `<tr${id('a').repeat(50_000)}>`, [id('a')]],
])('thousands of %s are soon read', (_, markup, marks) => {
  expect(newRowsIn('', markup)).toEqual(marks);
});

test.each([
  ['', true, ['|7|']],
  [', and the same number of a colleague’s stays', false, ['|7|7']],
])('a number that its writer and a colleague have both brought back stands there once%s', (_, isBack, left) => {
  const table = (...rows: string[]) =>
    `<table>${rows.map((row, r) => `<tr${id(`r${r}`)}><td>${row.split('|').join('</td><td>')}</td></tr>`).join('')}</table>`;
  const rows = new Set([id('r2')]);
  // Row r2 is also among the latest, so the headings come from r0 and r1 alone.
  const written = wordsOfRows(table('x|ben|name', '1|2|3', '|7|'), rows, rows);
  // The first 7 is taken for the recorded one in column 1, which makes the second its twin.
  const now = table('x|ben|name', '1|2|3', '|7|7');
  const mended = withSplices(
    now,
    underHeads(now, written, rows, () => isBack),
  );
  expect(mended).toBe(table('x|ben|name', '1|2|3', ...left));
});
