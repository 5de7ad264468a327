import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { RoomText } from './room-text.ts';
import { storyFrom } from './test-people.ts';

// Two people fill in cells of a table, and a third sorts its rows up and down. In the end each row stands there once, with what
// was typed in it last. In a long sheet only the rows have ids, and in the file of one that nobody has changed yet not even they.
// `VITE_SEED=17 npx vitest run --project node sorting-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(200);
/** Somebody’s value is left between others that go elsewhere, and the rows around them are sorted again. */
if (SEEDS.length === 200) SEEDS.push(20328);

const ID = 'data-lumivex-ele-id';
const NAMES = [3, 1, 5, 2, 4, 6];
const row = (name: number, at: number) =>
  `<tr ${ID}="r${at}">${[0, 1, 2].map((c) => `<td ${ID}="r${at}-${c}">${c < 2 ? '1' : `n${name}`}</td>`).join('')}</tr>`;
const SMALL = `<section ${ID}="s" data-lx-sheet-tab=""><table ${ID}="t" data-lx-grid=""><tbody ${ID}="b">${NAMES.map(row).join('\n')}\n</tbody></table></section>\n`;
/** In the last column stands twice the first one, and each row names its own place. */
const FORMULAS = SMALL.replace(
  /(?<=(r\d)-2">n\d<\/td>)/g,
  (_, id) => `<td ${ID}="${id}-3" data-lx-grid-formula="=A${Number(id[1]) + 1}*2">2</td>`,
);
/** Some take the place of a formula while its result changes. */
const OVERWRITTEN = `${FORMULAS}\n`;
const FORMULA = / data-lx-grid-formula="[^"]*"/;
const LONG = SMALL.replace(/(?<=<td) [^>]*/g, '');
const UNCHANGED = LONG.replace(/(?<=<t(?:r|body)) [^>]*/g, '');

/** Others are told of a cell at once; the page's text comes later. */
type Cell = [name: number, c: number, words: string];

class Person {
  page = '';
  /** The page as it was handed over, while it holds cells of others whose text hasn't come. */
  ahead: string | null = null;
  unstored = 0;
  readonly out: (Uint8Array | Cell)[] = [];
  readonly in: (Uint8Array | Cell | 'stored')[] = [];
  readonly text = new RoomText({
    send: (update) => {
      this.unstored++;
      this.out.push(update);
    },
    isSending: () => this.unstored > 0,
    changed: (text) => {
      this.page = text;
      this.ahead = null;
    },
    withIds: (text) => (text === UNCHANGED ? LONG : text),
  });
  fill(name: number, c: number, words: string): void {
    this.show(name, c, words);
    this.out.push([name, c, words]);
    this.handOver();
  }
  hear(cell: Cell): void {
    this.show(...cell);
    this.ahead = this.page;
  }
  handOver(): void {
    this.text.updateContent(this.page, this.ahead);
    if (this.ahead !== null) this.ahead = this.page;
  }
  show(name: number, c: number, words: string): void {
    const rows = this.page.split('</tr>');
    const at = rows.findIndex((row) => row.includes(`>n${name}<`));
    if (at < 0) return;
    const cells = rows[at]!.split('</td>');
    cells[c] = cells[c]!.replace(/[^>]*$/, words);
    if (c === 3) cells[3] = cells[3]!.replace(FORMULA, '');
    if (c === 0 && cells[3]?.match(FORMULA)) cells[3] = cells[3].replace(/[^>]*$/, String(2 * Number(words)));
    rows[at] = cells.join('</td>');
    this.page = rows.join('</tr>');
  }
  sort(isDown: boolean): void {
    const rows = [...this.page.matchAll(/<tr.*?<\/tr>/gs)].map(([row]) => row);
    const nameOf = (row: string) => Number(/n(\d+)/.exec(row)?.[1] ?? 0);
    const sorted = rows.toSorted((a, b) => (nameOf(a) - nameOf(b)) * (isDown ? -1 : 1));
    let place = 0;
    this.page = this.page.replace(/<tr.*?<\/tr>/gs, () =>
      sorted[place++]!.replace(/(?<="=A)\d+/, String(place)),
    );
    this.handOver();
  }
}

function play(seed: number, file: string): string[] {
  const random = storyFrom(seed);
  const doc = new Y.Doc();
  doc.clientID = 1;
  doc.getText(SHARED_TEXT).insert(0, file);
  const people = [new Person(), new Person(), new Person()];
  doc.on('update', (update: Uint8Array, from: unknown) => {
    for (const person of people) if (person !== from) person.in.push(update);
  });
  for (const person of people) {
    const { text } = person;
    text.open();
    text.seedContent(file);
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
    person.page = file === UNCHANGED ? LONG : file;
  }
  const deliver = (person: Person, outwards: boolean) => {
    if (outwards && person.out.length) {
      const sent = person.out.shift()!;
      if (Array.isArray(sent)) {
        for (const other of people) if (other !== person) other.in.push(sent);
        return;
      }
      Y.applyUpdate(doc, sent, person);
      person.in.push('stored');
      return;
    }
    const message = person.in.shift();
    if (message === 'stored') person.unstored--;
    else if (Array.isArray(message)) person.hear(message);
    else if (message) person.text.applyUpdate([message]);
  };
  const typed = new Map<string, string>();
  let left = 20;
  let isDown = false;
  while (left > 0 || people.some((person) => person.out.length || person.in.length)) {
    const who = random(3);
    if (random(8) === 0 && left-- > 0) {
      if (who === 2) people[2]!.sort((isDown = !isDown));
      else {
        const [name, words] = [1 + random(6), String(100 + random(900))];
        const c = who === 1 && file === OVERWRITTEN && random(2) ? 3 : who;
        people[who]!.fill(name, c, words);
        typed.set(`${name} ${c}`, words);
      }
    } else deliver(people[who]!, random(2) === 0);
  }
  const text = doc.getText(SHARED_TEXT).toString();
  if (SEEDS.length === 1) console.log(text);
  const rows = [...text.matchAll(/<tr.*?<\/tr>/gs)].map(([row]) =>
    [...row.matchAll(/<td([^>]*)>([^<]*)/g)].map(([, tag, words]) => (FORMULA.test(tag!) ? '=' : words)),
  );
  const last = (name: number) =>
    [FORMULAS, OVERWRITTEN].includes(file) ? [typed.get(`${name} 3`) ?? '='] : [];
  const wanted = [1, 2, 3, 4, 5, 6].map((name) =>
    String([typed.get(`${name} 0`) ?? 1, typed.get(`${name} 1`) ?? 1, `n${name}`, ...last(name)]),
  );
  const got = rows.map(String).toSorted((a, b) => Number(/n(.)/.exec(a)?.[1]) - Number(/n(.)/.exec(b)?.[1]));
  return [
    ...(got.join(' / ') === wanted.join(' / ') ? [] : [`${got.join(' / ')} not ${wanted.join(' / ')}`]),
    ...people.flatMap(({ page }, who) => (page === text ? [] : [`page ${who} differs`])),
  ];
}

test.each([
  ['a table', SMALL],
  ['a table with formulas', FORMULAS],
  ['a table whose formulas are typed over', OVERWRITTEN],
  ['a long sheet', LONG],
  ['a long sheet that nobody has changed yet', UNCHANGED],
])('whoever sorts %s in which others write, each word stays in its row', (_, file) => {
  const wrong = SEEDS.flatMap((seed) => play(seed, file).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
