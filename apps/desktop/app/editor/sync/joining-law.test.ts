import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

// One person writes lines at the end of a paragraph, a second joins the next paragraph to it, and a third is writing there.
// However their changes meet, no word is left outside the paragraphs.
// `VITE_SEED=17 npx vitest run --project node joining-law` tells one story again.
const SEED = Number(process.env.VITE_SEED);
const seeds = SEED ? [SEED] : Array.from({ length: 150 }, (_, at) => at + 1);

type Random = (below: number) => number;

function randomFrom(seed: number): Random {
  let state = seed * 2654435761 + 1;
  return (below) => {
    state = Math.imul(state ^ (state >>> 15), state | 1);
    state ^= state + Math.imul(state ^ (state >>> 7), state | 61);
    return ((state ^ (state >>> 14)) >>> 0) % below;
  };
}

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const PAGE = `<section>\n${['one', 'two', 'six', 'ten'].map((word) => paragraph(word, `base ${word}`)).join('\n')}\n</section>`;

class Person {
  page = PAGE;
  unstored = 0;
  /** Messages on their way, in order. */
  readonly out: Uint8Array[] = [];
  readonly in: (Uint8Array | 'stored')[] = [];
  readonly text = new RoomText({
    send: (update) => {
      this.unstored++;
      this.out.push(update);
    },
    isSending: () => this.unstored > 0,
    changed: (text) => {
      this.page = text;
    },
  });

  write(change: (page: string) => string): void {
    this.page = change(this.page);
    this.text.updateContent(this.page);
  }
}

function play(seed: number): string[] {
  const random = randomFrom(seed);
  const doc = new Y.Doc();
  doc.clientID = 1;
  doc.getText(SHARED_TEXT).insert(0, PAGE);
  const people = [new Person(), new Person(), new Person()];
  doc.on('update', (update: Uint8Array, from: unknown) => {
    for (const person of people) if (person !== from) person.in.push(update);
  });
  for (const { text } of people) {
    text.open();
    text.seedContent(PAGE);
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
  }
  const deliver = (person: Person, outwards: boolean) => {
    if (outwards && person.out.length) {
      Y.applyUpdate(doc, person.out.shift()!, person);
      person.in.push('stored');
      return;
    }
    const message = person.in.shift();
    if (message === 'stored') person.unstored--;
    else if (message) person.text.applyUpdate([message]);
  };

  const [ada, ben, cleo] = people as [Person, Person, Person];
  let line = 'two';
  const lines = [...'alpha|beta|gamma'];
  const inside = [...' delta'];
  const steps = [
    () => {
      const key = lines.shift();
      const next = `new${lines.length}`;
      const end = new RegExp(`(<p data-lumivex-ele-id="${line}">[^<]*)</p>`);
      if (!key || !end.test(ada.page)) return;
      ada.write((page) =>
        page.replace(end, `$1${key === '|' ? `</p>\n${paragraph(next, '')}` : `${key}</p>`}`),
      );
      if (key === '|') line = next;
    },
    () => ben.write((page) => page.replace(/<\/p>\s*<p data-lumivex-ele-id="six">/, '')),
    () => {
      const key = inside.shift();
      if (key) cleo.write((page) => page.replace(/base six[ a-z]*?(?=<)/, (words) => words + key));
    },
  ];
  const joinAt = 5 + random(20);
  for (let step = 0; step < 80; step++) {
    if (step === joinAt) steps[1]!();
    else if (random(3) === 0) steps[random(2) * 2]!();
    else deliver(people[random(3)]!, random(2) === 0);
  }
  while (people.some((person) => person.out.length || person.in.length)) {
    for (const person of people) deliver(person, random(2) === 0);
  }
  const text = doc.getText(SHARED_TEXT).toString();
  if (SEED) console.log(text);
  // A paragraph needs no end where the next one begins.
  const loose = text.replace(/<p [^<]*(?:<\/p>|(?=<))|<\/?section>/g, '').trim();
  return [
    ...people.flatMap(({ page }, who) => (page === text ? [] : [`page ${who} differs`])),
    ...(loose ? [`outside any paragraph: "${loose}"`] : []),
  ];
}

test('whoever joins paragraphs below somebody who writes, no word is left outside the paragraphs', () => {
  const wrong = seeds.flatMap((seed) => play(seed).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
