import { expect, test } from 'vitest';
import { differenceIn } from './wanted-side.ts';

/** Each letter is a column, and "b" holds the word. */
const table = (columns: string, words: string[]) => {
  const cell = (row: number, column: string) =>
    `<td data-lumivex-ele-id="${row}${column}">${column === 'b' ? words[row] : ''}</td>`;
  const rows = words.map(
    (_, row) =>
      `<tr data-lumivex-ele-id="${row}">${Array.from(columns, (column) => cell(row, column)).join('')}</tr>`,
  );
  return `<table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${rows.join('')}</tbody></table>`;
};

test.each([
  ['put in', 'nabc', 'abc'],
  ['deleted', 'bc', 'abc'],
])(
  'who takes back that a column was %s moves no word of rows that others have added since',
  (_, written, wanted) => {
    const now = table(written, ['one', 'two', 'theirs']);
    for (const othersWrote of [true, false]) {
      const html = differenceIn(
        now,
        table(written, ['one', 'two']),
        table(wanted, ['one', 'two']),
        othersWrote,
      )!;
      const page = new DOMParser().parseFromString(html, 'text/html');
      const rows = [...page.querySelectorAll('tr')].map(({ cells }) =>
        Array.from(cells, (cell) => cell.textContent),
      );
      expect(rows).toEqual([
        ['', 'one', ''],
        ['', 'two', ''],
        ['', 'theirs', ''],
      ]);
    }
  },
);
