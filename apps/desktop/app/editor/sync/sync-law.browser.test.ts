import { expect, test } from 'vitest';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { type Random, randomFrom } from '../../../../../scripts/seeded-random.ts';
import { construct, type SourceDocument } from '../../page-copy/source-document.ts';
import { beforeChange } from '../../page-copy/source-text.ts';
import { pageText } from '../../page-copy/write-page.ts';
import type { SyncClient } from './sync-client.ts';
import type { SyncSocket } from './sync-socket.ts';

// Stories of three people on one page: they write, delete and format, go on while they are cut off, and what was on its
// way is lost with the connection. Whatever happens, all end with one text, and every word that nobody took away is in
// it once. `VITE_SEED=17 npx vitest run --project browser sync-law` plays one story again.

let random: Random;

// Documents number their authors by chance, and whose change comes first where two meet depends on it.
crypto.getRandomValues = ((values: Uint32Array) => values.fill(0).map(() => random(2 ** 32))) as never;
const Y = await import('yjs');
const { createSyncClient } = await import('./sync-client.ts');

/** The service's part: it keeps the document and passes changes on, in order, as far as the lines are up. */
class Room {
  readonly doc = new Y.Doc();
  readonly lines = new Set<Line>();

  constructor(text: string) {
    this.doc.getText(SHARED_TEXT).insert(0, text);
    this.doc.on('update', (update: Uint8Array, from: unknown) => {
      for (const line of this.lines) if (line !== from) line.incoming.push(['yjs:update', update]);
    });
  }

  get text(): string {
    return this.doc.getText(SHARED_TEXT).toString();
  }

  take(line: Line, event: string, payload: { update: string }, stored?: () => void): void {
    if (event === 'page:join') {
      this.lines.add(line);
      line.incoming.push(['yjs:sync', Y.encodeStateAsUpdate(this.doc)]);
    } else if (event === 'yjs:update') {
      Y.applyUpdate(this.doc, Uint8Array.fromBase64(payload.update), line);
      line.incoming.push(stored!);
    }
  }
}

/** A line that delivers only when the story says so. */
class Line {
  connected = false;
  incoming: ([string, Uint8Array] | (() => void))[] = [];
  outgoing: [string, { update: string }, (() => void)?][] = [];
  readonly #room: Room;
  readonly #hearers = new Map<string, (payload?: unknown) => void>();

  constructor(room: Room) {
    this.#room = room;
  }

  on(event: string, hear: (payload?: unknown) => void): this {
    const before = this.#hearers.get(event);
    this.#hearers.set(event, (payload) => {
      before?.(payload);
      hear(payload);
    });
    return this;
  }

  emit(event: string, payload: { update: string }, stored?: () => void): this {
    this.outgoing.push([event, payload, stored]);
    return this;
  }

  connect(): void {
    this.connected = true;
    this.#hearers.get('connect')?.();
  }

  disconnect(): void {
    this.connected = false;
    this.incoming = [];
    this.outgoing = [];
    this.#room.lines.delete(this);
    this.#hearers.get('disconnect')?.('transport close');
  }

  /** One message of the direction that has one; false when nothing is on its way. */
  deliver(outwards: boolean): boolean {
    if (outwards && this.outgoing.length > 0) {
      this.#room.take(this, ...this.outgoing.shift()!);
      return true;
    }
    const message = this.incoming.shift();
    if (typeof message === 'function') message();
    else if (message) this.#hearers.get(message[0])?.({ update: message[1].toBase64() });
    return message !== undefined || this.outgoing.length > 0;
  }
}

/** One person's window: the shell's copy of the page, changed as the frame's edits change it. */
class Person {
  copy: SourceDocument;
  readonly line: Line;
  readonly client: SyncClient;

  constructor(room: Room) {
    this.copy = construct(room.text);
    this.line = new Line(room);
    // On a clock that stands still, nothing takes long.
    this.client = createSyncClient(
      () => this.line as unknown as SyncSocket,
      () => 0,
    );
    this.client.connectSync({
      getReseedContent: () => this.page,
      onRemoteContentChange: (text) => (this.copy = construct(text)),
    });
    this.client.joinPageRoom({ pageId: 'p' });
    this.client.seedContent(this.page);
  }

  get page(): string {
    return pageText(this.copy);
  }

  write(change: (doc: Document) => void): void {
    beforeChange(this.copy.doc);
    change(this.copy.doc);
    this.client.updateContent(this.page);
  }
}

