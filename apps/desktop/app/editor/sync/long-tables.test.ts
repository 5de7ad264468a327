import { expect, test } from 'vitest';
import { twoWriters } from './test-two-writers.ts';

/** Rows are written as "a|b / c|": cells between lines, rows between strokes. */
const ROWS_BEFORE = '1|1 / '.repeat(40);
const table = (rows: string) => {
  const cells = (row: string) => row.split('|').map((cell) => `<td>${cell.trim()}</td>`);
  return `<table data-lumivex-ele-id="t"><tbody>\n${(ROWS_BEFORE + rows)
    .split('/')
    .map((row, at) => `<tr data-lumivex-ele-id="t-${at}">${cells(row).join('')}</tr>`)
    .join('')}\n</tbody></table>`;
};

test.each([
  ['in different cells of one row', '0| / 1|', '0| / 1| / 2|', '0| / 1| / |3', '0| / 1| / 2|3'],
  ['further down than the other', '0| / 1|1', '0| / 1|1 / 2|', '0| / 1|1 / | / |3', '0| / 1|1 / 2| / |3'],
  ['one after the other', '0| / 1|1', '0| / 1|1 / 2|', null, '0| / 1|1 / 2| / |3'],
])('two people who write below a long table, %s', (_how, before, one, other, together) => {
  const { people, shared, exchange } = twoWriters(table('0|'));
  // Whoever goes on below their own rows writes in one go, for the shared text.
  people[0].updateContent(table(before));
  exchange();
  people[0].updateContent(table(one));
  if (!other) exchange();
  people[1].updateContent(table(other ?? together));
  exchange();
  expect(shared()).toBe(table(together));
});
