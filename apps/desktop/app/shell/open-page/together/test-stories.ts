// For tests: stories of two and three people in one page, each with a real page frame and a real shell. They type, split
// and join paragraphs, delete, move tabs and slides, and take back what they did, while messages take their time.
import { type Random, randomFrom, toldAgainBy } from '../../../../../../scripts/seeded-random.ts';
import { TestClock } from './test-clock.ts';
import { TestLine, TestRoom } from './test-room.ts';
import { TestWriter } from './test-writer.ts';

export type Kind = 'doc' | 'deck' | 'web';

export const room = new TestRoom();
export const clock = new TestClock();
export const writers: TestWriter[] = [];
/** Documents number their authors by chance, and whose change comes first where two meet depends on it. */
let chance = randomFrom(0);

export async function openWindows(): Promise<void> {
  const opening = ['anna', 'ben', 'cleo'].map((name) =>
    TestWriter.open(name, clock, new TestLine(room, clock), () => chance(2 ** 32) / 2 ** 32),
  );
  const wait = setInterval(() => void clock.pass(50), 20);
  writers.push(...(await Promise.all(opening)));
  clearInterval(wait);
  for (const { line } of writers) line.connect();
  await clock.pass(1000);
}

const ID = / data-lumivex-ele-id="[^"]*"/g;

/** How long a message takes depends on when it is sent, so one more of them changes nothing for the others. */
function delays(seed: number, least: number, more: number): () => number {
  const start = clock.now;
  return () => least + randomFrom(seed + Math.floor((clock.now - start) / 50))(more + 1);
}

/** A page that holds more than paragraphs, and what people do there besides. */
export interface StoryPage {
  /** What stands in the text. */
  parts(story: Story): string[];
  /** In which they write. */
  blocks: string;
  often: Partial<Record<Act, number>>;
  acts: Record<string, { often: number; play(turn: Turn): void }>;
  /** What is wrong with the page in the end. */
  problemsOf(body: Element): string[];
}

/** One thing that somebody does. */
export interface Turn {
  writer: TestWriter;
  story: Story;
  /** Notes the words that this takes away. */
  taking(what: string, act: () => void): void;
  /** Others may be in the middle of a word there. */
  catching(el: Element): void;
}

export class Story {
  readonly random: Random;
  readonly kind: Kind;
  /** Words that stand in the page or have been begun, and those that somebody has taken away. */
  readonly written = new Set<string>();
  readonly taken = new Set<string>();
  /** Words that were just being written in what somebody else deleted: they had seen a part of each. */
  readonly caught = new Set<string>();
  readonly begun = new Map<string, number>();
  /** The whole words between which each person writes. */
  readonly gaps = new Map<string, string[]>();
  readonly log: string[] = [];
  readonly problems: string[] = [];
  isOver = false;
  acts: string[] = [];
  holds: StoryPage | null = null;
  /** What the scripts of the page do when it loads. */
  runScripts: ((writer: TestWriter) => void) | null = null;
  nextId = 1;
  /** What stands between two paragraphs. */
  readonly #gap: string;

  constructor(seed: number, kind: Kind, isSetIn = false) {
    this.random = randomFrom(seed);
    this.kind = kind;
    // As people and programs write their pages: set in, some with blank lines.
    this.#gap = isSetIn ? (seed % 3 === 1 ? '\n\n    ' : '\n    ') : '\n';
  }

  pick<T>(from: readonly T[]): T {
    return from[this.random(from.length)]!;
  }

  newWord(name: string): string {
    const word = `${name}${this.written.size}q`;
    this.written.add(word);
    this.begun.set(word, clock.now);
    return word;
  }

  note(writer: TestWriter, what: string): void {
    this.log.push(`${Math.round(clock.now)} ${writer.name} ${what}`);
  }

