/*
 * Builds rows as markup and checks how the doubled rows and cells of two people become one.
 * Splices that tell of such a join are applied to the text and compared with rows built the same
 * way, so ids, attributes and line breaks count as well as words. The later tests give a base and
 * two versions of it, and ask whether an edit may bring a new row.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { joinTwinRows, mayHoldNewRows, withRowsOfBoth } from './twin-rows.ts';

/**
 * Only filled cells get the number attribute, so a joined row matches only if the attribute has
 * moved along with the words.
 */
const row = (id: string, ...cells: string[]) =>
  `<tr data-lumivex-ele-id="${id}">${cells.map((cell, at) => `<td data-lumivex-ele-id="${id}-${at}"${cell && ' data-lx-grid-num=""'}>${cell}</td>`).join('')}</tr>`;

test.each([
  [
    'rows that two people have filled side by side',
    [
      ['a', '1', ''],
      ['b', '', '2'],
      ['a', '', '3'],
      ['b', '4', ''],
    ],
    [
      ['a', '1', '3'],
      ['b', '4', '2'],
    ],
  ],
  [
    'a cell that both have filled',
    [
      ['a', '1'],
      ['a', '2'],
    ],
    [['a', '1']],
  ],
  [
    'a longer row',
    [
      ['a', '1'],
      ['a', '', '2', '3'],
    ],
    [['a', '1', '2', '3']],
  ],
  [
    'rows in order',
    [
      ['a', '1'],
      ['b', ''],
    ],
    [
      ['a', '1'],
      ['b', ''],
    ],
  ],
] as [string, [string, ...string[]][], [string, ...string[]][]][])('%s', (_what, twins, joined) => {
  const text = twins.map((cells) => row(...cells)).join('\n');
  // The splices run from the end of the text to its start, so each index still holds after those
  // before it are applied.
  const result = joinTwinRows(text, () => true).reduce(
    (now, { index, deleteCount, insert }) => now.slice(0, index) + insert + now.slice(index + deleteCount),
    text,
  );
  expect(result).toBe(joined.map((cells) => row(...cells)).join('\n'));
});

test('cells that two people have put into one row become one, in their order', () => {
  const cells = (...all: [column: number, words: string][]) =>
    `<tr data-lumivex-ele-id="a">${all.map(([column, words]) => `<td data-lumivex-ele-id="a-${column}">${words}</td>`).join('')}</tr>`;
  // The last two cells repeat ids of the first three: both go, and "theirs" lands in the empty
  // 4000002.
  const both = cells([4000001, ''], [4000002, ''], [4000003, 'mine'], [4000001, ''], [4000002, 'theirs']);
  const joined = withSplices(
    both,
    joinTwinRows(both, () => true),
  );
  expect(joined).toBe(cells([4000001, ''], [4000002, 'theirs'], [4000003, 'mine']));
});

test('rows that either has made stand in all three texts, with the words of both', () => {
  const [first, mine, theirs] = [row('a', '1', '1'), row('b', '2', ''), row('b', '', '3')];
  const more = row('c', '', '4');
  const both = row('b', '2', '3');
  const all = first + both + more;
  expect(withRowsOfBoth(first, first + mine, first + theirs + more)).toEqual([all, all, all]);
  // Here the base knows row b already, so nothing is new and the differing words are left alone.
  expect(withRowsOfBoth(first + mine, first + mine, first + theirs)).toEqual([
    first + mine,
    first + mine,
    first + theirs,
  ]);
});

test('a cell that both have put into a row begins empty, so nobody takes the other’s words out of it', () => {
  const [base, mine, theirs] = [row('a', '1'), row('a', '1', '', '2'), row('a', '1', '3', '')];
  expect(withRowsOfBoth(base, mine, theirs)).toEqual([row('a', '1', '', ''), mine, theirs]);
});

/** Rows are written as their ids. */
test.each([
  ['a b', 'a b c', true],
  ['a b', 'a c b', true],
  ['a1 a3', 'a1 a2 a3', true],
  ['a1 a23', 'a3', true],
  ['a b', 'a b', false],
])('%s → %s: a new row %s', (before, after, isNew) => {
  const [text, next] = [before, after].map((ids) =>
    ids
      .split(' ')
      .map((id) => row(id, '1'))
      .join(''),
  );
  // The tag of a3 begins with the same letters as that of a1, so a change can start inside a tag
  // and still bring a row.
  expect(mayHoldNewRows(text!, next!)).toBe(isNew);
  expect(mayHoldNewRows(next!, next!.replace('>1<', '>12<'))).toBe(false);
});
