/*
 * Lets two or three people change one table before they hear of each other, and checks what comes
 * out once everything has been passed on. Pages are built from short lists of words or columns, so
 * that a case is told by what each has written and what both should come to. Columns begun at
 * once, rows added or moved meanwhile and people who come back after being cut off are tried. What
 * is written before an exchange is written without knowing of the other's change, so the order of
 * the calls makes the case.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { meet } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

/** Rows are written as "fig|2". The ids of their cells follow from their places, in every window alike. */
function sheet(...rows: string[]): string {
  const written = rows.map((words, r) => {
    const cells = words.split('|').map((word, c) => `<td data-lumivex-ele-id="t-${r}-${c}">${word}</td>`);
    return `<tr data-lumivex-ele-id="t-${r}">${cells.join('')}</tr>`;
  });
  // Each row stays on a line of its own, which the patterns that look for rows below rely on:
  // their dot doesn't pass a line break.
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${written.join('\n')}\n</tbody></table></section>`;
}

/**
 * The way back from markup to "fig|2". An empty cell gives an empty word, so a row with a spare
 * cell at its end reads "fig|2|". Words outside of a cell don't appear.
 */
function rowsOf(html: string): string[] {
  return Array.from(html.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
    Array.from(row.matchAll(/<td[^>]*>([^<]*)/g), ([, word]) => word).join('|'),
  );
}

/**
 * "fig|2||" and "fig|2" become the same, while an empty cell in the middle, as in "fig|2||ben",
 * still counts.
 */
const withoutEnd = (row: string) => row.replace(/\|+$/, '');
const BEFORE = ['name|price', 'fig|2'];

// Ada's rows, Ben's rows and what both come to. The place of a column decides: when Ada heads the
// third and Ben fills a cell of the third, they have begun the same one, and "ada" stands above
// "ben". When Ben leaves the third empty and writes in the fourth, his words stay in the fourth.
test.each([
  [
    ['name|price|ada', 'fig|2|'],
    ['name|price||ben', 'fig|2||'],
    ['name|price|ada|ben', 'fig|2||'],
  ],
  [
    ['name|price|ada', 'fig|2|'],
    ['name|price|', 'fig|2|ben'],
    ['name|price|ada', 'fig|2|ben'],
  ],
  [
    ['name|price||ada', 'fig|2||'],
    ['name|price|', 'fig|2|ben'],
    ['name|price||ada', 'fig|2|ben|'],
  ],
  [
    ['name|price|ada', 'fig|2|', 'plum|3|'],
    ['name|price||ben', 'fig|2||'],
    ['name|price|ada|ben', 'fig|2||', 'plum|3||'],
  ],
])('what two write right of the data of a sheet at once stands in its column: %j, %j', (ada, ben, both) => {
  // Whose come first depends on chance.
  for (let round = 0; round < 20; round++) {
    const { shared, shown, write, exchange } = twoWriters(sheet(...BEFORE));
    write(0, sheet(...ada));
    write(1, sheet(...ben));
    exchange();
    // At the end of a row, a spare cell may still be missing.
    expect(rowsOf(shared()).map(withoutEnd)).toEqual(both.map(withoutEnd));
    // One page for each window: both have to show the shared text, not just agree with each other.
    expect(shown).toEqual([shared(), shared()]);
  }
});

test('a column that two have begun at once goes when one of them takes it away right after that', () => {
  // Whose cells are joined to the other's depends on chance.
  for (let round = 0; round < 8; round++) {
    const { shared, write, exchange } = twoWriters(sheet(...BEFORE));
    write(0, sheet('name|price|ada', 'fig|2|'));
    write(1, sheet('name|price|', 'fig|2|ben'));
    exchange();
    // By now the column holds words of both. Ben's page without it has to take away Ada's cells
    // too, and no spare cell may be left, so the rows are compared here with their ends.
    write(1, sheet(...BEFORE));
    exchange();
    expect(rowsOf(shared())).toEqual(BEFORE);
  }
});

// The third entry lists every outcome that is right. Where both have put a different word at the
// head of the third column, these are two columns and either may come first, but the 7 has to stay
// below "ada".
test.each([
  [['name|price|ada', 'fig|2|'], ['name|price||ben', 'fig|2||'], [['name|price|ada|ben', 'fig|2||']]],
  [
    ['name|price|ada', 'fig|2|7'],
    ['name|price|ben', 'fig|2|'],
    [
      ['name|price|ada|ben', 'fig|2|7|'],
      ['name|price|ben|ada', 'fig|2||7'],
    ],
  ],
])(
  'so does what was written while one was cut off, unless both have begun the same column: %j, %j',
  (ada, ben, both) => {
    for (let round = 0; round < 20; round++) {
      const { doc, people, sent, shown, shared, write, exchange } = twoWriters(sheet(...BEFORE));
      people[1].drop();
      write(1, sheet(...ben));
      // What he has waiting to be sent is thrown away, so the shared document doesn't have his
      // column yet when he is given its whole state below.
      sent[1]!.splice(0);
      write(0, sheet(...ada));
      exchange();
      people[1].applyRoomState(Y.encodeStateAsUpdate(doc));
      exchange();
      expect(both).toContainEqual(rowsOf(shared()));
      expect(shown).toEqual([shared(), shared()]);
    }
  },
);

// What Ada makes of the two rows, and how the row that Ben adds meanwhile should end up: with an
// empty cell in front for her new column, or with its price first when she has deleted the names.
test.each([
  ['put in', ['|name|price', '|fig|2'], '|plum|3'],
  // A word that somebody has just written stays, behind the others.
  ['deleted', ['price', '2'], '3|plum'],
])('a row gets along with a column that was %s by somebody who had not heard of it yet', (_, ada, row) => {
  // The cells of a long sheet have no ids. Its writer may have taken the row back, and put it in again.
  for (const [cellId, isBack] of [
    [/$^/, false],
    [/$^/, true],
    [/ data-lumivex-ele-id="t-\d+-\d+"/g, false],
    [/ data-lumivex-ele-id="t-\d+-\d+"/g, true],
  ] as const) {
    // The pattern /$^/ fits nowhere in a page, so the cells keep their ids. The other one takes
    // the ids from the cells and leaves those of the rows and the table.
    const page = (...rows: string[]) => sheet(...rows).replace(cellId, '');
    const { doc, people, sent, shown, shared, write, exchange } = twoWriters(page(...BEFORE));
    // The service has the row, and hasn't told Ada.
    write(1, page(...BEFORE, 'plum|3'));
    // Taken back and put in again, the row has been written twice, and the updates tell of both
    // times and of the deletion between them.
    if (isBack) write(1, page(...BEFORE));
    if (isBack) write(1, page(...BEFORE, 'plum|3'));
    // Taken out of the queue, so that Ada doesn't get them before she has written. They are handed
    // to her by hand right after that.
    const added = sent[1]!.splice(0);
    for (const update of added) Y.applyUpdate(doc, update);
    // Ids follow from the places that the cells had first.
    const named = (rows: string[]) => {
      // A page built from places alone would give "price" the id of the deleted "name" cell. With
      // this list its id stays "t-0-1", and behind a new first column "name" stays "t-0-0".
      const known = rows[0]!.startsWith('|') ? ['new', '0', '1'] : ['1'];
      return page(...rows).replace(/"t-(\d+)-(\d+)"/g, (_, r, c) => `"t-${r}-${known[Number(c)]}"`);
    };
    write(0, named(ada));
    people[0].applyUpdate(added);
    exchange();
    expect(rowsOf(shared())).toEqual([...ada, row]);
    expect(shown).toEqual([shared(), shared()]);
  }
});

test('a row that is still being sent gets each of two new columns once', () => {
  const { doc, people, sent, shown, shared, write, exchange } = twoWriters(sheet(...BEFORE));
  // This update stays in Ben's queue until the exchange at the end, while he already hears of both
  // of Ada's columns.
  write(1, sheet(...BEFORE, 'plum|3'));
  const named = (rows: string[], ids: string[]) =>
    sheet(...rows).replace(/"t-(\d+)-(\d+)"/g, (_, r, c) => `"t-${r}-${ids[Number(c)]}"`);
  for (const page of [
    named(['|name|price', '|fig|2'], ['new', '0', '1']),
    named(['||name|price', '||fig|2'], ['newer', 'new', '0', '1']),
  ]) {
    write(0, page);
    // Each column goes to the shared document and to Ben on its own, so his row has to be fitted
    // twice. The queue is emptied, or the exchange would have the same updates to send again.
    const updates = sent[0]!.splice(0);
    for (const update of updates) Y.applyUpdate(doc, update);
    people[1].applyUpdate(updates);
  }
  exchange();
  // Two empty cells in front, one for each column: a third would mean that one of them was put in
  // twice.
  expect(rowsOf(shared())).toEqual(['||name|price', '||fig|2', '||plum|3']);
  expect(shown).toEqual([shared(), shared()]);
});

test('whoever was cut off and comes back with a new column shows nobody a cell outside of its row that others have moved', () => {
  // Gathers the news during the whole exchange, since a cell outside of its row might stand there
  // for a moment only and be gone from the final text.
  const seen: string[] = [];
  const rows = ['name|price', 'fig|2', 'plum|1', 'lime|3'];
  const { people, exchange, cutOff, comeBack, shared } = meet(['ada', 'ben'], sheet(...rows), (news) =>
    seen.push(news),
  );
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  cutOff(ben);
  // The new cell has a word in the row of "fig" alone, which shows below whether it has followed
  // that row to its new place.
  ben.write(sheet(...rows.map((row, r) => `${row}|${r === 1 ? 'ben' : ''}`)));
  const [head, fig, plum, lime] = ada.page.match(/<tr.*?<\/tr>/g)!;
  // With the s flag this reaches from the first row to the last, so the whole body is replaced by
  // the rows in their new order.
  ada.write(ada.page.replace(/<tr.*<\/tr>/s, [head, lime, plum, fig].join('\n')));
  exchange();
  comeBack(ben);
  exchange();
  expect(rowsOf(shared())).toEqual(['name|price|', 'lime|3|', 'plum|1|', 'fig|2|ben']);
  expect(seen.filter((news) => /<\/tr>\s*<td/.test(news))).toEqual([]);
});

test('whoever was cut off and comes back with a new column takes it once out of a row that two others are moving', () => {
  const { people, exchange, deliver, cutOff, comeBack, shared } = meet(
    ['ada', 'ben', 'cid'],
    sheet('name|price', 'fig|2', 'plum|1', 'lime|3'),
  );
  const [ada, ben, cid] = people as [(typeof people)[0], (typeof people)[0], (typeof people)[0]];
  cutOff(ben);
  // Puts an empty cell behind the start tag of each row, so the new column is the first one, with
  // ids such as "t-1-new".
  ben.write(
    ben.page.replace(/<tr.*?(t-\d).*?>/g, (row, id) => `${row}<td data-lumivex-ele-id="${id}-new"></td>`),
  );
  const [head, fig, plum, lime] = ada.page.match(/<tr.*?<\/tr>/g)!;
  ada.write(ada.page.replace(/<tr.*<\/tr>/s, [head, plum, lime, fig].join('\n')));
  // Ada has moved "fig" to the end and Cid moves it to the top, neither knowing of the other.
  cid.write(cid.page.replace(/<tr.*<\/tr>/s, [fig, head, plum, lime].join('\n')));
  // Both queues are emptied before Ben comes back, so that he meets rows which have been moved
  // twice.
  for (const one of [ada, cid]) while (one.out.length > 0) deliver(one, true);
  comeBack(ben);
  exchange();
  // Once all whole tags are gone, a bracket, quote or equals sign can only be left from a torn
  // one.
  expect(shared().replace(/<[a-z/]+(?: [a-z-]+="[^"]*")*>/g, '')).not.toMatch(/[<>="]/);
  // Either move may win, so the order of the rows is left open, and empty cells in front don't
  // count: "|fig|2" reads as "fig|2".
  expect(
    rowsOf(shared())
      .map((row) => row.replace(/^\|+/, ''))
      .sort(),
  ).toEqual(['fig|2', 'lime|3', 'name|price', 'plum|1']);
});

test.each([
  ['puts in a column right of it', ['a', 'b'], ['a', 'new', 'b']],
  ['deletes the column right of it', ['a', 'new', 'b'], ['a', 'b']],
  ['deletes the column left of it', ['new', 'a', 'b'], ['a', 'b']],
])('what somebody writes in an empty cell of a document stays there while a colleague %s', (_, old, now) => {
  // Ids are made of the column's name and the row here, so a cell keeps its id when a column
  // beside it comes or goes. The word stands in the second row below "a".
  const page = (columns: readonly string[], word = '<br>') => {
    const cell = (row: number, column: string, words: string) =>
      `<td data-lumivex-ele-id="${column}${row}">${words}</td>`;
    const heads = columns.map((column) => cell(0, column, column === 'new' ? '<br>' : column));
    const cells = columns.map((column) => cell(1, column, column === 'a' ? word : '<br>'));
    return `<table><tbody><tr data-lumivex-ele-id="r0">${heads.join('')}</tr><tr data-lumivex-ele-id="r1">${cells.join('')}</tr></tbody></table>`;
  };
  const { shared, write, exchange } = twoWriters(page(old));
  write(0, page(now));
  write(1, page(old, 'fig'));
  exchange();
  // Compared as markup, ids included: the word has to be in the very cell it was written in, in
  // place of its line break.
  expect(shared()).toBe(page(now, 'fig'));
});

test.each([
  ['puts in a column', ['a', 'b'], ['a', 'new', 'b']],
  ['deletes a column', ['a', 'new', 'b'], ['a', 'b']],
])('a row that is moved while a colleague %s has as many cells as the others', (_, old, now) => {
  const page = (columns: readonly string[], rows: readonly number[]) => {
    const cells = (row: number) =>
      columns.map((column) => `<td data-lumivex-ele-id="${column}${row}">${column} ${row}</td>`).join('');
    const text = rows.map((row) => `<tr data-lumivex-ele-id="r${row}">${cells(row)}</tr>`);
    return `<table><tbody>${text.join('')}</tbody></table>`;
  };
  const { shared, write, exchange } = twoWriters(page(old, [0, 1, 2, 3]));
  write(0, page(now, [0, 1, 2, 3]));
  // Row 1 goes to the end with the cells of the old columns, as its mover hasn't heard of the
  // change.
  write(1, page(old, [0, 2, 3, 1]));
  exchange();
  // The moved row has to have followed the change as well: with "new 1" between its cells in the
  // first case, and without it in the second.
  expect(shared()).toBe(page(now, [0, 2, 3, 1]));
});