  /** Page and text are those of a document, or of a web page. A deck is given its slides. */
  around(parts: readonly string[]): string {
    const text = parts.join(this.#gap);
    const inner = {
      doc: `<article data-lx-doc data-lx-visual="doc@v1" data-lumivex-ele-id="root">\n<section data-lx-doc-tab data-lx-doc-tab-title="T1" data-lumivex-ele-id="t1">\n${text}\n</section>\n</article>`,
      deck: `<div data-lumivex-presentation data-lx-visual="presentation@v1" data-lumivex-ele-id="root">\n${text}\n</div>`,
      web: `<main data-lumivex-ele-id="t1">\n${text}\n</main>`,
    }[this.kind];
    return `<!doctype html>\n<html data-lumivex-ele-id="h">\n<head>\n<title>Page</title>\n</head>\n<body data-lumivex-ele-id="b">\n${inner}\n</body>\n</html>\n`;
  }

  page(): string {
    if (this.holds) return this.around(this.holds.parts(this));
    let id = 0;
    const paragraph = () => {
      const words = Array.from({ length: 1 + this.random(3) }, () => this.newWord('base'));
      return `<p data-lumivex-ele-id="p${++id}">${words.join(' ')}</p>`;
    };
    const paragraphs = () => Array.from({ length: 2 + this.random(3) }, paragraph).join(this.#gap);
    const part = {
      doc: (n: number) =>
        `<section data-lx-doc-tab data-lx-doc-tab-title="T${n}" data-lumivex-ele-id="t${n}">\n${paragraphs()}\n</section>`,
      deck: (n: number) =>
        `<section data-lumivex-slide="${n}" data-lumivex-canvas data-lumivex-ele-id="t${n}">\n<div data-lumivex-box data-lumivex-ele-id="b${n}">${paragraphs()}</div>\n</section>`,
      web: (n: number) => `<main data-lumivex-ele-id="t${n}">\n${paragraphs()}\n</main>`,
    }[this.kind];
    const parts = Array.from({ length: this.kind === 'web' ? 1 : 3 }, (_, n) => part(n + 1)).join('\n');
    const whole = {
      doc: `<article data-lx-doc data-lx-visual="doc@v1" data-lumivex-ele-id="root">\n${parts}\n</article>`,
      deck: `<div data-lumivex-presentation data-lx-visual="presentation@v1" data-lumivex-ele-id="root">\n${parts}\n</div>`,
      web: parts,
    }[this.kind];
    return `<!doctype html>\n<html data-lumivex-ele-id="h">\n<head>\n<title>Page</title>\n</head>\n<body data-lumivex-ele-id="b">\n${whole}\n</body>\n</html>\n`;
  }
}

export type Act =
  'type' | 'split' | 'join' | 'delete' | 'show' | 'movePart' | 'moveBlock' | 'deletePart' | 'undo' | 'rest';
/** How often people do what. */
const ACTS: Record<Act, number> = {
  type: 8,
  split: 3,
  join: 3,
  delete: 2,
  show: 2,
  movePart: 1,
  // In documents and decks, paragraphs can't be dragged.
  moveBlock: 0,
  deletePart: 1,
  undo: 3,
  rest: 3,
};

/** What a person does, and after each key how long it takes until the next one. */
function* hand(writer: TestWriter, story: Story): Generator<number> {
  const { document } = writer.page;
  const { random } = story;
  const idOf = (el: Element | undefined) => el?.getAttribute('data-lumivex-ele-id');
  const taking = (what: string, act: () => void) => {
    const before = wordsOf(document.body.textContent!);
    act();
    const left = new Set(wordsOf(document.body.textContent!));
    const gone = before.filter((word) => !left.has(word));
    for (const word of gone) story.taken.add(word);
    story.note(writer, `${what}: ${gone.join(' ') || '-'}`);
    return gone;
  };
  const catching = (id: string | null | undefined) => {
    for (const { page } of writers) {
      const text = page.document.querySelector(`[data-lumivex-ele-id="${id}"]`)?.textContent ?? '';
      for (const [word, at] of story.begun) {
        if (clock.now - at < 3000 && text.includes(word.slice(0, 1)) && !word.startsWith(writer.name)) {
          const begun = [...word].findLastIndex((_, end) => text.includes(word.slice(0, end + 1)));
          if (begun >= 0) story.caught.add(word);
        }
      }
    }
  };
  function* key(name: string): Generator<number> {
    writer.press(name);
    yield 30 + random(120);
  }
  while (!story.isOver) {
    // Nobody can press what has no height: a paragraph from which others have just taken everything.
    const blocks = [...document.querySelectorAll<HTMLElement>(story.holds?.blocks ?? 'p')].filter(
      (p) => p.checkVisibility() && p.offsetHeight > 0,
    );
    const parts = [...document.querySelectorAll('[data-lx-doc-tab], [data-lumivex-slide]')];
    const block = blocks.length ? story.pick(blocks) : undefined;
    const act = story.pick(story.acts);
    const rail = story.kind === 'deck' ? 'deck' : 'tabs';
    const index = random(parts.length || 1);
    if (act === 'rest' || !block) yield 500 + random(2500);
    else if (act === 'type' || act === 'split') {
      const text = block.textContent!;
      const gaps = [0, text.length, ...[...text.matchAll(/\s/g)].map(({ index }) => index + 1)];
      const taken = [...story.gaps].flatMap(([name, words]) => (name === writer.name ? [] : words));
      const isFree = (gap: number) => !wordsBeside(text, gap, idOf(block)).some((word) => taken.includes(word));
      const at = story.pick(gaps.filter((gap) => isBetweenWords(text, gap) && isFree(gap)));
      if (at === undefined) {
        yield 100;
        continue;
      }
      story.gaps.set(writer.name, wordsBeside(text, at, idOf(block)));
      writer.writeAt(block, at);
      story.note(writer, `goes to ${idOf(block)} at ${at}`);
      for (let words = 1 + random(3); words > 0; words--) {
        const word = story.newWord(writer.name);
        story.note(writer, `types ${word}`);
        for (const letter of ` ${word} `) yield* key(letter);
        if (act === 'split') {
          story.note(writer, 'presses Enter');
          yield* key('Enter');
        }
      }
    } else if (act === 'join') {
      writer.writeAt(block, 0);
      story.note(writer, `joins ${idOf(block)}`);
      yield* key('Backspace');
    } else if (act === 'delete' && blocks.length > 2) {
      catching(idOf(block));
      taking(`deletes ${idOf(block)}`, () =>
        writer.tell('toolbar:action', {
          command: 'deleteSingleElement',
          value: `[data-lumivex-ele-id="${idOf(block)}"]`,
        }),
      );
      yield 200 + random(400);
    } else if (act === 'show' && parts.length) {
      story.note(writer, `shows ${idOf(parts[index])}`);
      showPart(writer, story.kind, index);
      yield 200 + random(400);
    } else if (act === 'movePart' && parts.length > 1) {
      const value = random(parts.length);
      story.note(writer, `moves ${idOf(parts[index])} to ${value}`);
      writer.tell('rail:op', { rail, kind: 'move', index, value });
      yield 200 + random(400);
    } else if (act === 'moveBlock') {
      const other = story.pick(blocks);
      const isBehind = random(2) === 1;
      story.note(writer, `drags ${idOf(block)} ${isBehind ? 'behind' : 'before'} ${idOf(other)}`);
      writer.drag(block, other, isBehind);
      yield 200 + random(400);
    } else if (act === 'deletePart' && parts.length) {
      catching(idOf(parts[index]));
      taking(`deletes ${idOf(parts[index])}`, () => writer.tell('rail:op', { rail, kind: 'delete', index }));
      yield 200 + random(400);
    } else if (act === 'undo') {
      const gone = taking('undoes', () => writer.press('z', { ctrlKey: true }));
      // A word was begun before something else was done: that part of it is another step.
      for (const word of gone) story.caught.add(word);
      yield 200 + random(400);
      // Where two words meet, the page may cut one, until the shared text tells it better.
      const others = gone.filter(
        (word) => !word.startsWith(writer.name) && !document.body.textContent!.includes(word),
      );
      if (others.length) story.problems.push(`${writer.name} undid ${others.join(' ')}`);
    } else if (story.holds?.acts[act]) {
      story.holds.acts[act].play({ writer, story, taking, catching: (el) => catching(idOf(el)) });
      yield 200 + random(400);
    } else yield 50;
  }
}

export function* typing(writer: TestWriter, words: string, story: Story): Generator<number> {
  for (const letter of words) {
    story.note(writer, letter);
    writer.press(letter);
    yield 30 + story.random(150);
  }
}

/** Somebody begins to write these words at one of the places in a line. */
export function writeIn(
  writer: TestWriter,
  line: HTMLElement,
  places: readonly number[],
  words: readonly string[],
  story: Story,
): void {
  const at = story.pick(places);
  writer.writeAt(line, at);
  const isAtEnd = /^(?:\s|$)/.test(line.textContent!.slice(at));
  follow(typing(writer, isAtEnd ? ` ${words.join(' ')}` : `${words.join(' ')} `, story));
}

/** Does one step after the other, with the time between them that each asks for. */
export function follow(steps: Iterator<number>): void {
  const { value, done } = steps.next();
  if (!done) clock.after(value, () => follow(steps));
}

export function showPart(writer: TestWriter, kind: Kind, index: number): void {
  writer.tell('rail:op', { rail: kind === 'deck' ? 'deck' : 'tabs', kind: 'goto', index });
}

/** Two people who begin in the very same gap, before either sees the other's letters, would write through each other. */
function wordsBeside(text: string, at: number, block: unknown): string[] {
  const before = wordsOf(text.slice(0, at)).at(-1) ?? `start of ${block}`;
  const after = wordsOf(text.slice(at))[0] ?? `end of ${block}`;
  return [`${before} |`, `| ${after}`];
}

/** Nobody goes into a word that somebody else is just writing. */
function isBetweenWords(text: string, at: number): boolean {
  const isWhole = (word = '') => !word.replace(WORD, '');
  return isWhole(text.slice(0, at).match(/\S+(?=\s*$)/)?.[0]) && isWhole(text.slice(at).match(/\S+/)?.[0]);
}

const WORD = /(?:anna|ben|cleo|base)\d+q/g;

export function wordsOf(text: string): string[] {
  return text.match(WORD) ?? [];
}

/** Two people write, or as many as `crowd` says. */
export async function play(
  seed: number,
  kind: Kind,
  crowd = 3,
  isSetIn = false,
  holds: StoryPage | null = null,
): Promise<Story> {
  const story = new Story(seed, kind, isSetIn);
  story.holds = holds;
  const often = holds?.often ?? (kind === 'web' ? { ...ACTS, moveBlock: 2 } : ACTS);
  const more = Object.entries(holds?.acts ?? {}).map(([act, { often }]) => [act, often] as const);
  story.acts = [...Object.entries(often), ...more].flatMap(([act, times]) =>
    Array.from({ length: times }, () => act),
  );
  const people = writers.slice(0, story.random(3) ? 2 : crowd);
  // Many files have no element ids before somebody changes them.
  const html = seed % 2 ? story.page() : story.page().replace(ID, '');
  await openFor(people, story, seed, html);
  for (const writer of people) {
    const steps = hand(writer, story);
    clock.after(story.random(500), () => follow(steps));
  }
  // In every second story the page is renamed meanwhile. Their windows learn of it one after the other.
  if (seed % 2 === 0) {
    for (const [at, writer] of people.entries()) {
      clock.after(1000 + randomFrom(seed + at)(4000), () => {
        story.note(writer, 'hears the new name');
        writer.shell.renamePage();
      });
    }
  }
  await clock.pass(6000);
  story.isOver = true;
  await clock.pass(6000);

  const inRoom = readForAll(people, story);
  const words = wordsOf(inRoom);
  for (const word of story.written) {
    const count = words.filter((one) => one === word).length;
    if (count > 1 || (count === 0 && !story.taken.has(word) && !story.caught.has(word)))
      story.problems.push(`${word} ${count} times`);
  }
  const shared = new DOMParser().parseFromString(room.text, 'text/html');
  story.problems.push(...(holds?.problemsOf(shared.body) ?? []));
  story.log.push('START', html, 'END', room.text);
  const torn = inRoom.replace(WORD, ' ').match(/\S+/g) ?? [];
  const isCaught = (part: string) => [...story.caught].some((word) => word.includes(part));
  if (!torn.every(isCaught)) story.problems.push(`torn: ${torn.join(' ')}`);
  await closePages();
  return story;
}

/** All begin to write in one empty line, each before they can know of the others. Each word stays whole, and stands alone. */
export async function beginInOneLine(seed: number): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2 + story.random(2));
  const line = '<p data-lumivex-ele-id="line"><br></p>';
  const lines = [line, line.replace('<br>', 'base0q&nbsp;'), line.replace('<br>', '&nbsp;base0q')];
  const html = story.page().replace('</p>', `</p>\n${story.pick(lines)}`);
  await openFor(people, story, seed, html);
  // They may even begin with the same letters.
  const words = seed % 2 ? ['sonne', 'sofa', 'sommer'].slice(0, people.length) : people.map(({ name }) => name);
  for (const [who, writer] of people.entries()) {
    const block = writer.page.document.querySelector<HTMLElement>('[data-lumivex-ele-id="line"]')!;
    writer.writeAt(block, block.textContent!.startsWith('base') ? block.textContent!.length : 0);
    const letters = typing(writer, words[who]!, story);
    clock.after(story.random(600), () => follow(letters));
  }
  await clock.pass(8000);
  const inRoom = readForAll(people, story);
  story.log.push('START', html, 'END', room.text);
  const written = inRoom.split(/\s+/).filter((word) => !/^base\d+q$/.test(word));
  if (written.sort().join(' ') !== words.sort().join(' '))
    story.problems.push(`they wrote: ${written.join(' ')}`);
  await closePages();
  return story;
}

