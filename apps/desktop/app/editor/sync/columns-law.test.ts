/*
 * Keeps a sheet as rows of cells, which `written` turns into a page and `rowsIn` reads back, so
 * that people act by changing arrays and writing the result. The first tests draw acts and
 * deliveries from a seed, and then look up the heading above each of Ben's words. The later ones
 * tell fixed stories, most of them with the messages in a random order, and compare the rows that
 * are left. The first row holds the headings throughout, and the ids of new cells follow from it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cellIdInColumn, columnName } from '#shared/page/cells-of-columns.ts';
import { randomFrom, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet } from './test-people.ts';

/**
 * Ben adds rows to a sheet, with a word under his heading, while Ada puts in columns, deletes some and takes that back. Whatever is on its way
 * then, each word stands under that heading in the end.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(40);
/** Ada brings back a column with a word that Ben has just brought back himself. */
if (SEEDS.length === 40) SEEDS.push(1151, 4344, 4707);

// The stories set the clock themselves, or run the timers that are waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface Cell {
  id: string;
  words: string;
}
interface Row {
  id: string;
  cells: Cell[];
}

/**
 * A cell whose id is empty is written without the attribute. Each row ends with a line break, the
 * last one too.
 */
function written(rows: readonly Row[]): string {
  const text = rows.map(({ id, cells }) => {
    const inner = cells
      .map((cell) => `<td${cell.id && ` data-lumivex-ele-id="${cell.id}"`}>${cell.words}</td>`)
      .join('');
    return `<tr data-lumivex-ele-id="${id}">${inner}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody data-lumivex-ele-id="b">${text.join('\n')}\n</tbody></table></section>`;
}

/**
 * Reads only rows that have an id, and the words of a cell up to its first tag. A cell without an
 * id gets an empty one, so what `written` made comes back the same.
 */
function rowsIn(page: string): Row[] {
  return Array.from(page.matchAll(/<tr data-lumivex-ele-id="([^"]*)">(.*?)<\/tr>/g), ([, id, inner]) => ({
    id: id!,
    cells: Array.from(
      inner!.matchAll(/<td(?: data-lumivex-ele-id="([^"]*)")?[^>]*>([^<]*)/g),
      ([, id, words]) => ({
        id: id ?? '',
        words: words!,
      }),
    ),
  }));
}

