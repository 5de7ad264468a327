/*
 * Gives `differenceIn` three states of the same markup: what stands there now, what a step had
 * written, and what its taking back wants. The answer should undo the step's own change and keep
 * what others have done since, in tables, charts, lines of text and styles. The states are plain
 * strings built by small helpers, and ids that agree between them tell which row or cell is the
 * same one.
 */
import { expect, test } from 'vitest';
import { differenceIn } from './wanted-side.ts';

/** Each letter is a column, and "b" holds the word. */
const table = (columns: string, words: string[]) => {
  // The id joins row and column letter, so a cell keeps it wherever its column stands: "b" of the
  // first row is `0b` in `nabc` as in `bc`.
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
    // The third row is in neither of the step's states, yet its cells have to follow the column
    // too.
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
      // The word belongs in the second of three cells. From `nabc` it gets there as a cell in
      // front goes, from `bc` as one is added.
      expect(rows).toEqual([
        ['', 'one', ''],
        ['', 'two', ''],
        ['', 'theirs', ''],
      ]);
    }
  },
);

test('who takes back the sorting of a table keeps what others have written in the rows that had moved', () => {
  const sorted = (names: string[], sum: string) => {
    // Only the first letter makes the id, so `c3` and `c4` are the same row with another figure in
    // it.
    const rows = names.map((name) => `<tr data-lumivex-ele-id="${name[0]}"><td>${name}</td></tr>`);
    const total = `<tr data-lumivex-ele-id="sum"><td data-lx-grid-formula="=SUM(A1:A3)">${sum}</td></tr>`;
    return `<table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${rows.join('')}${total}</tbody></table>`;
  };
  const [written, wanted] = [sorted(['c3', 'a1', 'b2'], '6'), sorted(['a1', 'b2', 'c3'], '6')];
  // Row `c` goes back behind `b` with the 4 that others wrote, and the sum stays 7, not the 6 of
  // both older states.
  expect(differenceIn(sorted(['c4', 'a1', 'b2'], '7'), written, wanted, true)).toBe(
    sorted(['a1', 'b2', 'c4'], '7'),
  );
});

test('who takes back the title of a chart does so also where others have changed its figures', () => {
  const chart = (title: string, bars: string) =>
    `<figure data-lx-sheet-chart="" data-lx-chart-title="${title}"><svg aria-label="${title}">${bars}</svg></figure>`;
  const [written, wanted] = ['New', 'Old'].map((title) => chart(title, '<rect y="3"/><text>3</text>'));
  // The others' drawing differs from the step's in order and attributes as well as figures, so the
  // old `svg` can't be found in it as it was.
  const html = differenceIn(chart('New', '<text id="t">8</text><rect y="8"/>'), written!, wanted!, true);
  expect(html).toContain('data-lx-chart-title="Old"');
  expect(html).toContain('<rect y="8"/>');
});

test('a deleted row comes back also where others have changed figures of which the total is worked out', () => {
  const grid = (rows: string[], total: string) => {
    const cells = rows.map((cell) => `<tr data-lumivex-ele-id="${cell[0]}"><td>${cell}</td></tr>`);
    const sum = `<td data-lumivex-ele-id="s0" data-lx-grid-formula="=SUM(A1:A${rows.length})" data-lx-grid-num="">${total}</td>`;
    return `<table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${cells.join('')}<tr data-lumivex-ele-id="s">${sum}</tr></tbody></table>`;
  };
  // The range in the formula grows with the rows, from A1:A2 back to A1:A3, while the total keeps
  // the others' 307, although 7, 20 and 300 make 327.
  const [written, wanted] = [grid(['a1', 'c300'], '301'), grid(['a1', 'b20', 'c300'], '321')];
  // The total is worked out again afterwards.
  expect(differenceIn(grid(['a7', 'c300'], '307'), written, wanted, true)).toBe(
    grid(['a7', 'b20', 'c300'], '307'),
  );
});

// The texts are what the step left, what stood before it, what stands there now and what should
// come out. In the second case the step deleted the "h" of "home", and "quick " was then written
// in front of "ome".
test.each([
  ['a word', 'fox today', 'fox home today', 'fox quick today', 'fox quick home today'],
  ['a letter', 'fox ome', 'fox home', 'fox quick ome', 'fox quick home'],
  ['the rest of a line', 'a f&nbsp;', 'a f home today', 'a fox quick', 'a fox quick home today'],
])('%s that was deleted right behind a colleague’s caret comes back behind what they write', (_, ...texts) => {
  const [written, wanted, now, html] = texts.map((words) => `<p>${words}</p>`);
  expect(differenceIn(now!, written!, wanted!, true)).toBe(html);
});

// In the second case both lines read "kg", and only the first may get "net" back. In the last one
// the "h" is there already and must not be doubled.
test.each([
  ['a f', 'a f home', 'a f</li><li>new', 'a f home</li><li>new'],
  ['kg', 'net kg', 'kg</li><li>kg', 'net kg</li><li>kg'],
  ['fox ome', 'fox home', 'fox home', 'fox home'],
])('what was deleted in “%s” comes back in its own line, and once', (...texts) => {
  const [written, wanted, now, html] = texts.map((words) => `<ul><li>${words}</li></ul>`);
  expect(differenceIn(now!, written!, wanted!, true)).toBe(html);
});

// "palered" ends in the "red" that the step wrote. Matching by letters alone would make
// "paledarkred" of it, so a value has to count as a whole.
test('a colour that a colleague has changed since stays theirs', () => {
  const [written, wanted, now] = ['red', 'darkred', 'palered'].map(
    (colour) => `<p style="color:${colour}">a</p>`,
  );
  expect(differenceIn(now!, written!, wanted!, true)).toBe(null);
});