/** Anna writes a line, and Ben begins at its end, mostly in the middle of a word of hers that he sees grow. Each word stays whole. */
export async function beginBehind(seed: number): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const html = story.page().replace('</p>', '</p>\n<p data-lumivex-ele-id="line"><br></p>');
  await openFor(people, story, seed, html);
  const lines = people.map(
    ({ page }) => page.document.querySelector<HTMLElement>('[data-lumivex-ele-id="line"]')!,
  );
  const words = ['koro, zimarel, sunet varikon dola mesipar', 'puzake givir visokun pumen'];
  const [anna, ben] = people;
  anna.writeAt(lines[0]!, 0);
  follow(typing(anna, words[0]!, story));
  // Some wait before they begin, with the caret there.
  const [wait, rest] = [300 + story.random(3000), story.random(2) * story.random(1500)];
  clock.after(wait, () => ben.writeAt(lines[1]!, lines[1]!.textContent!.length));
  clock.after(wait + rest, () => follow(typing(ben, ` ${words[1]}${story.pick(['', ' '])}`, story)));
  await clock.pass(12_000);
  const inRoom = readForAll(people, story);
  story.log.push('START', html, 'END', room.text);
  const written = inRoom.split(/\s+/).filter((word) => !/^base\d+q$/.test(word));
  if (written.toSorted().join(' ') !== words.join(' ').split(' ').sort().join(' '))
    story.problems.push(`they wrote: ${written.join(' ')}`);
  await closePages();
  return story;
}