/** The cells of a long sheet have no ids. Without `isNamed` nothing has, as in a file of another program, until somebody changes it. */
function play(seed: number, isLong: boolean, isNamed: boolean, tell: (news: string) => void): string[] {
  const random = randomFrom(seed);
  // Numbers both new ids and new columns. It starts far above 0 to 3, the numbers of the first
  // columns, so none is given twice.
  let ids = 100;
  // The two columns in front of Ben's are there for Ada to delete. The one behind it shows whether
  // anything has slipped.
  const heads = ['x', 'x', 'ben', 'name'];
  const start = [heads, ['1', '1', '1', '1'], ['2', '2', '2', '2']].map((words, r) => ({
    id: `r${r}`,
    cells: words.map((word, c) => ({ id: isLong ? '' : `r${r}-${c}`, words: word })),
  }));
  const named = written(start);
  const unnamed = named.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
  const { people, deliver, exchange, shared } = meet(
    ['ada', 'ben'],
    isNamed ? named : unnamed,
    (news) =>
      tell(
        news.replace(
          /\n[\s\S]*/,
          (page) =>
            ` ${rowsIn(page)
              .map(({ cells }) => cells.map(({ words }) => words).join('|'))
              .join(' / ')}`,
        ),
      ),
    (text) => (text === unnamed ? named : text),
  );
  // The frames give the same ids as soon as they show the page.
  for (const person of people) person.page = named;
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  const words: string[] = [];
  /** Nobody else changes the columns. */
  const columns = heads.map((_, at) => at);
  /** What she has deleted or put in last. */
  const done: { column: number; gone?: { at: number; cells: Map<string, Cell> } }[] = [];
  // A cell below a heading is named by its row and that heading's column, so whoever makes it gets
  // the same id. A heading has nothing above it to be named by, and gets a fresh one such as
  // "n101".
  const newId = (rowId: string, head: Cell | undefined) =>
    isLong ? '' : head ? cellIdInColumn(rowId, columnName(head.id)) : `n${++ids}`;
  // One act of Ada's: she takes back her last one, deletes a column or puts one in. All of it
  // happens on the page as she sees it now, with the rows that have reached her.
  const columnAct = () => {
    const rows = rowsIn(ada.page);
    const last = done.length > 0 && random(3) === 0 ? done.pop()! : null;
    // Where Ben's column stands is also how many stand in front of it. Places are drawn from those
    // alone, so his own is never deleted. With none left in front, a new one is put in at 0.
    const width = rows[0]!.cells.findIndex(({ words }) => words === 'ben');
    const at = last ? columns.indexOf(last.column) : random(Math.max(1, width));
    if (last?.gone) {
      // Acts are taken back from the last to the first, so the columns stand as they did right
      // after the deletion, and the old place still fits.
      columns.splice(last.gone.at, 0, last.column);
      for (const row of rows) {
        // A row that has come since the deletion has no cell to bring back, and gets an empty one.
        const cell = last.gone.cells.get(row.id);
        // The heading row comes first in the loop, so by the time of the other rows the heading
        // already stands at this place.
        const head = row === rows[0] ? undefined : rows[0]!.cells[last.gone.at];
        row.cells.splice(last.gone.at, 0, cell ?? { id: newId(row.id, head), words: '' });
      }
    } else if (last || (width > 0 && random(2))) {
      // Either a column that she had put in goes again, or another one is deleted. Only the second
      // is remembered, or she would take back what she has just taken back.
      const [column] = columns.splice(at, 1);
      const cells = new Map(rows.map((row) => [row.id, row.cells.splice(at, 1)[0]!]));
      if (!last) done.push({ column: column!, gone: { at, cells } });
    } else {
      const column = ++ids;
      for (const row of rows) {
        const head = row === rows[0] ? undefined : rows[0]!.cells[at];
        row.cells.splice(at, 0, { id: newId(row.id, head), words: '' });
      }
      columns.splice(at, 0, column);
      // Without `gone`, taking this back means deleting the column wherever it stands by then.
      done.push({ column });
    }
    ada.write(written(rows));
  };
  for (let step = 0; step < 40; step++) {
    vi.setSystemTime(Date.now() + random(150));
    // One way in eight adds a row, one changes the columns, and the rest deliver messages, so that
    // much is still on its way when the next act comes. After six words the first way delivers,
    // too.
    const way = random(8);
    if (way === 0 && words.length < 6) {
      const rows = rowsIn(ben.page);
      const word = `w${words.length}`;
      words.push(word);
      const id = `b${words.length}`;
      const at = rows[0]!.cells.findIndex(({ words }) => words === 'ben');
      // He follows the headings that he sees, so his row may lack a column that Ada has put in, or
      // still have one that she has deleted.
      const cells = rows[0]!.cells.map((head, c) => ({
        id: newId(id, head),
        words: c === at ? word : '',
      }));
      ben.write(written([...rows, { id, cells }]));
    } else if (way === 1) columnAct();
    else deliver(people[random(2)]!, random(2) === 1);
  }
  exchange(() => random(2) === 1);
  const rows = rowsIn(shared());
  // The headings above every cell that holds the word. Just one "ben" is right: a lost word gives
  // nothing, and one that stands there twice gives "ben,ben".
  const wrong = words.flatMap((word) => {
    const places = rows.flatMap(({ cells }) =>
      cells.flatMap((cell, at) => (cell.words === word ? [rows[0]!.cells[at]?.words || '-'] : [])),
    );
    return String(places) === 'ben' ? [] : [`${word} stands under "${places}"`];
  });
  if (people.some(({ page }) => page !== shared())) wrong.push('they see other things');
  return wrong;
}

