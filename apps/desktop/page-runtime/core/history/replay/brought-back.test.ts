/*
 * Hands withoutBroughtBack three pages as strings and compares the pair it returns, the page to
 * reach and the page to start from. A row or cell counts as brought back when its id is missing
 * from written but stands in both wanted and now.
 */
import { expect, test } from 'vitest';
import { withoutBroughtBack } from './brought-back.ts';

const row = (id: string, ...cells: string[]) =>
  `<tr data-lumivex-ele-id="${id}">${cells.map((text, at) => `<td data-lumivex-ele-id="${id}c${at}">${text}</td>`).join('')}</tr>`;

test.each([[['rows-7', 'rows-8', 'rows-9']], [['x', 'k', 'm']]])(
  'undo puts no empty row beside a deleted one that somebody’s words have brought back: %j',
  (ids) => {
    const [one, two, three] = ids as [string, string, string];
    const written = row(one, 'one', '') + row(three, 'three', '');
    // With rows-8 and rows-9 the edit from written begins inside an id, behind the letters both
    // share.
    const wanted = row(one, 'one', '') + row(two, 'two', '') + row(three, 'three', '');
    const now = row(one, 'one', 'a') + row(two, 'two', 'b') + row(three, 'three', 'c');
    expect(withoutBroughtBack(wanted, written, now)).toEqual([written, now]);
  },
);

test.each([true, false])(
  'redo of a deleted row leaves the rows of a table that has got its ids since; those of its rows: %s',
  (hasRowIds) => {
    const table = (id: string, ...rows: string[]) => `<table><tbody${id}>${rows.join('')}</tbody></table>`;
    const rows = [row('a', 'one', '1'), row('b', 'two', ''), row('c', 'three', '3')] as const;
    const written = table('', ...rows);
    const wanted = table(' data-lumivex-ele-id="t"', rows[0], rows[2]);
    const now = table(' data-lumivex-ele-id="t"', rows[0], row('b', 'two', 'u2'), rows[2]);
    // With row ids, the tbody is passed over because it holds ids that written knows; with none at
    // all, both pages come back untouched.
    const before = hasRowIds ? written : written.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
    expect(withoutBroughtBack(wanted, before, now)).toEqual([wanted, now]);
  },
);

test('a deleted row that has come back with somebody’s new words gets its others again, and stands there once', () => {
  const written = row('a', 'one', '1');
  const wanted = written + row('b', 'two', '2');
  // The second cell is empty, so it takes the old 2 by its position; new stays.
  expect(withoutBroughtBack(wanted, written, written + row('b', 'new', ''))).toEqual([
    written,
    written + row('b', 'new', '2'),
  ]);
});

test('words whose column was deleted while they were written go back to it from behind their row', () => {
  const written = row('a', 'one', '1').replace(/<td[^>]*>one<\/td>/, '');
  // The cell ac0 stands last here, and its markup replaces the old one in wanted.
  const behind = written.replace('</tr>', '<td data-lumivex-ele-id="ac0">new</td></tr>');
  expect(withoutBroughtBack(row('a', 'one', '1'), written, behind)).toEqual([row('a', 'new', '1'), written]);
});