/**
 * Anna writes with an input method, and Ben is at work in the same paragraph: he types, parts and joins it, deletes words and takes back
 * what he did.
 */
export async function composeBeside(seed: number, kind: Kind): Promise<Story> {
  const story = new Story(seed, kind);
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const line = (id: string, words: number) =>
    `<p data-lumivex-ele-id="${id}">${Array.from({ length: words }, () => story.newWord('base')).join(' ')}</p>`;
  const html = story.around([line('above', 2), line('line', 6), line('below', 2)]);
  await openFor(people, story, seed, html);
  const gapsIn = (text: string) =>
    [...text.matchAll(/(?<=q)[\s\u00a0]+(?=base)/g)].map(({ index }) => index + 1);
  const place = story.pick(gapsIn(lineOf(anna, 'line').textContent!).slice(1, -1));
  const beside = lineOf(anna, 'line').textContent!.slice(place).split(' ')[0]!;
  anna.writeAt(lineOf(anna, 'line'), place);
  function* composing(): Generator<number> {
    for (let n = 0; n < 6; n++) {
      const word = story.newWord('anna');
      const stages = story.random(2) ? ['k', 'ka', 'kan', 'kana'] : [1, 3, 4].map((end) => word.slice(0, end));
      story.note(anna, `composes ${word}`);
      for (const stage of stages) {
        anna.compose(stage);
        yield 60 + story.random(story.random(4) ? 250 : 2500);
      }
      anna.compose(word, true);
      yield 50 + story.random(200);
      anna.press(' ');
      yield 50 + story.random(400);
    }
    story.isOver = true;
  }
  const taking = (what: string, act: () => void) => {
    const words = () => wordsOf(ben.page.document.body.textContent!);
    const before = words();
    act();
    const gone = before.filter((word) => !words().includes(word));
    for (const word of gone) story.taken.add(word);
    story.note(ben, `${what}: ${gone.join(' ') || '-'}`);
  };
  function* working(): Generator<number> {
    while (!story.isOver) {
      const lines = [...ben.page.document.querySelectorAll('p')];
      const text = (el: Element) => el.textContent!;
      // Where she writes, he leaves her words alone.
      const el = lines.find((each) => text(each).includes(beside)) ?? lines[1]!;
      const gaps = gapsIn(text(el)).filter((gap) => !text(el).slice(gap).startsWith(beside));
      const at = gaps.length ? story.pick(gaps) : 0;
      const act = story.pick(['type', 'type', 'part', 'join', 'delete', 'undo']);
      if (act === 'type') {
        const word = story.newWord('ben');
        story.note(ben, `types ${word} at ${at}`);
        ben.writeAt(el, at);
        for (const letter of `${word} `) {
          ben.press(letter);
          yield 40 + story.random(120);
        }
      } else if (act === 'part' && at) {
        story.note(ben, `presses Enter at ${at}`);
        ben.writeAt(el, at);
        ben.press('Enter');
      } else if (act === 'join' && el !== lines[0]) {
        story.note(ben, 'joins');
        ben.writeAt(el, 0);
        ben.press('Backspace');
      } else if (act === 'delete' && at) {
        const length =
          text(el)
            .slice(at)
            .match(/^base\d+q\s*/)?.[0].length ?? 0;
        ben.writeAt(el, at + length);
        taking('deletes', () => {
          for (let n = 0; n < length; n++) ben.press('Backspace');
        });
      } else if (act === 'undo') taking('undoes', () => ben.press('z', { ctrlKey: true }));
      yield 200 + story.random(900);
    }
  }
  clock.after(100, () => follow(composing()));
  clock.after(story.random(800), () => follow(working()));
  await clock.pass(25_000);
  story.isOver = true;
  await clock.pass(8000);
  const inRoom = readForAll(people, story);
  const words = wordsOf(inRoom);
  for (const word of story.written) {
    const count = words.filter((one) => one === word).length;
    if (count > 1 || (count === 0 && !story.taken.has(word))) story.problems.push(`${word} ${count} times`);
    if (word.startsWith('anna') && count !== 1) story.problems.push(`her ${word} ${count} times`);
  }
  const torn = inRoom.replace(WORD, ' ').match(/\S+/g) ?? [];
  if (torn.length) story.problems.push(`torn: ${torn.join(' ')}`);
  story.log.push('START', html, 'END', room.text);
  await closePages();
  return story;
}