test.each([
  ['', false, true],
  [' of a long sheet', true, true],
  [' of a sheet without ids', false, false],
  [' of a long sheet without ids', true, false],
])('words in new rows%s stay under their heading while others change the columns', (_, isLong, isNamed) => {
  const wrong = SEEDS.flatMap((seed) => {
    const log: string[] = [];
    const problems = play(seed, isLong, isNamed, (news) => log.push(news));
    // The whole course of messages is printed only when a single seed is played.
    if (problems.length > 0 && SEEDS.length === 1) console.log(log.join('\n'));
    return problems.map((problem) => `SEED=${seed}: ${problem}`);
  });
  expect(wrong).toEqual([]);
});

/** A sheet's first rows, and a new one, whose cells are named by their columns. */
const OLD = ['r0', 'r1', 'r2'].map((id) => ({
  id,
  cells: ['1', '2', '3'].map((words, c) => ({ id: `${id}-${c}`, words })),
}));
const newRow = (id: string) => ({
  id,
  cells: OLD[0]!.cells.map((head) => ({ ...head, id: cellIdInColumn(id, columnName(head.id)) })),
});
const withoutLast = (rows: readonly Row[]) => rows.map(({ id, cells }) => ({ id, cells: cells.slice(0, 2) }));
/**
 * Puts an empty column in front of the last one, so "1|2|3" becomes "1|2||3". The first row gets
 * the heading "top", from which the cells below take their ids.
 */
const withColumn = (rows: readonly Row[]) =>
  rows.map(({ id, cells }, r) => {
    const added = { id: r > 0 ? cellIdInColumn(id, columnName('top')) : 'top', words: '' };
    return { id, cells: [...cells.slice(0, 2), added, ...cells.slice(2)] };
  });

type People = ReturnType<typeof meet>['people'];

test.each<
  [what: string, write: (people: People, meeting: ReturnType<typeof meet>) => void, rows: readonly string[]]
>([
  [
    'puts a row below a new first one, whose writer puts a column into both',
    ([ada, ben], { deliver }) => {
      ben!.write(written([newRow('new'), ...OLD]));
      deliver(ben!, true);
      deliver(ada!, false);
      ada!.write(written([newRow('new'), newRow('next'), ...OLD]));
      // Ada's row "next" doesn't have the new column, and Ben hasn't heard of that row. In the end
      // all five rows have to have four cells.
      ben!.write(written(withColumn([newRow('new'), ...OLD])));
    },
    Array(5).fill('1|2||3'),
  ],
  [
    'puts a row on top while a column goes that others’ new rows have, too',
    ([ada, ben, cid], { exchange }) => {
      ada!.write(written([...OLD, newRow('next')]));
      exchange();
      const rows = [...OLD, newRow('next'), newRow('last')];
      ben!.write(written(rows));
      exchange();
      // Neither has heard of the other. The new row on top keeps its three cells, the three old
      // rows lose the last one, and "next" and "last" keep an empty cell in its place.
      ada!.write(written([newRow('new'), ...rows]));
      cid!.write(written(withoutLast(rows)));
    },
    ['1|2|3', '1|2', '1|2', '1|2', '1|2|', '1|2|'],
  ],
])('when somebody %s, all soon agree on the cells', (_, write, expected) => {
  const wrong = SEEDS.flatMap((seed) => {
    const meeting = meet(['ada', 'ben', 'cid'], written(OLD));
    write(meeting.people, meeting);
    // Corrections that answer each other without end are a failure of their own, whatever the rows
    // say by then.
    if (!meeting.exchangeAtRandom(randomFrom(seed))) return [`SEED=${seed}: they go on correcting each other`];
    const rows = rowsIn(meeting.shared()).map(({ cells }) => cells.map(({ words }) => words).join('|'));
    return String(rows) === String(expected) ? [] : [`SEED=${seed}: ${rows.join(' / ')}`];
  });
  expect(wrong).toEqual([]);
});