const WORDS = ['one', 'two', 'six', 'ten'];
const MARKED = `<!doctype html>
<title>Page</title>
<body ${ELEMENT_ID_ATTR}="b">
<section ${ELEMENT_ID_ATTR}="s">
${WORDS.map((word, at) => (at % 2 ? `<h2 ${ELEMENT_ID_ATTR}="${word}">${word}</h2>` : `<p ${ELEMENT_ID_ATTR}="${word}">${word}</p>`)).join('\n')}
</section>
`;
/** As many files are: each window gives the elements the same ids with its first change. */
const UNMARKED = MARKED.replace(new RegExp(` ${ELEMENT_ID_ATTR}="[^"]*"`, 'g'), '');

interface Story {
  room: Room;
  people: Person[];
  written: Set<string>;
  taken: Set<string>;
}

/** Makes one change, as an editor would, and notes the words that come and go. */
function edit(doc: Document, word: string, { written, taken }: Story): void {
  const blocks = [...doc.querySelectorAll('p, h2')];
  const block = blocks[random(blocks.length || 1)];
  if (!block) return;
  const texts = textsIn(block);
  const text = texts[random(texts.length || 1)];
  const kind = random(12);
  if (kind === 0) {
    for (const gone of wordsIn(block)) taken.add(gone);
    block.remove();
  } else if (kind === 1) {
    const other = doc.createElement(block.localName === 'p' ? 'h2' : 'p');
    for (const { name, value } of block.attributes) other.setAttribute(name, value);
    other.append(...block.childNodes);
    block.replaceWith(other);
  } else if (kind === 2 && text) {
    const bold = doc.createElement('b');
    text.replaceWith(bold);
    bold.append(text);
    bold.setAttribute(ELEMENT_ID_ATTR, word);
  } else if (kind < 5) {
    written.add(word);
    const next = doc.createElement('p');
    next.setAttribute(ELEMENT_ID_ATTR, word);
    next.append(word);
    block.after('\n', next);
  } else {
    written.add(word);
    if (text) text.data = random(2) ? `${word} ${text.data}` : `${text.data} ${word}`;
    else block.append(word);
  }
}

function textsIn(block: Element): Text[] {
  const walker = block.ownerDocument.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  return texts;
}

function wordsIn(node: Node): string[] {
  return node.textContent?.match(/[abc]\d+|one|two|six|ten|\w+/g) ?? [];
}

function play(seed: number): Story {
  random = randomFrom(seed);
  const room = new Room(seed % 2 ? MARKED : UNMARKED);
  const people = [0, 1, 2].map(() => new Person(room));
  const story: Story = { room, people, written: new Set(), taken: new Set() };
  for (const { line } of people) line.connect();
  while (people.some(({ line }) => line.deliver(true)));
  for (let step = 0; step < 120; step++) {
    const who = random(people.length);
    const { line } = people[who]!;
    const kind = random(20);
    if (kind < 7) people[who]!.write((doc) => edit(doc, `${'abc'[who]}${step}`, story));
    else if (kind < 18) line.deliver(random(2) === 0);
    else if (line.connected) line.disconnect();
    else line.connect();
  }
  for (const { line } of people) if (!line.connected) line.connect();
  while (people.some(({ line }) => line.deliver(true)));
  for (const { client } of people) client.disconnectSync();
  return story;
}

/** What is wrong with the end of a story, as its readers would see it. */
function problemsOf({ room, people, written, taken }: Story): string[] {
  const { body } = new DOMParser().parseFromString(room.text, 'text/html');
  const words = wordsIn(body);
  const count = (word: string) => words.filter((one) => one === word).length;
  const ids = [...body.querySelectorAll(`[${ELEMENT_ID_ATTR}]`)].map((el) => el.getAttribute(ELEMENT_ID_ATTR)!);
  return [
    ...people.flatMap(({ page }, who) => (page === room.text ? [] : [`page ${who} differs`])),
    ...[...written].flatMap((word) =>
      taken.has(word) || count(word) === 1 ? [] : [`${word} ${count(word)} times`],
    ),
    ...words
      .filter((word) => !written.has(word) && !WORDS.includes(word))
      .map((word) => `"${word}" is no word`),
    ...ids.flatMap((id, at) => (ids.indexOf(id) === at ? [] : [`${id} twice`])),
    ...[...body.querySelectorAll('h2 p, h2 h2')].map((el) => `${el.textContent} in a heading`),
  ];
}

const SEED = Number(import.meta.env.VITE_SEED);
const seeds = SEED ? [SEED] : Array.from({ length: 150 }, (_, seed) => seed + 1);

test('whoever is cut off and whatever is lost on the way, everybody ends with all words, once', () => {
  if (SEED) console.log(play(SEED).room.text);
  const wrong = seeds.flatMap((seed) => problemsOf(play(seed)).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