const LIST =
  '<ul data-lumivex-ele-id="list"><li data-lumivex-ele-id="first">alpha one</li><li data-lumivex-ele-id="second">bravo two</li><li data-lumivex-ele-id="third">gamma three</li></ul>';

/** What Anna deletes, and how: a whole element, or all that she has selected. */
const DELETED = {
  'a line': { html: '<p data-lumivex-ele-id="second">Zebras walk home</p>', element: 'second' },
  'the words of a line': {
    html: '<p data-lumivex-ele-id="second">Zebras walk home</p>',
    from: 'second',
    to: 'second',
  },
  'a list': { html: LIST, element: 'list' },
  'a point': { html: LIST, element: 'second' },
  'all points': { html: LIST, from: 'first', to: 'third' },
};

export type Deleted = keyof typeof DELETED;

/** Anna deletes what Ben is writing in, takes that back, deletes it again and takes it back again. All words stand there once then. */
export async function deleteBeside(seed: number, what: Deleted): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const { html: deleted, ...place } = DELETED[what];
  const html = story.page().replace('</p>', `</p>\n${deleted}`);
  await openFor(people, story, seed, html);
  const old = wordsIn(lineOf(anna, 'element' in place ? place.element : place.from).parentElement!);

  const typed = ['fox', 'quick', 'brown', 'horse'];
  const line = lineOf(ben, 'second');
  writeIn(ben, line, [0, line.textContent!.indexOf(' ') + 1, line.textContent!.length], typed, story);
  await clock.pass(100 + story.random(1800));

  story.note(anna, `deletes ${what}`);
  if ('element' in place) {
    const value = `[data-lumivex-ele-id="${place.element}"]`;
    anna.tell('toolbar:action', { command: 'deleteSingleElement', value });
  } else {
    const [first, last] = [lineOf(anna, place.from), lineOf(anna, place.to)];
    anna.writeAt(first, 0);
    anna.page.getSelection()!.setBaseAndExtent(first, 0, last, last.childNodes.length);
    anna.press('Backspace');
  }
  await clock.pass(story.pick([600, 6000]));
  for (const key of ['z', 'y', 'z']) {
    anna.press(key, { ctrlKey: true });
    await clock.pass(6000);
    const words = wordsIn(anna.page.document.body);
    story.note(anna, `${key}: ${words.join(' ')}`);
    const wanted = key === 'z' ? [...old, ...typed] : typed.slice(-1);
    const wrong = wanted.filter((word) => words.filter((one) => one === word).length !== 1);
    const torn = words.filter((word) => ![...old, ...typed, ...story.written].includes(word));
    if (wrong.length + torn.length > 0) story.problems.push(`after ${key}: ${words.join(' ')}`);
  }
  readForAll(people, story);
  await closePages();
  return story;
}

