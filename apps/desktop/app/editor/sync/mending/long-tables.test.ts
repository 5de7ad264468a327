/*
 * Two people change a table that is already long, exchange what they did, and must end with one
 * page that holds the writing of both. Small helpers build the whole page from a few values, so
 * each write hands over full markup. The first test adds rows at the end, the second fills two
 * neighbouring cells of one row.
 */
import { expect, test } from 'vitest';
import { twoWriters } from '../test-two-writers.ts';

/** Rows are written as "a|b / c|": cells between lines, rows between strokes. */
const ROWS_BEFORE = '1|1 / '.repeat(40);
/**
 * Row ids count positions. The 40 rows in front take t-0 to t-39, so "0| / 1|" becomes t-40 and
 * t-41, and two people who each add a third row both call it t-42.
 */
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
  // With null the second person receives the new row first and then writes the finished table on
  // top of it.
  if (!other) exchange();
  people[1].updateContent(table(other ?? together));
  exchange();
  expect(shared()).toBe(table(together));
});

test.each([
  ['at the same time', false],
  ['with the other’s value before its text', true],
])('two people change a sheet that has grown too long for ids in its cells, %s', (_how, isAhead) => {
  const sheet = (one: string, other: string, hasIds = false) => {
    const cell = (id: string, words: string) =>
      `<td${hasIds ? ` data-lumivex-ele-id="${id}"` : ''} data-lx-grid-num="">${words}</td>`;
    const rows = Array.from({ length: 400 }, (_, r) => {
      const [a, b] = r === 3 ? [one, other] : ['1', '1'];
      return `<tr data-lumivex-ele-id="r${r}">${cell(`a${r}`, a)}${cell(`b${r}`, b)}${cell(`c${r}`, 'x')}</tr>`;
    });
    return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${rows.join('\n')}</tbody></table></section>`;
  };
  // Only this first page has ids in its cells. Everything written later has them on the table and
  // its rows alone.
  const { people, shared, exchange } = twoWriters(sheet('1', '1', true));
  people[0].updateContent(sheet('180', '1'));
  if (isAhead) people[1].updateContent(sheet('180', '67'), sheet('180', '1'));
  else people[1].updateContent(sheet('1', '67'));
  exchange();
  expect(shared()).toBe(sheet('180', '67'));
});
