/*
 * Lets two or three windows write in the same place before they have heard of each other, and
 * checks that words stay whole, apart where they are two, and alike in all windows. `play` makes
 * up such a story from a seed, with letters and deliveries in random order, and answers with what
 * went wrong. The tests behind it each tell one fixed story, mostly through `twoWriters`: changes
 * made between two calls of `exchange` are those that neither side has seen.
 */
import { expect, test, vi } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { seedsToPlay } from '../../../../../../scripts/seeded-random.ts';
import { RoomText } from '../room-text.ts';
import { storyFrom } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

// Several people write in one line, each from the moment when it is still empty for them. However their letters meet, each
// word stays whole, and none is glued to another. `VITE_SEED=17 npx vitest run --project node begun-together` tells one again.
const SEEDS = seedsToPlay(300);

const LINES = [
  '<p data-lumivex-ele-id="line"></p>',
  '<p data-lumivex-ele-id="line"><br></p>',
  '<p data-lumivex-ele-id="line">So </p>',
  '<p data-lumivex-ele-id="line"> so.</p>',
];
/**
 * No two of them share a letter, and none of their first letters is found in the page's tags,
 * except in that of a line break. So a search for what somebody has typed finds their own word.
 */
const WORDS = ['hear', 'wild', 'bump'];

/**
 * Answers with the problems found, none if all went well. The service stands for the room, and
 * each person has a queue of updates in each direction, so that letters can be under way for any
 * length of time.
 */
function play(seed: number): string[] {
  const random = storyFrom(seed);
  const line = LINES[random(LINES.length)]!;
  const page = `<section><p data-lumivex-ele-id="one">one</p>\n${line}\n</section>`;
  const start = line.includes('So ') ? 'So ' : 'line">';
  const service = new Y.Doc();
  service.clientID = 1;
  service.getText(SHARED_TEXT).insert(0, page);
  const people = WORDS.slice(0, 2 + random(2)).map((word) => {
    // The spread below copies only the references: `send` and `deliver` work on the same two
    // arrays.
    const lines = { out: [] as Uint8Array[], in: [] as Uint8Array[] };
    const text = new RoomText({
      send: (update) => lines.out.push(update),
      isSending: () => lines.out.length > 0,
      changed: (now) => {
        person.page = now;
      },
    });
    const person = { ...lines, text, page, word, typed: '' };
    return person;
  });
  service.on('update', (update: Uint8Array, from: unknown) => {
    // The origin is the person whose update was applied in `deliver`. They have those letters
    // already.
    for (const person of people) if (person !== from) person.in.push(update);
  });
  for (const { text } of people) {
    text.open();
    text.seedContent(page);
    text.applyRoomState(Y.encodeStateAsUpdate(service));
  }
  /** Somebody has typed one between two words. */
  let hasSpace = false;
  const type = (person: (typeof people)[number]) => {
    const letter = person.word[person.typed.length];
    if (!letter) return;
    // If the word isn't found, `indexOf` gives -1, and `behind` is one less than the length of
    // what was typed. That is how a torn word is noticed below.
    const behind = person.typed ? person.page.indexOf(person.typed) + person.typed.length : -1;
    const at = person.typed ? behind : person.page.indexOf(start) + start.length;
    if (person.typed && behind < person.typed.length)
      throw new Error(`"${person.typed}" is torn: ${person.page}`);
    // Before a tag or a space, a first letter is put in as it is. With a colleague's "h" at the
    // caret, a "w" makes "w h".
    const isEmpty = /^(?:<|\s)/.test(person.page.slice(at));
    const rest = person.page.slice(at).replace(/^<br>/, '');
    // Who sees the others' letters at the caret begins a word of their own.
    const space = isEmpty || person.typed ? '' : ' ';
    hasSpace ||= space !== '';
    person.page = person.page.slice(0, at) + letter + space + rest;
    person.typed += letter;
    person.text.updateContent(person.page);
  };
  const deliver = (person: (typeof people)[number]) => {
    // At most one update moves at a time, the oldest of its queue, so each window's letters arrive
    // in the order in which they were written.
    const update = random(2) ? person.out.shift() : undefined;
    const arrived = update ? undefined : person.in.shift();
    if (update) Y.applyUpdate(service, update, person);
    if (arrived) person.text.applyUpdate([arrived]);
  };
  try {
    for (let step = 0; step < 60; step++) {
      const person = people[random(people.length)]!;
      // Two steps of three deliver and one types, so some letters are seen in time and others are
      // not.
      if (random(3)) deliver(person);
      else type(person);
    }
    // Whoever isn't done types the rest without hearing from anybody in between. Only then are the
    // queues emptied, since the pages can be compared only when nothing is under way.
    for (const person of people) while (person.typed !== person.word) type(person);
    while (people.some((person) => person.out.length + person.in.length > 0)) people.forEach(deliver);
  } catch (error) {
    // A torn word counts as a problem of this seed, and the other seeds are still played.
    return [String(error)];
  }
  const text = service.getText(SHARED_TEXT).toString();
  if (SEEDS.length === 1) console.log(text);
  // Tags become spaces, so words of different paragraphs aren't read as one. Sorted, the words may
  // stand in any order, but "hearwild" or a torn "he" differs from what was typed.
  const words = text.replace(/<[^>]*>/g, ' ').match(/[^\s.]+/g)!;
  const written = words.filter((word) => !['one', 'So', 'so'].includes(word)).sort();
  const all = people.map(({ word }) => word).sort();
  return [
    ...people.flatMap((person, who) => (person.page === text ? [] : [`page ${who} differs`])),
    ...(written.join(' ') === all.join(' ') ? [] : [`they wrote "${written.join(' ')}"`]),
    // Each of their windows would take one of them away again.
    ...(!hasSpace && /\w {2,}\w/.test(text) ? ['two spaces between two words'] : []),
  ];
}