/** Ben adds rows to a table and fills them in, while Anna puts in columns, and takes some back. Each word stands under its heading. */
export async function fillWhileWidened(seed: number): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const heads = ['one', 'two', 'three'];
  let id = 0;
  const mark = () => `data-lumivex-ele-id="c${++id}"`;
  const row = (words: readonly string[]) =>
    `<tr ${mark()}>${words.map((word) => `<td ${mark()}>${word}</td>`).join('')}</tr>`;
  const rows = [row(heads), row(['1', '2', '3']), row(['4', '5', '6'])].join('\n');
  const html = story.around([
    '<p>alpha</p>',
    `<table ${mark()}><tbody ${mark()}>${rows}</tbody></table>`,
    '<p>end</p>',
  ]);
  await openFor(people, story, seed, html);
  const rowsOf = ({ page }: TestWriter) => [...page.document.querySelector('table')!.rows];
  const change = (writer: TestWriter, command: string, cell: Element) => {
    const target = `[data-lumivex-ele-id="${cell.getAttribute('data-lumivex-ele-id')}"]`;
    writer.tell('toolbar:action', { command, target });
    story.note(writer, command);
  };
  const words = new Map<string, string>();
  let isOver = false;
  function* fill(): Generator<number> {
    for (let n = 0; n < 5; n++) {
      change(ben, 'insertRowBelow', rowsOf(ben).at(-1)!.cells[0]!);
      yield 50 + story.random(400);
      for (const head of heads) {
        const [first, last] = [rowsOf(ben)[0]!, rowsOf(ben).at(-1)!];
        const at = [...first.cells].findIndex(({ textContent }) => textContent === head);
        const word = `${head}${n}`;
        words.set(word, head);
        ben.writeAt(last.cells[at]!, 0);
        yield* typing(ben, word, story);
      }
    }
    isOver = true;
  }
  function* widen(): Generator<number> {
    while (!isOver) {
      const cells = [...rowsOf(anna)[0]!.cells];
      const empty = cells.find(({ textContent }) => !heads.includes(textContent!));
      if (empty && story.random(2)) change(anna, 'deleteColumn', empty);
      else change(anna, story.pick(['insertColumnLeft', 'insertColumnRight']), story.pick(cells));
      yield 300 + story.random(900);
      if (story.random(4)) continue;
      anna.press('z', { ctrlKey: true });
      yield 300;
    }
  }
  clock.after(story.random(500), () => follow(fill()));
  clock.after(story.random(1500), () => follow(widen()));
  await clock.pass(25_000);
  readForAll(people, story);
  const table = new DOMParser().parseFromString(room.text, 'text/html').querySelector('table')!;
  const shown = Array.from(table.rows, ({ cells }) => Array.from(cells, (cell) => cell.textContent!.trim()));
  for (const [word, head] of words) {
    const places = shown.flatMap((row) => row.flatMap((text, at) => (text === word ? [shown[0]![at]!] : [])));
    if (String(places) !== head) story.problems.push(`${word} stands under "${places}"`);
  }
  story.log.push('START', html, 'END', shown.map((row) => row.join('|')).join('\n'));
  await closePages();
  return story;
}