/** With a heading on top of each column, and the numbers of the rows below it. */
function lettered(isLong: boolean, ...heads: string[]): (...order: number[]) => string {
  // Row 0 goes in front of any order. With the heads "a", "" and "b", the order 2 gives "a||b" and
  // below it "a2||b2": an empty head makes an empty column.
  return (...order) =>
    written(
      [0, ...order].map((r) => ({
        id: `r${r}`,
        cells: heads.map((head) => ({
          id: isLong ? '' : head ? `r${r}-${head}` : cellIdInColumn(`r${r}`, '4000000'),
          words: head && r > 0 ? head + r : head,
        })),
      })),
    );
}

test.each([
  ['one of them has heard of it', false],
  ['one of them has heard of it, in a long sheet', true],
  ['neither has', false],
])(
  'where two people sort the same rows beside a new column, and %s, each word stands once under its heading',
  (what, isLong) => {
    const [rows, wider] = [lettered(isLong, 'a', 'b', 'c'), lettered(isLong, 'a', '', 'b', 'c')];
    const wrong = SEEDS.flatMap((seed) => {
      const { people, deliver, exchangeAtRandom, shared } = meet(['ada', 'ben', 'cid'], rows(1, 2, 3, 4));
      const [ada, ben, cid] = people as [(typeof people)[0], (typeof people)[0], (typeof people)[0]];
      // Here the new column and both ways of sorting are made from the same old page. Otherwise
      // Ben knows the column when he sorts, and Cid sorts the same way without it.
      if (what === 'neither has') {
        cid.write(rows(1, 2, 4, 3));
        ben.write(rows(4, 3, 2, 1));
        deliver(ben, true);
        ada.write(wider(1, 2, 3, 4));
      } else {
        ada.write(wider(1, 2, 3, 4));
        deliver(ada, true);
        deliver(ben, false);
        cid.write(rows(4, 3, 2, 1));
        ben.write(wider(4, 3, 2, 1));
      }
      if (!exchangeAtRandom(randomFrom(seed))) return [`SEED=${seed}: they go on correcting each other`];
      const found = rowsIn(shared()).map(({ cells }) => cells.map(({ words }) => words).join('|'));
      const all = ['a||b|c', ...[1, 2, 3, 4].map((r) => `a${r}||b${r}|c${r}`)];
      // Both sides are sorted, so the order of the rows is left open. What counts is that each is
      // there once, with its words under their headings.
      return String(found.toSorted()) === String(all.toSorted()) ? [] : [`SEED=${seed}: ${found.join(' / ')}`];
    });
    expect(wrong).toEqual([]);
  },
);

test.each([
  ['sorted', false],
  ['sorted', true],
  ['added to', false],
  ['added to', true],
])(
  'whoever deletes a column of rows that others have just %s, and puts in another, finds that empty; long: %s',
  (what, isLong) => {
    // Ada's first step writes 4, 3, 2, 1 in both cases. From 1, 2, 3, 4 that is sorting, and from
    // 4, 3, 2 it adds row 1.
    const start = what === 'sorted' ? [1, 2, 3, 4] : [4, 3, 2];
    const { people, exchange, shared } = meet(['ada', 'ben'], lettered(isLong, 'a', 'b', 'c')(...start));
    const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
    const steps = [
      () => ada.write(lettered(isLong, 'a', 'b', 'c')(4, 3, 2, 1)),
      () => ben.write(lettered(isLong, 'a', 'c')(4, 3, 2, 1)),
      () => ben.write(lettered(isLong, 'a', '', 'c')(4, 3, 2, 1)),
    ];
    for (const step of steps) {
      step();
      exchange();
      // Whatever waits for up to two seconds is done before the next step.
      vi.advanceTimersByTime(2000);
    }
    const found = rowsIn(shared()).map(({ cells }) => cells.map(({ words }) => words).join('|'));
    // The new column stands where "b" was, and none of the words b1 to b4 may come back into it.
    expect(found).toEqual(['a||c', 'a4||c4', 'a3||c3', 'a2||c2', 'a1||c1']);
  },
);
