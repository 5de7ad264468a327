import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { randomFrom, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { RoomText } from './room-text.ts';

// Three people write down a column each, below the data of a sheet. Whoever comes first to a row makes it, and several may do
// so at once. In the end each word stands once in its row; and at no time does anybody see a row twice. In a long sheet only the
// rows have ids.
// `VITE_SEED=17 npx vitest run --project node same-rows-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(200);

const ID = 'data-lumivex-ele-id';
const row = (r: number, isLong = false) =>
  `<tr ${ID}="t-${r}">${[0, 1, 2].map((c) => (isLong ? '<td></td>' : `<td ${ID}="t-${r}-${c}"></td>`)).join('')}</tr>`;
const pageOf = (isLong = false) =>
  `<section data-lx-sheet-tab=""><table ${ID}="t" data-lx-grid=""><tbody>${row(0, isLong)}\n</tbody></table></section>\n`;
const ROWS = 4;

interface Story {
  isLong?: boolean;
  /** What is typed reaches the others' copies ahead of the page's text, as an operation. */
  isTold?: boolean;
  /** Windows hand over what was typed in several rows at once. */
  isBusy?: boolean;
}

interface Told {
  r: number;
  c: number;
  word: string;
  /** How many rows were there, if this is a new one. */
  from: number | null;
}

class Person {
  readonly name: string;
  page: string;
  readonly story: Story;
  /** The page as it was when this person last handed it over, with what others have told of ahead of its text. */
  ahead: string | null = null;
  unstored = 0;
  /** Messages on their way, in order. */
  readonly out: (Uint8Array | Told)[] = [];
  readonly in: (Uint8Array | Told | 'stored')[] = [];
  readonly problems: string[] = [];
  readonly text = new RoomText({
    send: (update) => {
      this.unstored++;
      this.out.push(update);
    },
    isSending: () => this.unstored > 0,
    changed: (text) => {
      this.page = text;
      this.ahead = null;
      const ids = Array.from(text.matchAll(/<tr [^">]*"([^"]*)"/g), ([, id]) => id);
      if (new Set(ids).size < ids.length) this.problems.push(`${this.name} sees rows ${ids}`);
      const loose = /<\/tr>\s*[^<\s][^<]*/.exec(text)?.[0];
      if (loose) this.problems.push(`${this.name} sees ${loose} between two rows`);
    },
  });

  constructor(name: string, story: Story) {
    this.name = name;
    this.story = story;
    this.page = pageOf(story.isLong);
  }

  get rows(): number {
    return this.page.match(/<tr /g)!.length;
  }

  has(r: number): boolean {
    return this.page.includes(`<tr ${ID}="t-${r}">`);
  }

  write(r: number, c: number): void {
    const told = { r, c, word: `${this.name}${r}`, from: this.has(r) ? null : this.rows };
    if (this.story.isTold) this.out.push(told);
    this.put(told);
    if (!this.story.isBusy) this.handOver();
  }

  handOver(): void {
    if (this.page === this.ahead) return;
    this.text.updateContent(this.page, this.ahead);
    if (this.ahead !== null) this.ahead = this.page;
  }

  hear(message: Uint8Array | Told): void {
    this.handOver();
    if (message instanceof Uint8Array) this.text.applyUpdate([message]);
    // Otherwise the page's text brings it.
    else if (message.from === null ? this.has(message.r) : this.rows >= message.from) {
      this.put(message);
      this.ahead = this.page;
    }
  }

  put({ r, c, word }: Told): void {
    if (!this.has(r)) this.page = this.page.replace('</tbody>', `${row(r, this.story.isLong)}</tbody>`);
    const cells = new RegExp(`<tr ${ID}="t-${r}">(?:<td[^>]*>[^<]*</td>){${c}}<td[^>]*>`);
    this.page = this.page.replace(cells, (before) => before + word);
  }
}

function play(seed: number, story: Story): string[] {
  const random = randomFrom(seed);
  const doc = new Y.Doc();
  doc.clientID = 1;
  doc.getText(SHARED_TEXT).insert(0, pageOf(story.isLong));
  const people = ['ada', 'ben', 'cleo'].map((name) => new Person(name, story));
  doc.on('update', (update: Uint8Array, from: unknown) => {
    for (const person of people) if (person !== from) person.in.push(update);
  });
  for (const { text } of people) {
    text.open();
    text.seedContent(pageOf(story.isLong));
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
  }
  const deliver = (person: Person, outwards: boolean) => {
    const sent = outwards ? person.out.shift() : undefined;
    if (sent instanceof Uint8Array) {
      Y.applyUpdate(doc, sent, person);
      person.in.push('stored');
    } else if (sent) for (const other of people) if (other !== person) other.in.push(sent);
    if (sent) return;
    const message = person.in.shift();
    if (message === 'stored') person.unstored--;
    else if (message) person.hear(message);
  };
  const next = [1, 1, 1];
  const isOver = () => {
    if (people.every((person) => !person.out.length && !person.in.length))
      for (const person of people) person.handOver();
    return next.every((r) => r > ROWS) && people.every((person) => !person.out.length && !person.in.length);
  };
  while (!isOver()) {
    const who = random(3);
    if (random(4) === 0 && next[who]! <= ROWS) people[who]!.write(next[who]!++, who);
    else if (story.isBusy && random(4) === 0) people[who]!.handOver();
    else deliver(people[who]!, random(2) === 0);
  }
  const text = doc.getText(SHARED_TEXT).toString();
  if (SEEDS.length === 1) console.log(text);
  const rows = [...text.matchAll(/<tr.*?<\/tr>/gs)].map(([row]) =>
    [...row.matchAll(/<td[^>]*>([^<]*)/g)].map(([, words]) => words).join(),
  );
  const wanted = Array.from({ length: ROWS }, (_, at) => people.map(({ name }) => `${name}${at + 1}`).join());
  return [
    ...(rows.slice(1).join(' / ') === wanted.join(' / ') ? [] : [rows.slice(1).join(' / ')]),
    ...people.flatMap(({ name, page, problems }) => [
      ...problems,
      ...(page === text ? [] : [`${name}'s page differs`]),
    ]),
  ];
}

test.each<[string, Story]>([
  ['a sheet', {}],
  ['a long sheet', { isLong: true }],
  ['a sheet, several in one go', { isBusy: true }],
  ['a long sheet, several in one go', { isLong: true, isBusy: true }],
  ['a long sheet, and is heard of ahead of the page’s text', { isLong: true, isTold: true }],
  ['a long sheet, and is heard of ahead of several in one go', { isLong: true, isTold: true, isBusy: true }],
])('whoever makes the same rows of %s, each word stands once in its row', (_, story) => {
  const wrong = SEEDS.flatMap((seed) => play(seed, story).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong.slice(0, 20)).toEqual([]);
});