/** Tells a story for each seed. Answers what was wrong, with the line that tells it again. */
export async function playAll(
  seeds: readonly number[],
  tell: (seed: number) => Promise<Story>,
): Promise<string[]> {
  const wrong: string[] = [];
  for (const seed of seeds) {
    const { problems, log } = await tell(seed);
    if (seeds.length === 1) console.log(log.join('\n'));
    if (problems.length) wrong.push([...problems, toldAgainBy(seed)].join('\n'));
  }
  return wrong;
}

/** Anna and Ben have a document of these lines open, which go by their ids. */
export async function openLines(
  seed: number,
  lines: Readonly<Record<string, string>>,
): Promise<{ story: Story; people: TestWriter[]; anna: TestWriter; ben: TestWriter; html: string }> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2);
  const [anna, ben] = people as [TestWriter, TestWriter];
  const html = story.around(
    Object.entries(lines).map(([id, words]) => `<p data-lumivex-ele-id="${id}">${words}</p>`),
  );
  await openFor(people, story, seed, html);
  return { story, people, anna, ben, html };
}

/** Ben writes on in one of the words of a line, and Anna writes over all of it as she sees it. */
export async function beginOver(seed: number) {
  const old = 'Nothing at all';
  const { story, people, anna, ben } = await openLines(seed, { above: 'alpha', line: old, below: 'gamma' });
  const place = story.pick([old.length, old.length, 'Nothing'.length, 'Nothing at'.length]);
  const his = story.pick(['ways', 'ways fox', 'ways fox quick brown']);
  ben.writeAt(lineOf(ben, 'line'), place);
  follow(typing(ben, his, story));
  await clock.pass(story.random(1500));
  anna.writeAt(lineOf(anna, 'line'), 0);
  const text = lineOf(anna, 'line').firstChild as Text;
  const seen = text.data;
  anna.page.getSelection()!.setBaseAndExtent(text, 0, text, text.length);
  const hers = story.pick(['Gone', 'None of it', 'Other words']);
  follow(typing(anna, hers, story));
  return { story, people, anna, old, place, his, seen, hers };
}

