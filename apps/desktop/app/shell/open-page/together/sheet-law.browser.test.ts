/*
 * Plays stories of several people in one sheet, each window a `TestWriter` with its own line to
 * one shared room, all on one test clock. A story calls `open` to seed the chance, set the delays
 * and load the page, then schedules keys and commands with `clock.after` and lets them happen with
 * `clock.pass`. It reads the room's text with `tableOf`, compares that with what was typed, and
 * ends with `close`, which compares the screens and frees the windows. Room, clock and windows are
 * shared by the stories, so they have to run one after another. Problems are gathered as text, so
 * that one run names every seed that went wrong.
 */
import { beforeAll, expect, test } from 'vitest';
import { MOST_IDENTIFIED_CELLS } from '#shared/sheets/dom/big-sheet-table.ts';
import { buildGridAddressMap } from '#shared/sheets/grid/address-map.ts';
import { randomFrom, seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import { TestClock } from './test-clock.ts';
import { TestLine, TestRoom } from './test-room.ts';
import { TestWriter } from './test-writer.ts';

// Three people fill in one sheet, and write below what it held. In the end each cell holds what was typed in it last, once, on every
// screen and in the shared text, and the total is that of the column.
// `VITE_SEED=17 npx vitest run --project browser sheet-law` tells one story again, and `VITE_SEED=1-30` plays thirty of each kind.
const SEEDS = seedsToPlay(2);
/**
 * With a single seed, `play` also logs each entry with its time, and the whole table at the end.
 */
const IS_TOLD = SEEDS.length === 1;
/**
 * The limit grows with the number of stories of a kind: two seeds have 300,000 ms.
 */
const PATIENCE_MS = 150_000 * SEEDS.length;

const room = new TestRoom();
const clock = new TestClock();
const people: TestWriter[] = [];
/**
 * `open` puts a newly seeded chance here for each story. The windows are opened once, and read
 * this variable whenever they draw a number, so the new seed reaches them too.
 */
let random = randomFrom(0);

const ROWS = 16;
/**
 * Formulas count rows from 1 and `cellAt` from 0. This cell is in row 0, which formulas call 1,
 * and adds up the 15 rows of ones below it, hence the 15.
 */
const total = (col: string) => `<td data-lx-grid-formula="=SUM(${col}2:${col}16)" data-lx-grid-num="">15</td>`;
const ROW = '<tr><td data-lx-grid-num="">1</td><td data-lx-grid-num="">1</td><td>x</td></tr>\n';
/** As many files are: without element ids, which the first change of each window gives. */
const UNMARKED = `<!DOCTYPE html>
<html lang="en"><head>
<title>Costs</title>
</head>
<body>
<article data-lx-visual="sheet@v1" data-lx-sheet="">
<section data-lx-sheet-tab="" data-lx-sheet-tab-title="Costs"><table data-lx-grid=""><tbody>
<tr>${total('A')}${total('B')}<td>Note</td></tr>
${ROW.repeat(ROWS - 1)}</tbody></table></section>
</article>


</body></html>`;
/**
 * Ids count up in the order of the tags: the body is e1, the article e2, the section e3. In a
 * sheet with too many cells, the rows still get ids and the cells none.
 */
function withIds(page: string): string {
  let ids = 0;
  const areCellsNamed = page.split('<td').length <= MOST_IDENTIFIED_CELLS;
  return page.replace(/<(?:body|article|section|table|tbody|tr|td)\b/g, (tag) =>
    tag === '<td' && !areCellsNamed ? tag : `${tag} data-lumivex-ele-id="e${++ids}"`,
  );
}

beforeAll(async () => {
  const opening = ['anna', 'ben', 'cleo'].map((name) =>
    TestWriter.open(name, clock, new TestLine(room, clock), () => random(2 ** 32) / 2 ** 32),
  );
  // While the windows open, no story moves the test clock, so a real timer does, by 50 ms at a
  // time. Without it, whatever waits for that clock during the opening would not go on.
  const wait = setInterval(() => void clock.pass(50), 20);
  people.push(...(await Promise.all(opening)));
  clearInterval(wait);
  // The lines connect only when all three windows are there, and have a second of test time before
  // the first story.
  for (const { line } of people) line.connect();
  await clock.pass(1000);
}, PATIENCE_MS);

test(
  'three people fill in one sheet, and each cell holds what was typed in it',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS) for (const problem of await play(seed)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

test(
  'three people type down a column each, and every word stands in its own row',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await typeDown(seed)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

test(
  'so does every word below more than two thousand rows, which travel without these',
  async () => {
    // The seed that is printed is the one to ask for again: the 4000 is added here anew, and keeps
    // these stories apart from those with few rows.
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await typeDown(seed + 4000, 2001)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** Key by key, below the data, while the others' rows arrive at any moment. */
async function typeDown(seed: number, rows = ROWS): Promise<string[]> {
  // People write under other numbers than in the stories above.
  const own = await open(
    seed + 1000,
    600,
    300,
    UNMARKED.replace('</tbody>', `${ROW.repeat(rows - ROWS)}</tbody>`),
  );
  const words = [0, 1, 2, 3, 4];
  for (const [who, writer] of people.entries()) {
    const pace = 20 + own(100);
    // For anna the keys are a, n, n, a, 0, Enter, a, n, n, a, 1, Enter and so on. Nobody clicks
    // again between words, so Enter alone has to bring the caret to the next row while other rows
    // arrive.
    const keys = words.flatMap((at) => [...`${writer.name}${at}`, 'Enter']);
    const next = () => {
      const key = keys.shift();
      if (!key) return;
      writer.press(key);
      clock.after(10 + own(pace), next);
    };
    clock.after(own(500), () => {
      if (rows > ROWS) writer.scrollToEnd();
      // Rows count from 0, so the one numbered `rows` is the first below the data. Each person
      // starts there in a column of their own.
      writer.pressCell(writer.cellAt(rows, who));
      clock.after(10 + own(pace), next);
    });
  }
  await clock.pass(30_000);
  // The rows below the data have to be exactly "anna0,ben0,cleo0" to "anna4,ben4,cleo4". A word in
  // the wrong row, a doubled one or an extra row makes the two texts differ.
  const below = tableOf(room.text).slice(rows).map(String);
  const wanted = words.map((at) => String(people.map(({ name }) => `${name}${at}`)));
  const problems = String(below) === String(wanted) ? [] : [`below the data stands ${below.join(' / ')}`];
  return [...problems, ...(await close())];
}

test(
  'three people write right of the data at once, and every word stands in its own column',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await writeBeside(seed)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** Each of them makes the columns up to their own. */
async function writeBeside(seed: number): Promise<string[]> {
  const own = await open(seed + 9000, 600, 300);
  const words = [0, 1, 2];
  // The data ends with column 2. In the second order, anna begins in column 5 while ben and cleo
  // take 3 and 4, so columns may come into being from the far side first.
  const columns = own(2) ? [3, 4, 5] : [5, 3, 4];
  for (const [who, writer] of people.entries()) {
    const keys = words.flatMap((at) => [...`${writer.name}${at}`, 'Enter']);
    const next = () => {
      const key = keys.shift();
      if (!key) return;
      writer.press(key);
      clock.after(30 + own(100), next);
    };
    clock.after(own(500), () => {
      writer.pressCell(writer.cellAt(0, columns[who]!));
      clock.after(50, next);
    });
  }
  await clock.pass(30_000);
  const beside = tableOf(room.text)
    .slice(0, words.length)
    .map((row) => String(row.slice(3)));
  // Looks up who wrote in each column. With the order 5, 3, 4, column 3 is ben's, 4 cleo's and 5
  // anna's, so the first row has to end with "ben0,cleo0,anna0".
  const names = [3, 4, 5].map((column) => people[columns.indexOf(column)]!.name);
  const wanted = words.map((at) => String(names.map((name) => `${name}${at}`)));
  const problems = String(beside) === String(wanted) ? [] : [`beside the data stands ${beside.join(' / ')}`];
  return [...problems, ...(await close())];
}

test(
  'two people begin the same row at the same moment, and all see the same in it',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await beginAlike(seed)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** Of two values in one cell one stays, and is shown to whoever has typed the other, too. */
async function beginAlike(seed: number): Promise<string[]> {
  const own = await open(seed, 200, 10);
  for (const [who, writer] of people.slice(0, 2).entries()) {
    // Both type the same number of words into the same cells, with different text: anna writes
    // anna0 and 000, ben ben0 and 100.
    const keys = [0, 1].flatMap((at) => [...`${writer.name}${at}`, 'Tab', ...`${who}${at}0`, 'Enter']);
    const next = () => {
      const key = keys.shift();
      if (!key) return;
      writer.press(key);
      clock.after(60 + own(60), next);
    };
    clock.after(own(300), () => {
      writer.pressCell(writer.cellAt(ROWS, 0));
      clock.after(50, next);
    });
  }
  await clock.pass(20_000);
  // Which of two values stays is left open. It is enough that the screens and copies agree with
  // the room, which `close` checks.
  return close();
}

test(
  'two people fill in a sheet that a third is sorting, and what they typed stays in its row',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await sortMeanwhile(seed)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

test(
  'what two people type while a third’s window is busy with sorting for fifteen seconds stays in its row',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await sortMeanwhile(seed + 3000, 15_000)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** So long does the first sorting take: meanwhile, that window hears nothing. */
async function sortMeanwhile(seed: number, busyFor = 0): Promise<string[]> {
  // Steps of 5 around 12 meet each number once, so the names are n10 to n21 without a double, but
  // not in order: n10, n15, n20, n13. Sorting therefore has something to move.
  const names = Array.from({ length: 12 }, (_, at) => `n${10 + ((at * 5) % 12)}`);
  // Nobody writes in the last column: its formulas follow the first one, wherever their rows go.
  const triple = (r: number) => `<td data-lx-grid-formula="=A${r + 1}*3" data-lx-grid-num="">3</td>`;
  const rows = names.map((name, r) => ROW.replace('>x</td>', `>${name}</td>${triple(r)}`));
  // The pattern reaches from the first row to the last, so the row of totals goes too, and the
  // sheet holds nothing but the twelve named rows.
  const own = await open(seed + 2000, 200, 10, UNMARKED.replace(/<tr>.*<\/tr>\n/s, rows.join('')));
  const typed = new Map<string, string>();
  const last = new Map<number, string>();
  let isOver = false;
  // `act` answers how many ms its keys will take, and the next one waits for those and for half
  // the pause up to one and a half. With a pause of 700, that is 350 to 1049 ms after the last
  // key.
  const keepOn = (pause: number, act: () => number, first = own(pause)) => {
    const next = () => {
      if (isOver) return;
      const took = act();
      clock.after(took + pause / 2 + own(pause), next);
    };
    clock.after(first, next);
  };
  // Looks on the writer's own screen, which may show another order than the room has. It gives -1
  // when no row there shows the name.
  const rowOf = (writer: TestWriter, name: string) =>
    names.findIndex((_, at) => writer.cellAt(at, 2).textContent === name);
  for (const [who, writer] of people.slice(0, 2).entries()) {
    keepOn(700, () => {
      // One goes on in another row.
      const name = names.filter((each) => each !== last.get(who))[own(names.length - 1)]!;
      last.set(who, name);
      const row = rowOf(writer, name);
      // It is on its way to another place.
      if (row < 0) return 0;
      // Only ben, who writes in the second column, enters formulas, two times out of three. They
      // double the first cell of their own row, so they have to be rewritten when the row is
      // sorted elsewhere.
      const text = who && own(3) ? `=A${row + 1}*2` : String(2 + own(997));
      const cell = writer.cellAt(row, who);
      // The entry is noted under the row's name, not its number, since the number changes with
      // each sorting. A later entry in the same cell replaces the earlier one.
      typed.set(`${name} ${who}`, text);
      writer.pressCell(cell);
      if (own(2)) {
        writer.fillIn(cell, text);
        return 0;
      }
      const keys = [...text, 'Enter'];
      // The keys come 50 ms apart, so a sorting can fall between two of them. "=A3*2" with Enter
      // makes six keys: the last comes after 300 ms, and the 350 answered below keep the next
      // entry from starting before it.
      for (const [at, key] of keys.entries()) clock.after(50 * (at + 1), () => writer.press(key));
      return 50 * (keys.length + 1);
    });
  }
  const sorter = people[2]!;
  let isDown = false;
  // The first sorting is due 10 ms before the window is free again: with 15,000 ms, after 14,990.
  sorter.busyUntil = clock.now + busyFor;
  const sort = () => {
    isDown = !isDown;
    sorter.pressCell(sorter.cellAt(0, 2));
    sorter.tell('toolbar:action', { command: 'gridSort', value: isDown ? 'desc' : 'asc' });
    return 0;
  };
  // It hears of all that has happened right after it has sorted.
  keepOn(2500, sort, busyFor ? busyFor - 10 : undefined);
  await clock.pass(8000 + busyFor);
  // No new entry begins from here on, but keys that are already scheduled still come, and the long
  // wait lets them and the last messages arrive.
  isOver = true;
  await clock.pass(20_000);
  const shared = tableOf(room.text);
  // Rows are found by name, wherever they went. If one had been doubled, `now` would hold two
  // values, such as "5,5", and differ from the "5" that was typed. For a formula, twice the first
  // cell as it stands now is wanted.
  const problems = [...typed].flatMap(([place, text]) => {
    const [name, col] = place.split(' ');
    const rows = shared.filter((row) => row[2] === name);
    const now = rows.map((row) => row[Number(col)]);
    const shown = text.startsWith('=') ? String(2 * Number(rows[0]?.[0])) : text;
    return String(now) === shown ? [] : [`${place} holds "${now}", not "${shown}" (${text})`];
  });
  const order = shared.map((row) => row[2]);
  // Compared in sorted order, as any order of rows is right, but none may be missing or there
  // twice.
  if (String(order.toSorted()) !== String(names.toSorted())) problems.push(`the rows are ${order}`);
  const wrong = shared.filter((row) => Number(row[3]) !== 3 * Number(row[0]));
  if (wrong.length) problems.push(`three times the first is wrong: ${wrong.join(' / ')}`);
  return [...problems, ...(await close())];
}

test(
  'two people fill in a long sheet while a third puts in columns, and takes some back: what they typed stays in its own',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await widenMeanwhile(seed)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

test(
  'the same in a short sheet, where each row has the sum of both: it names their columns, wherever these are',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const problem of await widenMeanwhile(seed, true)) wrong.push(`SEED=${seed}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** The cells of a long sheet have no ids: they are known by their places. */
async function widenMeanwhile(seed: number, isShort = false): Promise<string[]> {
  const names = Array.from({ length: 12 }, (_, at) => `n${at}`);
  const heads = '<tr><td>anna</td><td>ben</td><td>name</td></tr>\n';
  const narrow = heads + names.map((name) => ROW.replace('>x<', `>${name}<`)).join('');
  let r = 0;
  // Called once for each end of a row, from the top. The first call gives the head, and the next
  // ones count on from 2: the first row of data gets =A2+B2, which is 2 with ones in both.
  const sum = () =>
    r++ ? `<td data-lx-grid-formula="=A${r}+B${r}" data-lx-grid-num="">2</td></tr>` : '<td>sum</td></tr>';
  // The long sheet has 88 rows of 24 columns, 2112 cells. Only the twelve named rows are written
  // in and compared; the other 75 just make it long.
  const rows = isShort
    ? narrow.replaceAll('</tr>', sum)
    : (narrow + ROW.repeat(75)).replaceAll('</tr>', `${'<td>x</td>'.repeat(21)}</tr>`);
  const own = await open(seed + 7000, 300, 100, UNMARKED.replace(/<tr>.*<\/tr>\n/s, rows));
  const typed = new Map<string, string>();
  let isOver = false;
  for (const [who, writer] of people.slice(0, 2).entries()) {
    const next = () => {
      if (isOver) return;
      let col = 0;
      // The writer finds their column by its head before each entry, since it moves: after a
      // column is put in left of both, ben's is no longer 1 but 2.
      while (writer.cellAt(0, col).textContent !== writer.name) col++;
      const row = own(names.length);
      const text = String(2 + own(997));
      typed.set(`${names[row]} ${who}`, text);
      writer.pressCell(writer.cellAt(1 + row, col));
      const keys = [...text, 'Enter'];
      for (const [at, key] of keys.entries()) clock.after(50 * (at + 1), () => writer.press(key));
      // The last key comes after 50 ms for each key, so the next entry starts at least 100 ms
      // behind its Enter.
      clock.after(50 * keys.length + 100 + own(700), next);
    };
    clock.after(own(700), next);
  }
  const [, , third] = people;
  // Three times the third person clicks one of the first two columns and puts one in beside it.
  // About half of these are undone within 800 ms, perhaps while somebody is typing in the column
  // that moves back.
  for (const at of [1500, 4000, 6000]) {
    clock.after(at + own(1000), () => {
      third!.pressCell(third!.cellAt(0, own(2)));
      third!.tell('toolbar:action', { command: own(2) ? 'insertColumnLeft' : 'insertColumnRight' });
      if (own(2)) clock.after(own(800), () => third!.tell('toolbar:undo'));
    });
  }
  await clock.pass(8000);
  isOver = true;
  await clock.pass(20_000);
  const [first, ...shared] = tableOf(room.text);
  const problems = names.flatMap((name, at) => {
    // What is wanted follows the heads as they ended up. With "anna,,ben,name,sum" and a 5 typed
    // by anna for n0, its row has to be "5,,1,n0,6": a column that was put in has no head and
    // stays empty, and an untouched cell keeps its 1.
    const wanted = first!.map((head) => {
      if (head === 'name') return name;
      if (head === 'x') return 'x';
      const texts = [0, 1].map((who) => typed.get(`${name} ${who}`) ?? '1');
      if (head === 'sum') return String(Number(texts[0]) + Number(texts[1]));
      return texts[people.findIndex((one) => one.name === head)] ?? '';
    });
    return String(shared[at]) === String(wanted) ? [] : [`${shared[at]} stands there, not ${wanted}`];
  });
  return [...problems, ...(await close())];
}

test(
  'whoever writes below the data stays in their column, while somebody puts in columns left of it, and deletes some',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const isLong of [false, true])
        for (const pace of ['calm', 'busy', 'wavering'] as const)
          for (const problem of await writeBelowMeanwhile(seed, isLong, pace))
            wrong.push(`SEED=${seed}, ${isLong ? 'long' : 'short'}, ${pace}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** Only while they are calm, each waits for what the other has done. Who wavers takes back many a word, and puts it in again. */
async function writeBelowMeanwhile(
  seed: number,
  isLong: boolean,
  pace: 'calm' | 'busy' | 'wavering',
): Promise<string[]> {
  const isBusy = pace !== 'calm';
  const more = Array.from({ length: isLong ? 21 : 0 }, () => 'x');
  const heads = ['x', 'x', 'ben', 'name', ...more].map((name) => `<td>${name}</td>`).join('');
  const cells = '<td>1</td>'.repeat(4 + more.length);
  const rows = isLong ? 85 : 8;
  const table = `<tr>${heads}</tr>\n${`<tr>${cells}</tr>\n`.repeat(rows - 1)}`;
  const own = await open(seed + 11_000, 300, 100, UNMARKED.replace(/<tr>.*<\/tr>\n/s, table));
  const [anna, ben] = people as [TestWriter, TestWriter];
  const words = ['one', 'two', 'three', 'four', 'five', 'six'];
  // In the calm and busy stories this is his only click. From then on, Enter has to keep him under
  // his own head while columns to the left come and go.
  ben.pressCell(ben.cellAt(rows, 2));
  for (const word of words) {
    // It happens in the middle of a word, or before it is begun.
    const at = own(word.length);
    for (const [place, key] of [...word, 'Enter'].entries()) {
      if (place === at) {
        anna.pressCell(anna.cellAt(0, own(2)));
        // His column starts as number 2. Once deletions have brought it to 0 or 1, she only
        // inserts, so she doesn't delete the column that he is writing in.
        const isFirst = anna.cellAt(0, 0).textContent === 'ben' || anna.cellAt(0, 1).textContent === 'ben';
        const command = isFirst || own(2) ? 'insertColumnLeft' : 'deleteColumn';
        if (own(3)) anna.tell('toolbar:action', { command });
        else anna.tell('toolbar:undo');
        // The largest delays that `open` can draw here are 304 ms for a message and 100 ms in a
        // window, so after 1500 ms a calm ben has her change. Otherwise he types on after less
        // than 300 ms, maybe without it.
        await clock.pass(isBusy ? own(300) : 1500);
      }
      ben.press(key);
      await clock.pass(50);
    }
    await clock.pass(isBusy ? own(300) : 1500);
    if (pace !== 'wavering' || own(2)) continue;
    ben.press('z', { ctrlKey: true });
    await clock.pass(own(400));
    ben.press('y', { ctrlKey: true });
    await clock.pass(own(300));
    // Redo has marked the cell with the word.
    let col = 0;
    while (ben.cellAt(0, col).textContent !== 'ben') col++;
    // Without this click, the next word would go over the one just put back. In the short sheet,
    // "one" stands in row 8, and after it he goes on in row 9.
    ben.pressCell(ben.cellAt(rows + words.indexOf(word) + 1, col));
  }
  await clock.pass(5000);
  const [first, ...shared] = tableOf(room.text);
  // The head is already taken off `shared`, so one row less than `rows` is data: in the short
  // sheet, the words start at index 7.
  const below = shared.slice(rows - 1);
  const wanted = words.map((word) => String(first!.map((head) => (head === 'ben' ? word : ''))));
  const problems = String(below) === String(wanted) ? [] : [`below ${first} stands\n${below.join('\n')}`];
  // A row of data has a 1 under each head and nothing in columns that were put in. A word of ben's
  // that strayed upwards shows here.
  const data = String(first!.map((head) => (head ? '1' : '')));
  const odd = shared.slice(0, rows - 1).filter((row) => String(row) !== data);
  if (odd.length > 0) problems.push(`among the data of ${first} stands ${odd[0]}`);
  return [...problems, ...(await close())];
}

test(
  'what somebody types in a row or column that a colleague deletes is still there, and in its place when she takes that back',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const what of ['Column', 'Row'] as const)
        for (const problem of await deleteMeanwhile(seed, what))
          wrong.push(`SEED=${seed}, ${what}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** He stops as soon as he sees that it is gone. */
async function deleteMeanwhile(seed: number, what: 'Column' | 'Row'): Promise<string[]> {
  const [size, line, isColumn] = [7, 2, what === 'Column'];
  const rows = Array.from({ length: size }, (_, r) =>
    Array.from('abcdefg', (letter) => `<td>${r}${letter}</td>`),
  );
  const table = rows.map((cells) => `<tr>${cells.join('')}</tr>\n`).join('');
  const own = await open(seed + 13_000, 600, 200, UNMARKED.replace(/<tr>.*<\/tr>\n/s, table));
  const [anna, ben] = people as [TestWriter, TestWriter];
  const old = tableOf(room.text);
  const cellOf = (writer: TestWriter, place: number) =>
    isColumn ? writer.cellAt(place, line) : writer.cellAt(line, place);
  // He never writes in the last cell of the line, so its text, "6c" for the column and "2g" for
  // the row, tells whether the line is still there on his screen.
  const last = cellOf(ben, size - 1).textContent;
  const typed: string[] = [];
  const next = () => {
    if (typed.length === size - 1 || cellOf(ben, size - 1).textContent !== last) return;
    const word = `ben${typed.length}`;
    ben.pressCell(cellOf(ben, typed.length));
    typed.push(word);
    for (const key of [...word, isColumn ? 'Enter' : 'Tab']) ben.press(key);
    clock.after(50 + own(500), next);
  };
  clock.after(own(500), next);
  await clock.pass(own(2500));
  anna.pressCell(cellOf(anna, 0));
  // Read just before she deletes. Words that she could see go by her own choice; those that had
  // not reached her screen must be found elsewhere in the sheet.
  const seen = anna.page.document.querySelector('table')!.textContent!;
  anna.tell('toolbar:action', { command: `delete${what}` });
  await clock.pass(8000);
  const left = tableOf(room.text).flat();
  const lost = typed.filter((word) => !seen.includes(word) && !left.includes(word));
  const problems = lost.length > 0 ? [`${lost} went with it`] : [];
  anna.tell('toolbar:undo');
  await clock.pass(8000);
  // After the undo, the old table is wanted with his words laid over the line from its start. With
  // two words typed in a row, that is "ben0,ben1,2c,2d,2e,2f,2g".
  const wanted = old.map((cells, r) =>
    cells.map((cell, c) => ((isColumn ? c : r) === line ? (typed[isColumn ? r : c] ?? cell) : cell)),
  );
  const back = tableOf(room.text);
  if (String(back) !== String(wanted)) problems.push(`then there stands\n${back.join('\n')}`);
  return [...problems, ...(await close())];
}

test(
  'what somebody types is still there when a colleague merges its cells, moves its row or filters it away',
  async () => {
    const wrong: string[] = [];
    for (const seed of SEEDS)
      for (const what of ['merge', 'move', 'filter'] as const)
        for (const problem of await arrangeMeanwhile(seed, what))
          wrong.push(`SEED=${seed}, ${what}: ${problem}`);
    expect(wrong).toEqual([]);
  },
  PATIENCE_MS,
);

/** He goes on in the cells that are still there, and writes over none of his own words. */
async function arrangeMeanwhile(seed: number, what: 'merge' | 'move' | 'filter'): Promise<string[]> {
  const [size, line] = [7, 2];
  const cells = (r: number) => Array.from('abcdefg', (letter) => `<td>${r}${letter}</td>`).join('');
  const table = Array.from({ length: size }, (_, r) => `<tr>${cells(r)}</tr>\n`).join('');
  const own = await open(seed + 15_000, 600, 200, UNMARKED.replace(/<tr>.*<\/tr>\n/s, table));
  const [anna, ben] = people as [TestWriter, TestWriter];
  const typed: string[] = [];
  const next = (col: number) => {
    let row = 0;
    // The row is known by its last cell, "2g", which he doesn't write in. This finds it after a
    // move, and ends his typing if it is no longer on his screen.
    while (row < size && ben.cellAt(row, size - 1).textContent !== `${line}g`) row++;
    if (row === size || col === size - 1) return;
    const cell = ben.cellAt(row, col);
    if (cell.closest('[hidden]')) return;
    // After a merge, several places can lead to one cell. If it holds a word of his, he passes
    // over it, and counts on to the next column.
    if (!cell.textContent!.includes('ben')) {
      const word = `ben${typed.length}`;
      ben.pressCell(cell);
      typed.push(word);
      for (const key of [...word, 'Tab']) ben.press(key);
    }
    clock.after(50 + own(500), () => next(col + 1));
  };
  clock.after(own(500), () => next(0));
  await clock.pass(own(2500));
  if (what === 'filter') {
    anna.pressCell(anna.cellAt(0, size - 1));
    anna.tell('toolbar:action', { command: 'gridFilter', value: '1g,4g' });
  } else if (what === 'move') {
    const head = (row: number) => anna.cellAt(row, 0).parentElement!.querySelector('[data-lxp-row]')!;
    // The row's handle is first pressed and let go in place, then drawn to row 0, 1, 4 or 6, so
    // the row does end up elsewhere.
    anna.drawFrom(head(line), head(line));
    anna.drawFrom(head(line), head([0, 1, 4, 6][own(4)]!));
  } else {
    const col = own(size - 2);
    // The range takes in the line itself and at least two columns, but not the last, by which the
    // row is known. From column 3, it ends at 4 or 5.
    anna.drawFrom(anna.cellAt(line - own(2), col), anna.cellAt(line + own(2), col + 1 + own(size - 2 - col)));
    anna.tell('toolbar:action', { command: 'mergeCells' });
  }
  await clock.pass(8000);
  const problems: string[] = [];
  const check = (when: string) => {
    const rows = tableOf(room.text);
    const lost = typed.filter((word) => !room.text.includes(word));
    const own = rows.filter((row) => row[size - 1] === `${line}g`);
    // Merging joins cells, so there it is enough that no word is lost. Otherwise exactly one row
    // may end with "2g", and his words stand in it from the first column on, in the order typed.
    const isInPlace = what === 'merge' || (own.length === 1 && typed.every((word, at) => own[0]![at] === word));
    if (lost.length > 0 || !isInPlace)
      problems.push(`${when}, without ${lost}, there stands\n${rows.join('\n')}`);
  };
  check('afterwards');
  anna.tell('toolbar:undo');
  await clock.pass(8000);
  check('taken back');
  return [...problems, ...(await close())];
}

/** Answers the chance that rules this story. Messages take up to `slowest` ms, and within a window up to `busiest`. */
async function open(
  seed: number,
  slowest: number,
  busiest: number,
  unmarked = UNMARKED,
): Promise<(below: number) => number> {
  random = randomFrom(seed);
  // The story draws from its own chance, apart from that of the windows. However many numbers
  // these use, the story's next draw stays the same.
  const own = randomFrom(seed + 1000);
  // Odd seeds open a page that has ids already, even ones a page without.
  const page = seed % 2 ? withIds(unmarked) : unmarked;
  room.open(page);
  for (const writer of people) {
    // Each person gets their own limits, so that one may be quick and another slow throughout a
    // story.
    const [slow, busy] = [own(slowest), own(busiest)];
    writer.line.delay = () => 5 + own(slow + 1);
    writer.frameDelay = () => 1 + own(busy + 1);
    writer.openPage(page, 'sheet');
  }
  await clock.pass(3000);
  return own;
}

/** Answers what people see otherwise than it stands in the shared text. */
async function close(): Promise<string[]> {
  const shared = tableOf(room.text);
  const problems: string[] = [];
  for (const writer of people) {
    // A place that the screen doesn't have counts as empty, so it is a problem only where the room
    // has text.
    const shown = shared.map((row, r) => row.map((_, c) => writer.cellAt(r, c)?.textContent ?? ''));
    if (String(shown) !== String(shared)) problems.push(`${writer.name} sees ${shown}, not ${shared}`);
    if (writer.shell.pageText() !== room.text) problems.push(`${writer.name}'s copy differs`);
    writer.shell.closePage();
  }
  // Whatever is still scheduled or under way runs out here, before the next story opens its page
  // in the same windows.
  await clock.pass(15_000);
  return problems;
}

async function play(seed: number): Promise<string[]> {
  const own = await open(seed, 200, 10);
  const typed = new Map<string, string>();
  let isOver = false;
  for (const [who, writer] of people.entries()) {
    const next = () => {
      if (isOver) return;
      // Nobody types in a cell of somebody else's: every third row is theirs, and below the data a column.
      const [row, col] = own(3) ? [1 + who + 3 * own(5), own(3)] : [ROWS + own(8), who];
      // One in three entries of the second column doubles the first cell of its row: in row 4, it
      // is =A5*2.
      const number = col === 1 && own(3) === 0 ? `=A${row + 1}*2` : String(2 + own(997));
      const text = col === 2 ? `${writer.name}${typed.size}` : number;
      writer.fillIn(writer.cellAt(row, col), text);
      typed.set(`${row} ${col}`, text);
      if (IS_TOLD) console.log(clock.now, writer.name, row, col, text);
      clock.after(100 + own(1500), next);
    };
    clock.after(own(500), next);
  }
  await clock.pass(8000);
  isOver = true;
  await clock.pass(20_000);

  if (IS_TOLD)
    console.log(
      tableOf(room.text)
        .map((row) => row.join('|'))
        .join('\n'),
    );
  const problems: string[] = [];
  const shared = tableOf(room.text);
  for (const [place, text] of typed) {
    const [row, col] = place.split(' ').map(Number) as [number, number];
    // The first cell may have changed after the formula was typed, so its value at the end counts.
    // If it is empty, as it can be below the data, it counts as 0 and "0" is wanted.
    const shown = text.startsWith('=') ? String(2 * Number(shared[row]?.[0])) : text;
    if (shared[row]?.[col] !== shown)
      problems.push(`${place} holds "${shared[row]?.[col]}", not "${shown}" (${text})`);
  }
  for (const col of [0, 1]) {
    // Adds up rows 1 to 15, just what the formula names as 2 to 16. Numbers typed below the data
    // don't count.
    const sum = shared.slice(1, ROWS).reduce((all, row) => all + Number(row[col]), 0);
    if (Number(shared[0]![col]) !== sum) problems.push(`the total is ${shared[0]![col]}, not ${sum}`);
  }
  return [...problems, ...(await close())];
}

/** What stands at each place. A merged cell is at all those that it covers. */
function tableOf(html: string): string[][] {
  // The text is parsed afresh, so this shows what the room holds and nothing that a window has
  // drawn.
  const page = new DOMParser().parseFromString(html, 'text/html');
  const rows = Array.from(page.querySelector('table')!.rows, ({ cells }) => [...cells]);
  const { at } = buildGridAddressMap(rows, ({ rowSpan, colSpan }) => ({ rows: rowSpan, cols: colSpan }));
  return at.map((row) => row.map((cell) => cell?.textContent ?? ''));
}