test('whoever begins in the same place as others keeps their word whole, beside the other words', () => {
  const wrong = SEEDS.flatMap((seed) => play(seed).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});

test.each([[['able', 'unable', 'able', 'disable']], [['sail', 'sails', 'mainsails', 'sails', 'topsails']]])(
  'whoever has read a word can write on in it: %s',
  (steps) => {
    const service = new Y.Doc();
    service.getText(SHARED_TEXT).insert(0, '<p></p>');
    const windows = [0, 1].map(() => {
      const sent: Uint8Array[] = [];
      const text = new RoomText({ send: (update) => sent.push(update), isSending: () => false, changed() {} });
      text.open();
      text.applyRoomState(Y.encodeStateAsUpdate(service));
      return { sent, text };
    });
    for (const [at, step] of steps.entries()) {
      // Steps 0 and 3 are written by the second window, the others by the first. So "dis" comes
      // from the window that had only read how "un" came and went in the same place.
      const [writer, reader] = at % 3 ? windows : windows.toReversed();
      writer!.text.updateContent(`<p>${step}</p>`);
      for (const update of writer!.sent.splice(0)) {
        Y.applyUpdate(service, update);
        reader!.text.applyUpdate([update]);
      }
      // A space that the reader wrongly put into the word would reach the service this way, and
      // fail the comparison below.
      for (const update of reader!.sent.splice(0)) Y.applyUpdate(service, update);
    }
    expect(service.getText(SHARED_TEXT).toString()).toBe(`<p>${steps.at(-1)}</p>`);
  },
);

test.each([
  ['<br>Ada', '<br>Dear Ada'],
  ['<br><br>', '<br>Dear'],
  ['<br>', '<br>Dear'],
])(
  'whoever writes in the second line of "%s" keeps the empty first one, though a colleague is there',
  (before, after) => {
    const { write, exchange, shared, shown } = twoWriters('<p data-lumivex-ele-id="1">one</p>');
    const pages = [before, after].map((words) => `<p data-lumivex-ele-id="1">${words}</p>`);
    for (const page of pages) {
      write(0, page);
      // The colleague takes in each page before the next is written, and may not answer by moving
      // the word to the first line or by taking away the break.
      exchange();
    }
    expect([shared(), ...shown]).toEqual(Array(3).fill(pages[1]));
  },
);

test.each([
  ['Milk and', 'Milk and cream '],
  ['Milk', 'Milk cream '],
])(
  'whoever begins a word in front of one that a colleague deletes at that moment has it apart from what stays: "%s"',
  (left, both) => {
    const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
    const { write, exchange, shared, shown } = twoWriters(line('Milk and eggs'));
    write(0, line('Milk and c eggs'));
    write(1, line(left));
    exchange();
    // The first "c" of the page is the one typed, as there is none in the tag.
    write(0, shown[0]!.replace('c', 'cream'));
    exchange();
    // The space at the end was typed behind the "c". The one in front of "eggs" went with the
    // deletion, so another had to be put in before "cream".
    expect([shared(), ...shown]).toEqual(Array(3).fill(line(both)));
  },
);

test('whoever replaces a word leaves whole the one that a colleague is writing right in front of it', () => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  // Yjs orders letters put in the same place by client ids, which it draws at random: a single
  // round might pass by luck.
  for (let times = 0; times < 8; times++) {
    const { write, exchange, shared, shown } = twoWriters(line('We walk home'));
    write(0, line('We quwalk home'));
    exchange();
    write(1, line('We qurun home'));
    write(0, line('We quicwalk home'));
    write(0, line('We quickwalk home'));
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(line('We quickrun home')));
  }
});