/** What the room holds between the first line and the last one. */
export function wordsBetween(): string[] {
  const page = new DOMParser().parseFromString(room.text, 'text/html');
  return wordsIn(page.querySelector('section')!).slice(1, -1);
}

export function lineOf({ page }: TestWriter, id: string): HTMLElement {
  return page.document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
}

/** Word by word, as the lines say them. */
export function wordsIn(el: Element): string[] {
  const lines = 'p, li, h2, td';
  const own = (line: Element) => {
    const words = line.cloneNode(true) as Element;
    // A point may hold others.
    for (const inner of words.querySelectorAll(lines)) inner.remove();
    return words.textContent;
  };
  const words = Array.from(el.querySelectorAll(lines), own).join(' ');
  return words.match(/[^\s\u200b]+/g) ?? [];
}

export async function openFor(
  people: readonly TestWriter[],
  story: Story,
  seed: number,
  html: string,
): Promise<void> {
  chance = randomFrom(seed);
  room.open(html);
  for (const writer of writers) {
    const slow = people.includes(writer) ? story.random(300) : 0;
    writer.line.delay = delays(story.random(2 ** 20), 5, slow);
    writer.frameDelay = delays(story.random(2 ** 20), 1, 20);
  }
  for (const writer of people) writer.openPage(html, story.kind, () => story.runScripts?.(writer));
  await clock.pass(500);
  for (const writer of people) showPart(writer, story.kind, 0);
  await clock.pass(500);
}

/** The words in the room, which everybody is to see. */
export function readForAll(people: readonly TestWriter[], story: Story): string {
  const inRoom = readPage(new DOMParser().parseFromString(room.text, 'text/html'));
  for (const writer of people) {
    const shown = readPage(writer.page.document);
    if (shown !== inRoom) story.problems.push(`${writer.name}'s page differs:\n${shown}\n--\n${inRoom}`);
    if (writer.shell.pageText() !== room.text) story.problems.push(`${writer.name}'s copy differs`);
  }
  return inRoom;
}

export async function closePages(): Promise<void> {
  for (const writer of writers) writer.shell.closePage();
  // Whatever of this story still waits would be part of the next one.
  await clock.pass(15_000);
}

/** The words, paragraph by paragraph. */
function readPage(page: Document): string {
  const body = page.body.cloneNode(true) as HTMLElement;
  // It says the headings once more.
  for (const contents of body.querySelectorAll('nav')) contents.remove();
  // An empty box of a slide asks for words.
  for (const box of body.querySelectorAll('[data-lxp-was]'))
    for (const p of box.querySelectorAll('p'))
      if (p.textContent === box.getAttribute('data-lxp-was')) p.textContent = '';
  const lines = [...body.querySelectorAll('p')].map((p) => p.textContent!.replace(/[\s\u200b]+/g, ' ').trim());
  const loose = body.cloneNode(true) as HTMLElement;
  for (const el of loose.querySelectorAll('p, [data-veskarune-overlay], style, script')) el.remove();
  return [...lines, loose.textContent!.replace(/[\s\u200b]+/g, ' ').trim()].filter(Boolean).join('\n');
}
