/*
 * Replays steps that took rows, columns or whole tables away while others wrote in them, and
 * checks what is left on the page. Short row strings become table markup for three states: what
 * the step had written, what the replay wants, and what is there now. withRowsWhole drops from the
 * written state whatever has to stay, and brings the rest up to what is there now. takeBack then
 * works from that result, so what it no longer holds isn't taken out of the page.
 */
import { expect, test } from 'vitest';
import { takeBack } from '#shared/text/markup-merge.ts';
import { withoutTypedWord, withRowsWhole } from './whole-rows.ts';

/** Rows are written as "a1 b2|c3 d4": a letter for the cell's id, and its words. One that begins with "=" is a formula, with its result behind "~". */
function table(rows: string): string {
  // "d=A2*2~4" gives cell d the formula "=A2*2" and shows 4. A letter alone, as "b", is an empty
  // cell.
  const cell = (text: string) => {
    const [id, words] = [text[0], text.slice(1)];
    const formula = words.startsWith('=') ? ` data-lx-grid-formula="${words.split('~')[0]}"` : '';
    return `<td data-lumivex-ele-id="${id}"${formula}>${words.split('~').at(-1)}</td>`;
  };
  // A row is named after its first cell, so two states share a row only while that letter is the
  // same.
  const written = rows
    .split('|')
    .map((row) => `<tr data-lumivex-ele-id="row ${row[0]}">${row.split(' ').map(cell).join('')}</tr>`);
  return `<table data-lumivex-ele-id="t"><tbody>${written.join('\n')}</tbody></table>`;
}

const squeezed = (html: string | null) => html?.replace(/\s+(?=<)/g, '');

// After the name come written, wanted, now and what is left, where null means that the page stays
// as it is now. Words are counted, not just looked up: "c2 d" has one 2, so of the two in "c2 d2"
// the second is new and the row stays.
test.each([
  [
    'a row in which others wrote stays',
    'aone b|ctwo d|eend f',
    'aone b|eend f',
    'aone b|ctwo du2|eend f',
    null,
  ],
  ['another row goes', 'aone b|ctwo d|eend f', 'aone b|eend f', 'aone bu1|ctwo d|eend f', 'aone bu1|eend f'],
  [
    'the row goes of which they took words',
    'aone b|ctwo dx|eend f',
    'aone b|eend f',
    'aone b|ctwo d|eend f',
    'aone b|eend f',
  ],
  ['of two rows, one stays', 'aone b|ctwo d|eend f', 'aone b', 'aone b|ctwo du2|eend f', 'aone b|ctwo du2'],
  [
    'a number that stands beside it already is new, too',
    'aone b|c2 d|eend f',
    'aone b|eend f',
    'aone b|c2 d2|eend f',
    null,
  ],
  ['a column stays', 'aone b c1|dtwo e f2', 'aone c1|dtwo f2', 'aone b c1|dtwo eu2 f2', null],
  ['a column goes', 'aone b c1|dtwo e f2', 'aone c1|dtwo f2', 'aone b c1|dtwo e f2x', 'aone c1|dtwo f2x'],
  ['a result is nobody’s word', 'a1 b|c2 d=A2*2~4|e3 f', 'a1 b|e3 f', 'a1 b|c2 d=A2*2~6|e3 fx', 'a1 b|e3 fx'],
])('a step that takes out rows or a column leaves no single cells: %s', (_, written, wanted, now, left) => {
  const known = withRowsWhole(table(written), table(wanted), table(now))!;
  expect(squeezed(takeBack(known, table(wanted), table(now)))).toBe(squeezed(table(left ?? now)));
});

// Keeping row c while the formula in e shrinks from A1:A2 to A1:A1 would leave it naming the wrong
// rows, so the answer is null. Where the new word is in row a, row c can go, and the formula may
// change with it.
test('where a row stays, the formulas stay that name the rows below it', () => {
  const [written, wanted] = ['a1 b|c2 d|e=SUM(A1:A2)~3 f', 'a1 b|e=SUM(A1:A1)~1 f'].map(table) as [
    string,
    string,
  ];
  expect(withRowsWhole(written, wanted, table('a1 b|c2 dnew|e=SUM(A1:A2)~3 f'))).toBeNull();
  expect(withRowsWhole(written, wanted, table('a1 bnew|c2 d|e=SUM(A1:A2)~3 f'))).toBe(written);
});

// The outer row has no words of its own, so the inner rows are judged one by one. Its empty cells
// s and z stay too, or the kept table would move into another column.
test('of a mail with empty cells at its sides, only the line stays in which others wrote', () => {
  const mail = (...lines: string[]) =>
    `<p>own</p><table><tbody><tr id="r"><td id="s"></td><td id="m">${lines.join('')}</td><td id="z"><br></td></tr></tbody></table>`.replaceAll(
      ' id=',
      ' data-lumivex-ele-id=',
    );
  const written = mail(table('aone b|ctwo d|eend f'));
  const now = mail(table('aone b|ctwo du2|eend f'));
  const left = takeBack(withRowsWhole(written, '<p>own</p>', now)!, '<p>own</p>', now);
  expect(squeezed(left)).toBe(squeezed(mail(table('ctwo du2'))));
});

// The middle part is what the step takes away. Both directions are tried: words added since keep
// all of it, words removed since don't.
test.each([
  ['a mail', ['<div>', '<table><tbody><tr id="r"><td id="x">…</td></tr></tbody></table>', '<p>2</p></div>']],
  ...['3', '<br>'].map((beside): [string, string[]] => [
    `a row that begins with "${beside}",`,
    [
      '<table><tbody><tr id="k"><td id="w">1</td><td id="y">2</td></tr>',
      `<tr id="r"><td id="z">${beside}</td><td id="x">…</td></tr>`,
      '</tbody></table>',
    ],
  ]),
  [
    'a column',
    [
      '<table><tbody><tr id="r"><td id="w">1</td>',
      '<td id="x">…</td>',
      '<td id="y">2</td></tr></tbody></table>',
    ],
  ],
])(
  '%s with a table in a cell goes, or stays where others wrote, and leaves alone what is behind it',
  (_, parts) => {
    const markup = (all: readonly string[]) => all.join('').replaceAll(' id=', ' data-lumivex-ele-id=');
    const [own, longer] = ['aone b', 'aone bu1 u2'].map((words) =>
      markup(parts).replace('…', table(words)),
    ) as [string, string];
    const wanted = markup([parts[0]!, parts[2]!]);
    const left = (written: string, now: string) => takeBack(withRowsWhole(written, wanted, now)!, wanted, now);
    expect(left(own, longer)).toBe(longer);
    expect(left(longer, own)).toBe(wanted);
  },
);

// The emptied cell keeps its colspan, or "theirs" would move one column to the left.
test('a word is taken back out of a merged cell, and what others wrote beside it stays in its column', () => {
  const [written, wanted] = ['aone b|ctwo d', 'aone b'].map(table) as [string, string];
  const merged = (html: string) => html.replace('"c"', '"c" colspan="2"');
  const now = merged(table('aone b|ctwo dtheirs'));
  expect(withoutTypedWord(now, merged(written), wanted)).toBe(merged(table('aone b|c dtheirs')));
});