test('whoever makes one word of two that a colleague has just typed has one', () => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  const { write, exchange, shared, shown } = twoWriters(line('We go'));
  write(1, line('We go any way'));
  exchange();
  // Only a space is taken away here, and that is meant: nothing may put it back between "any" and
  // "way".
  write(0, line('We go anyway'));
  exchange();
  expect([shared(), ...shown]).toEqual(Array(3).fill(line('We go anyway')));
});

test.each([
  ['still typing', 0],
  ['in the middle of, cut off for a while,', 20_000],
])('whoever begins a word behind one that a colleague is %s leaves that whole', (_, later) => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  // Only the date is faked, so that the second case can let 20 seconds pass between the
  // colleague's letters and the new word without waiting.
  vi.useFakeTimers({ now: 0, toFake: ['Date'] });
  // Which of two comes first is left to chance otherwise.
  for (let times = 0; times < 8; times++) {
    const { write, exchange, shared } = twoWriters(line('We need'));
    write(0, line('We need bre'));
    exchange();
    vi.setSystemTime(Date.now() + later);
    write(1, line('We need bre '));
    // Both go on behind the same "e", one with "ad" and the other with a space and "m". In the
    // wrong order, that would read "bre mad".
    write(0, line('We need bread'));
    write(1, line('We need bre m'));
    exchange();
    expect(shared()).toBe(line('We need bread m'));
  }
  vi.useRealTimers();
});

test('whoever ends a word and presses Enter at once has it whole, though a colleague has begun another behind it', () => {
  const line = (words: string) => `<p data-lumivex-ele-id="1">${words}</p>`;
  for (let times = 0; times < 8; times++) {
    const { write, exchange, shared } = twoWriters(line('We'));
    // A space at the end of a line is another one, and goes with the next letter.
    for (const words of ['We&nbsp;', 'We wa']) write(0, line(words));
    exchange();
    write(1, line('We wa f'));
    write(0, `${line('We walk')}<p data-lumivex-ele-id="2"><br></p>`);
    exchange();
    // Where the "f" ends up is left open, as the line below is new. Only "walk" has to be whole in
    // the first line.
    expect(shared()).toMatch(/>We walk(?: f)?</);
  }
});
