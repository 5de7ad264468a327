/*
 * Sets three people to move, join, part, delete and type at once, and checks what they end up
 * with. Each has a page and messages waiting on the way out and in; deliver passes these on one at
 * a time and exchange the rest, so a test decides what somebody knows when they write. Some tests
 * draw their stories from seeds, above all through play, which lists what went wrong; others
 * follow fixed steps. They end by counting words, and many also compare the pages with the shared
 * text. The last one calls leaveMoved directly on a document of its own.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { leaveMoved } from './mending/own-words.ts';
import { PageMemory } from './page-memory.ts';
import { meet as meetIn, type Person, storyFrom } from './test-people.ts';

// One person moves tabs and blocks while others write in them, join and delete their paragraphs. In the end all have one text,
// in which every word that nobody took away stands once, and nothing that was taken away comes back.
// `VITE_SEED=17 npx vitest run --project node moving-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(300);
/**
 * A seed that is played alone tells its story on the console; with several seeds it stays quiet.
 */
const tell = SEEDS.length === 1 ? console.log : undefined;

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
/**
 * Each word of the page is there once, as tab 2 gives its third paragraph base23 word23. So a
 * count shows what was lost or doubled, and where it came from.
 */
const tab = (at: number) =>
  `<section data-lumivex-ele-id="t${at}">\n${[1, 2, 3, 4].map((n) => paragraph(`${at}-${n}`, `base${at}${n} word${at}${n} `)).join('\n')}\n</section>`;
const PAGE = `<article data-lumivex-ele-id="root">\n${[1, 2, 3].map(tab).join('\n')}\n</article>`;
/**
 * Finds paragraphs with an id, an end tag and no other tag inside. One that holds a line break
 * element or lacks its end is passed over.
 */
const PARAGRAPH = /<p data-lumivex-ele-id="([^"]*)">[^<]*<\/p>/g;
const TAB = /<section data-lumivex-ele-id="(t\d)">.*?<\/section>/gs;

/** Three people on the page, and the service between them. */
const meet = (page = PAGE) => meetIn(['ada', 'ben', 'cleo'], page, tell);

/**
 * Tells one story and returns its problems, an empty list when there are none. The choices come
 * from the seed, which is why a problem is reported together with it.
 */
function play(seed: number, areCutOff = false): string[] {
  const random = storyFrom(seed);
  // For an empty list random is still asked for one of 1, and the element read is undefined, which
  // move and change take as nothing to do.
  const pick = <T>(from: readonly T[]): T | undefined => from[random(from.length || 1)];
  const { people, deliver, exchange, shared, cutOff, comeBack } = meet();
  const turnLine = (person: Person) => (person.isOnline ? cutOff : comeBack)(person);
  const [ada, ...others] = people as [Person, Person, Person];
  const written: string[] = [];
  const taken = new Set<string>();
  /** Whoever moves a paragraph has it in hand: it stays, though somebody else deletes it at that moment. */
  const held = new Set<string>();
  const move = () => {
    const isTab = random(2) === 0;
    const all = [...ada.page.matchAll(isTab ? TAB : PARAGRAPH)].map(([markup]) => markup);
    const [one, other] = [pick(all), pick(all)];
    if (!one || !other || one === other) return;
    const without = withoutIt(ada.page, one);
    // The target is looked up once the block is out. A function as replacement keeps dollar signs
    // in the markup from being read as patterns.
    const next = without.replace(other, () => (random(2) ? `${one}\n${other}` : `${other}\n${one}`));
    // To move one of two neighbours is to move the other.
    const isBehind = (page: string, block: string) => page.indexOf(one) < page.indexOf(block);
    // The blocks with which the moved one has changed sides. 1-1 put behind 1-2 passes that one
    // alone, which is the same as 1-2 put in front of 1-1, so the words of both are held. Put
    // behind 1-3 it passes two, and no further words are added for them.
    const passed = all.filter((block) => isBehind(ada.page, block) !== isBehind(next, block));
    if (!isTab)
      for (const word of wordsOf(one + other + (passed.length === 1 ? passed[0] : ''))) held.add(word);
    ada.write(next);
  };
  const change = (person: Person) => {
    const all = [...person.page.matchAll(PARAGRAPH)];
    // Nobody but Ada touches what others are changing.
    const isOwn = (id = '') => person === others[id < '2-3' ? 0 : 1];
    // Ids compare as strings: 1-1 to 2-2 belong to Ben and 2-3 to 3-4 to Cleo, six each, wherever
    // these stand by now. So the two writers don't change the same paragraph, and what goes wrong
    // comes from the moves.
    const block = pick(all.filter(([, id]) => isOwn(id)));
    if (!block) return;
    // 0 deletes the paragraph, 1 joins the next one to it, and 2 to 5 write a word. A join that
    // isn't possible becomes a word as well.
    const kind = random(6);
    const [markup] = block;
    const next = all[all.indexOf(block) + 1];
    // Anything but a single line break here, such as the end of a tab, rules out a join. Without a
    // next paragraph it is undefined, so the next one isn't looked at below.
    const between = next && person.page.slice(block.index + markup.length, next.index);
    if (kind === 0) {
      for (const word of wordsOf(markup)) taken.add(word);
      person.write(withoutIt(person.page, markup));
    } else if (kind === 1 && between === '\n' && isOwn(next![1])) {
      // Cuts from before the end tag, which has 4 characters, to behind the opening tag of the
      // next paragraph. Both texts then stand under the id of the first.
      const start = block.index + markup.length - 4;
      const end = next!.index + next![0].indexOf('>') + 1;
      person.write(person.page.slice(0, start) + person.page.slice(end));
    } else {
      // The running number makes each written word unique. Words are compared whole, so new1 isn't
      // counted in new10.
      const word = `new${written.length}`;
      written.push(word);
      // Places behind a space or a tag's end from which text runs up to the next tag: for base11
      // word11 these are the start, before word11, and the end. Spaces inside the opening tag
      // don't count. No place lies within a word, and even an emptied paragraph has one, so pick
      // finds something.
      const places = [...markup.matchAll(/[ >](?=[^<>]*<)/g)].map(({ index }) => block.index + index + 1);
      const place = pick(places)!;
      person.write(`${person.page.slice(0, place)}${word} ${person.page.slice(place)}`);
    }
  };
  for (let step = 0; step < 60; step++) {
    // Without cut-offs the condition stops before random is asked. The same seed therefore makes
    // other choices in the two tests that use it.
    if (areCutOff && random(12) === 0) turnLine(people[random(3)]!);
    const kind = random(12);
    if (kind === 0) move();
    else if (kind < 5) change(others[random(2)]!);
    // Up to seven messages move on after each step, out of somebody's hands or into them. What
    // isn't delivered waits, so people go on writing on pages that are behind.
    for (let messages = random(8); messages > 0; messages--) deliver(people[random(3)]!, random(2) === 0);
  }
  exchange(() => random(2) === 0);
  // The list of those who are away is made once. They return one after the other, and the messages
  // are exchanged before the next one does.
  for (const person of people.filter(({ isOnline }) => !isOnline)) {
    comeBack(person);
    exchange(() => random(2) === 0);
  }
  const text = shared();
  tell?.(text);
  const words = wordsOf(text);
  const count = (word: string) => words.filter((one) => one === word).length;
  const base = wordsOf(PAGE);
  // Takes out the paragraphs, up to their end or to the next tag when they have none, and the tags
  // of tabs and page. In what is left, a word between two paragraphs shows, and so does an end tag
  // without its paragraph.
  const loose = text.replace(/<p [^<]*(?:<\/p>|(?=<))|<\/?(?:section|article)[^>]*>/g, '').trim();
  // A word that nobody took must count 1: 0 means lost, 2 doubled. A taken one must count 0,
  // unless it was held, when its count isn't looked at. Half a word, such as bas, is found as one
  // that nobody wrote.
  return [
    ...people.flatMap(({ page }, who) => (page === text ? [] : [`page ${who} differs`])),
    ...[...base, ...written].flatMap((word) =>
      taken.has(word)
        ? count(word) > 0 && !held.has(word)
          ? [`${word} is back`]
          : []
        : count(word) === 1
          ? []
          : [`${word} ${count(word)} times`],
    ),
    ...words.flatMap((word) => (base.includes(word) || written.includes(word) ? [] : [`"${word}" is no word`])),
    ...(loose ? [`outside any paragraph: "${loose}"`] : []),
  ];
}

/**
 * Takes one line break in front along, so that A, B, C on three lines become A and C on two. The
 * markup must stand in the page, or the index of -1 would make both slices cut in the wrong place.
 */
function withoutIt(page: string, markup: string): string {
  const at = page.indexOf(markup);
  return page.slice(0, at).replace(/\n$/, '') + page.slice(at + markup.length);
}

/**
 * Tags become spaces, or the last word of one paragraph and the first of the next would be read as
 * one. A tag in the middle of a word parts it, which the counts then show.
 */
function wordsOf(markup: string): string[] {
  return markup.replace(/<[^>]*>/g, ' ').match(/\S+/g) ?? [];
}

test('whoever moves tabs and blocks in which others write, join and delete, every word stands once', () => {
  const wrong = SEEDS.flatMap((seed) => play(seed).map((problem) => `SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});

test('who is cut off while others move tabs and blocks, or moves some, loses no word, has none twice and tears no tag', () => {
  // What was deleted meanwhile may be back, or bare: whoever sees that can do it again.
  const isHarmless = (problem: string) => / is back$|^outside any/.test(problem);
  // Of 300 seeds the first 140 are played here; any other number is played in full, so a single
  // seed from a report is told in both tests.
  const wrong = SEEDS.slice(0, SEEDS.length === 300 ? 140 : SEEDS.length).flatMap((seed) =>
    play(seed, true)
      .filter((problem) => !isHarmless(problem))
      .map((problem) => `SEED=${seed}: ${problem}`),
  );
  expect(wrong).toEqual([]);
});

test.each([
  ['2-2', '1-1', 't2', 't1'],
  ['2-4', '1-3', 't2', 't1'],
  ['3-1', '1-2', 't3', 't1'],
  ['1-2', '2-1', 't1', 't3'],
])('paragraph %s goes before %s while somebody moves its tab %s before %s: it stands once', (...ids) => {
  for (const isTabFirst of [false, true]) {
    const { people, exchange, shared } = meet();
    const [ada, ben] = people as [Person, Person, Person];
    ada.write(movedBefore(ada.page, ids[0]!, ids[1]!));
    ben.write(movedBefore(ben.page, ids[2]!, ids[3]!));
    // Turns the array round in place after ada and ben have been taken from it, so the names still
    // mean the same people. The comparison below expects the same text three times and doesn't
    // mind the order.
    if (isTabFirst) people.reverse();
    exchange();
    const text = shared();
    expect(wordsOf(text).sort()).toEqual(wordsOf(PAGE).sort());
    expect(people.map(({ page }) => page)).toEqual([text, text, text]);
  }
});

test('two people move the same tab while a third types in it: it stands once, with every letter', () => {
  const typing = 'seven letters and more';
  const wrong = SEEDS.filter((seed) => {
    const random = storyFrom(seed);
    const { people, deliver, exchange, shared } = meet();
    const [ada, ben, cleo] = people as [Person, Person, Person];
    const moveToEnd = (person: Person) => {
      // With its g flag the pattern gives whole markups, of which this is the tab that stands
      // first on that person's page.
      const [markup] = person.page.match(TAB)!;
      person.write(withoutIt(person.page, markup).replace('\n</article>', () => `\n${markup}\n</article>`));
    };
    const second = 12 + random(6);
    // At most one letter is typed in a step and there are 22, so the loop runs for at least 22
    // steps. Both moves, at step 12 and at one from 12 to 17, therefore fall into the typing.
    for (let step = 0, typed = 0; typed < typing.length; step++) {
      if (step === 12) moveToEnd(ben);
      // While t1 is in front of t2, Ben's move hasn't reached Cleo and she takes the same tab as
      // he did. Once it has, t2 would be the first, and she would move another one.
      if (step === second && cleo.page.indexOf('"t1"') < cleo.page.indexOf('"t2"')) moveToEnd(cleo);
      if (random(2)) {
        // The next letter goes right behind those that she has typed: after word12 se comes word12
        // sev.
        const before = `word12 ${typing.slice(0, typed)}`;
        ada.write(ada.page.replace(before, before + typing[typed++]));
      }
      for (let messages = random(4); messages > 0; messages--) deliver(people[random(3)]!, random(2) === 0);
    }
    exchange(() => random(2) === 0);
    const text = shared();
    const isSame = people.every(({ page }) => page === text);
    // Sorted, the words are compared without regard to their order. A letter that is lost or put
    // in twice changes a word, and so the result.
    return !isSame || wordsOf(text).sort().join() !== wordsOf(`${PAGE} ${typing}`).sort().join();
  });
  expect(wrong).toEqual([]);
});

test.each([
  ['is writing', 'new '],
  ['begins to write', 'base12 word12 new '],
])(
  'a paragraph that somebody deletes while another %s in it stays in its tab, which is moved at that moment',
  (_, kept) => {
    const isBegun = kept === 'new ';
    const { people, deliver, exchange, shared } = meet();
    const [ada, ben] = people as [Person, Person, Person];
    // Made from the page before the deletion arrives. Written afterwards, it still holds the whole
    // paragraph, so base12 and word12 come back with the new word; written before, the new word
    // alone is kept.
    const written = ada.page.replace('word12 ', 'word12 new ');
    if (isBegun) ada.write(written);
    ben.write(withoutIt(ben.page, paragraph('1-2', 'base12 word12 ')));
    // Ben's deletion goes all the way to Ada, but nothing that she sends is passed on yet. So he
    // moves the tab below without having heard of her word.
    while (ben.out.length) deliver(ben, true);
    while (ada.in.length) deliver(ada, false);
    // Her page brings back what she has gone on in.
    if (!isBegun) ada.write(written);
    expect(ada.page).toContain(paragraph('1-2', kept));
    const [tab] = ben.page.match(TAB)!;
    ben.write(withoutIt(ben.page, tab).replace('\n</article>', () => `\n${tab}\n</article>`));
    exchange();
    const text = shared();
    const holders = [...text.matchAll(TAB)].filter(([markup]) => markup.includes('new'));
    expect(holders.map(([, id]) => id)).toEqual(['t1']);
    expect(wordsOf(text).filter((word) => word === 'new')).toHaveLength(1);
    expect(people.map(({ page }) => page)).toEqual([text, text, text]);
  },
);

test.each([
  ['stands once', ''],
  ['stands once, beside what is written in front of it since', 'new '],
])(
  'a paragraph that is being moved while its words go elsewhere with the one to which somebody has joined them %s',
  (_, written) => {
    const { people, deliver, exchange, shared } = meet();
    const [ada, ben] = people as [Person, Person, Person];
    ada.write(movedBefore(ada.page, '1-1', '2-4'));
    ben.write(ben.page.replace('</p>\n<p data-lumivex-ele-id="1-2">', ''));
    if (written) ben.write(ben.page.replace('base12', `${written}base12`));
    while (ada.out.length) deliver(ada, true);
    while (ben.in.length) deliver(ben, false);
    expect(ben.page).toContain(paragraph('1-1', `base11 word11 ${written}base12 word12 `));
    // Nothing has been delivered to Ada, so 1-2 is still a paragraph of its own on her page,
    // though Ben has joined it to 1-1. Its words must leave 1-1 with her move, and what he wrote
    // in front of them stays.
    ada.write(movedBefore(ada.page, '1-2', '3-2'));
    exchange();
    const text = shared();
    expect(text).toContain(paragraph('1-1', `base11 word11 ${written}`));
    expect(wordsOf(text).sort()).toEqual(wordsOf(PAGE + written).sort());
    expect(people.map(({ page }) => page)).toEqual([text, text, text]);
  },
);

test.each([
  ['1-1', '1-2', 'stay'],
  ['1-4', '1-3', 'stay'],
  // What stood around it has gone, and its end with that.
  ['1-1', '1-2', 'are deleted'],
  ['1-4', '1-3', 'are deleted'],
])(
  'whoever writes in %s and deletes %s keeps that word, though it is moved among words that %s',
  (written, deleted, around) => {
    const { people, exchange, shared, cutOff, comeBack } = meet();
    const [ada, ben, cleo] = people as [Person, Person, Person];
    const gone: string[] = [];
    // Notes the words as that person sees them. After the join, 2-1 holds base22 and word22 too,
    // so Cleo's deletion takes four words from those expected at the end.
    const remove = (person: Person, id: string) => {
      const markup = elementOf(person.page, id);
      gone.push(...wordsOf(markup));
      person.write(withoutIt(person.page, markup));
    };
    for (const person of [ada, ben]) cutOff(person);
    cleo.write(cleo.page.replace('</p>\n<p data-lumivex-ele-id="2-2">', ''));
    exchange();
    cutOff(cleo);
    if (around === 'are deleted') remove(cleo, '2-1');
    // Ada was away during the join and still has 2-2 as a paragraph. She puts hers in front of a
    // tag that the others no longer have, and then moves the tab around it.
    ada.write(movedBefore(movedBefore(ada.page, written, '2-2'), 't2', 't1'));
    const [base, word] = wordsOf(elementOf(ben.page, written));
    ben.write(ben.page.replace(word!, `new ${word}`));
    remove(ben, deleted);
    for (const person of [ada, cleo, ben]) {
      comeBack(person);
      exchange();
    }
    const text = shared();
    const stay = wordsOf(PAGE).filter((one) => !gone.includes(one));
    expect(wordsOf(text).sort()).toEqual([...stay, 'new'].sort());
    if (around === 'stay') expect(text).toContain(`${base} new ${word}`);
    expect(people.map(({ page }) => page)).toEqual([text, text, text]);
  },
);

test('a word that is still being typed while somebody moves its tab is whole there, though its writer has deleted that tab', () => {
  const { people, exchange, shared } = meet();
  const [ada, ben] = people as [Person, Person, Person];
  const [first, second, third] = Array.from(PAGE.matchAll(TAB), ([markup]) => markup);
  // With t2 gone, t1 and t3 are neighbours, and t3 put in front is the same as t1 put behind it.
  // Without 1-3, t1 is the shorter of the two and so the one that moves, with the word in it.
  ben.write(PAGE.replace(`${second}\n`, '').replace(`${paragraph('1-3', 'base13 word13 ')}\n`, ''));
  ada.write(ada.page.replace('word11', 'ne word11'));
  exchange();
  ada.write(ada.page.replace('ne word11', 'newest word11'));
  ben.write(withoutIt(ben.page, third!).replace('<section', () => `${third}\n<section`));
  const [tab] = ada.page.match(TAB)!;
  expect(tab).not.toBe(first);
  ada.write(withoutIt(ada.page, tab));
  exchange();
  const text = shared();
  expect(text).toContain(paragraph('1-1', 'base11 newest word11 '));
  expect(people.map(({ page }) => page)).toEqual([text, text, text]);
});

test('a line that somebody has copied with its id, to write another one, stays for everybody', () => {
  const { people, exchange, shared } = meet();
  const line = paragraph('1-2', 'base12 word12 ');
  // The id now stands twice, as it does when two people move one paragraph. Here nothing has left
  // its place, so both lines must stay, and base12 is expected twice.
  people[0]!.write(PAGE.replace(line, `${line}\n${line.replace('word12', 'more12')}`));
  exchange();
  const text = shared();
  expect(wordsOf(text).sort()).toEqual([...wordsOf(PAGE), 'base12', 'more12'].sort());
  expect(people.map(({ page }) => page)).toEqual([text, text, text]);
});

test('a paragraph that somebody parts while it is being moved stands in its new place in both parts, with each word once', () => {
  const line = paragraph('1-2', 'base12 word12 ');
  const parted = line.replace('word12', '</p><p data-lumivex-ele-id="new">word12');
  const moved = (page: string, markup: string) =>
    withoutIt(page, markup).replace(paragraph('3-1', 'base31 word31 '), (next) => `${markup}\n${next}`);
  const { people, exchange, shared } = meet();
  people[0]!.write(moved(PAGE, line));
  people[1]!.write(PAGE.replace(line, parted));
  exchange();
  const text = shared();
  // A paragraph needs no end where the next one begins.
  const lines = (page: string) => page.replace(/<\/p>|\s+(?=<)/g, '');
  // The result must be the same as if the line had been moved first and parted there.
  expect(lines(text)).toBe(lines(moved(PAGE, line).replace(line, parted)));
  expect(people.map(({ page }) => page)).toEqual([text, text, text]);
});

test('a paragraph that somebody joins with the next one while it is being moved takes that along, and nothing else', () => {
  const page = PAGE.replaceAll('\n', '');
  const [one, next] = [paragraph('1-2', 'base12 word12 '), paragraph('1-3', 'base13 word13 ')];
  const joined = paragraph('1-2', 'base12 word12 base13 word13 ');
  const moved = (markup: string) => `${markup}${paragraph('3-1', 'base31 word31 ')}`;
  const { people, exchange, shared } = meet(page);
  // An empty argument gives just 3-1, the paragraph in front of which the line is put. The page
  // has no line breaks here, so the whole text can be compared to the letter.
  people[0]!.write(page.replace(one, '').replace(moved(''), moved(one)));
  people[1]!.write(page.replace(one + next, joined));
  exchange();
  const text = shared();
  expect(text).toBe(page.replace(one + next, '').replace(moved(''), moved(joined)));
  expect(people.map((person) => person.page)).toEqual([text, text, text]);
});

test('a paragraph that somebody joins to the one before it, which is being moved behind it, takes along all its words', () => {
  const { people, exchange, shared } = meet();
  const [ada, ben] = people as [Person, Person, Person];
  ben.write(ben.page.replace('base13', 'new base13'));
  exchange();
  const [one, next] = [paragraph('1-2', 'base12 word12 '), paragraph('1-3', 'new base13 word13 ')];
  ada.write(ada.page.replace(`${one}\n${next}`, `${next}\n${one}`));
  // The later boundary goes first and then the one before it, which leaves 1-2 with the words of
  // three paragraphs. Ben does this on the old order, as Ada's swap hasn't reached him.
  for (const id of ['1-4', '1-3']) ben.write(ben.page.replace(`</p>\n<p data-lumivex-ele-id="${id}">`, ''));
  exchange();
  const text = shared();
  expect(text).toMatch(/<p data-lumivex-ele-id="1-2">base12 word12 new base13 word13 /);
  expect(wordsOf(text).sort()).toEqual([...wordsOf(PAGE), 'new'].sort());
});

// Each case has its steps in order and then the words that paragraph 1-2 must hold at the end.
// These are sorted, because the words found are sorted before they are compared.
test.each<[what: string, steps: ((people: People) => void)[], words: string[]]>([
  [
    'two write one behind the other, each takes home their own',
    [
      ({ cleo }) => cleo.write(cleo.page.replace('word12', 'cleo word12')),
      ({ ada }) => ada.write(movedDown(ada.page)),
      ({ hear, ben, cleo }) => hear(ben, cleo),
      ({ ben }) => ben.write(ben.page.replace('cleo', 'ben cleo')),
    ],
    ['base12', 'ben', 'cleo', 'word12'],
  ],
  [
    'somebody else moves it elsewhere, and a third writes a word in it that begins like the next one',
    [
      ({ ada }) => ada.write(movedDown(ada.page)),
      ({ ben }) => ben.write(movedDown(ben.page, '2-1')),
      ({ hear, ada, cleo }) => hear(cleo, ada),
      ({ cleo }) => cleo.write(cleo.page.replace('word12', 'we word12')),
    ],
    ['base12', 'we', 'word12'],
  ],
  [
    'whoever is in the middle of a word in it joins it to the one before',
    [
      ({ ben }) => ben.write(ben.page.replace('word12', 'weword12')),
      ({ hear, ada, ben }) => hear(ada, ben),
      ({ ada }) => ada.write(movedDown(ada.page)),
      ({ ben }) => ben.write(ben.page.replace('we', 'west ')),
      ({ ben }) => ben.write(ben.page.replace('</p>\n<p data-lumivex-ele-id="1-2">', '')),
    ],
    ['base12', 'west', 'word12'],
  ],
  [
    'somebody joins the next one to it, in which a third has begun a word',
    [
      ({ cleo }) => cleo.write(cleo.page.replace('base13', 'we base13')),
      ({ hear, ben, cleo }) => hear(ben, cleo),
      ({ ada }) => ada.write(movedDown(ada.page)),
      ({ ben }) => ben.write(ben.page.replace('</p>\n<p data-lumivex-ele-id="1-3">', '')),
      ({ hear, ben, cleo }) => hear(cleo, ben),
    ],
    ['base12', 'base13', 'we', 'word12', 'word13'],
  ],
  [
    'somebody joins the next one to it, in which a third is in the middle of a word',
    [
      ({ ben }) => ben.write(ben.page.replace('</p>\n<p data-lumivex-ele-id="1-3">', '')),
      ({ hear, cleo, ben }) => hear(cleo, ben),
      ({ ada }) => ada.write(movedDown(ada.page)),
      ({ cleo }) => cleo.write(cleo.page.replace('word13', 'weword13')),
      ({ hear, ben, cleo }) => hear(ben, cleo),
      ({ cleo }) => cleo.write(cleo.page.replace('we', 'west ')),
    ],
    ['base12', 'base13', 'west', 'word12', 'word13'],
  ],
])('while somebody moves a paragraph, %s', (_, steps, words) => {
  const { people, deliver, exchange, shared } = meet();
  const [ada, ben, cleo] = people as [Person, Person, Person];
  // First all that the one has sent goes out, then all that waits for the other comes in. The
  // other way round, the new messages would still be under way. Whoever isn't named goes on with
  // the page they have.
  const hear = (person: Person, from: Person) => {
    while (from.out.length) deliver(from, true);
    while (person.in.length) deliver(person, false);
  };
  for (const step of steps) step({ ada, ben, cleo, hear });
  exchange();
  const text = shared();
  const [moved] = [...text.matchAll(PARAGRAPH)].filter(([, id]) => id === '1-2');
  expect(wordsOf(moved![0]).sort()).toEqual(words);
  // The set keeps base12 and others, which are both on the page and in the case, from being
  // expected twice.
  expect(wordsOf(text).sort()).toEqual([...new Set([...wordsOf(PAGE), ...words])].sort());
  expect(people.map(({ page }) => page)).toEqual([text, text, text]);
});

test('whoever writes where a second has parted a paragraph that a third moves keeps their word whole', () => {
  const { people, deliver, exchange, shared } = meet();
  const [ada, ben, cleo] = people as [Person, Person, Person];
  // Ada and Cleo come to the same state, while what has arrived for Ben keeps waiting. He later
  // moves 1-2 as it was at first, with its words still in it.
  const meetUp = () => {
    for (const person of [ada, cleo]) while (person.out.length) deliver(person, true);
    for (const person of [ada, cleo]) while (person.in.length) deliver(person, false);
  };
  ada.write(ada.page.replace('base12', '<br></p><p data-lumivex-ele-id="new">base12'));
  meetUp();
  cleo.write(cleo.page.replace('base12', 'webase12'));
  meetUp();
  ben.write(movedDown(ben.page));
  cleo.write(cleo.page.replace('webase12', 'west base12'));
  exchange();
  const text = shared();
  expect(wordsOf(text).sort()).toEqual([...wordsOf(PAGE), 'west'].sort());
  expect(people.map(({ page }) => page)).toEqual([text, text, text]);
});

test('a paragraph joined to one that leaves its tab, which is moved as well, stands once', () => {
  const { people, exchange, shared } = meet();
  const [ada, , cleo] = people as [Person, Person, Person];
  cleo.write(cleo.page.replace('</p>\n<p data-lumivex-ele-id="3-2">', ''));
  const line = paragraph('3-1', 'base31 word31 ');
  ada.write(
    withoutIt(ada.page, line).replace(paragraph('1-3', 'base13 word13 '), (next) => `${line}\n${next}`),
  );
  // The third tab as it is by now, without 3-1, which Ada has just taken out of it.
  const [last] = [...ada.page.matchAll(TAB)][2]!;
  ada.write(withoutIt(ada.page, last).replace('<section', () => `${last}\n<section`));
  exchange();
  expect(wordsOf(shared()).sort()).toEqual(wordsOf(PAGE).sort());
});

test('a paragraph that is moved stands once when somebody who was cut off has joined it to one in which they had just written', () => {
  const { people, exchange, cutOff, comeBack, shared } = meet();
  const [ada, , cleo] = people as [Person, Person, Person];
  // Looks the paragraph up by its id, since its words may have changed by then. It must still have
  // a tag of its own on that page, or there would be no match to take apart.
  const moved = (page: string, id: string) => {
    const [markup] = [...page.matchAll(PARAGRAPH)].find((match) => match[1] === id)!;
    return withoutIt(page, markup).replace(paragraph('1-3', 'base13 word13 '), (next) => `${markup}\n${next}`);
  };
  cutOff(cleo);
  cleo.write(cleo.page.replace('word31 ', 'word31 new '));
  cleo.write(cleo.page.replace('</p>\n<p data-lumivex-ele-id="3-2">', ''));
  ada.write(moved(ada.page, '3-1'));
  exchange();
  comeBack(cleo);
  ada.write(moved(ada.page, '3-2'));
  exchange();
  expect(wordsOf(shared()).sort()).toEqual([...wordsOf(PAGE), 'new'].sort());
});

test('a paragraph joined to one that a colleague moves twice stands once when it is moved itself', () => {
  const { people, exchange, shared } = meet();
  const [ada, ben] = people as [Person, Person, Person];
  const moves = [
    ['1-1', '1-4'],
    ['1-1', '3-1'],
    ['1-2', '2-1'],
  ] as const;
  // 1-1 travels twice, within its tab and then to t3, and 1-2 follows to t2. On Ben's page none of
  // this has happened, so the two are still neighbours that he can join.
  for (const [id, before] of moves) ada.write(movedBefore(ada.page, id, before));
  ben.write(ben.page.replace('</p>\n<p data-lumivex-ele-id="1-2">', ''));
  exchange();
  expect(wordsOf(shared()).sort()).toEqual(wordsOf(PAGE).sort());
});

test('a paragraph joined to one that a colleague moves stands once when it is moved itself while its writer is cut off', () => {
  const { people, deliver, exchange, cutOff, comeBack, shared } = meet();
  const [ada, , cleo] = people as [Person, Person, Person];
  cleo.write(cleo.page.replace('</p>\n<p data-lumivex-ele-id="3-3">', ''));
  ada.write(movedBefore(ada.page, '3-2', '2-4'));
  ada.write(movedBefore(ada.page, '3-3', '1-4'));
  // One message leaves Ada and one reaches Cleo before she is cut off. What is still under way has
  // to find her join when she comes back.
  deliver(ada, true);
  deliver(cleo, false);
  cutOff(cleo);
  exchange();
  comeBack(cleo);
  exchange();
  expect(wordsOf(shared()).sort()).toEqual(wordsOf(PAGE).sort());
});

test('a paragraph joined to one that a colleague has moved stays when the tab moves in which it has stood', () => {
  const { people, deliver, exchange, shared } = meet();
  const [ada, ben] = people as [Person, Person, Person];
  for (const before of ['1-4', '3-4']) ada.write(movedBefore(ada.page, '1-2', before));
  const deleted = paragraph('1-3', 'base13 word13 ');
  ben.write(withoutIt(ben.page, deleted));
  // With 1-3 deleted, 1-2 is the paragraph before this one. Ben joins 1-4 to it, not knowing that
  // Ada has taken 1-2 to t3.
  ben.write(ben.page.replace('</p>\n<p data-lumivex-ele-id="1-4">', ''));
  while (ben.out.length) deliver(ben, true);
  while (ada.in.length) deliver(ada, false);
  ada.write(movedBefore(ada.page, 't1', 't3'));
  exchange();
  // Asks just that no word is gone which nobody deleted. Further words, or one that stands twice,
  // would pass here.
  expect(wordsOf(shared())).toEqual(expect.arrayContaining(wordsOf(withoutIt(PAGE, deleted))));
});

interface People {
  ada: Person;
  ben: Person;
  cleo: Person;
  hear(person: Person, from: Person): void;
}

/**
 * Both patterns have the id as their first group, and tab ids begin with a t, so one lookup serves
 * for both kinds. An id that isn't on the page ends in an error.
 */
function elementOf(page: string, id: string): string {
  return [...page.matchAll(TAB), ...page.matchAll(PARAGRAPH)].find((match) => match[1] === id)![0];
}

/** With the first of these tabs or paragraphs in front of the second. */
function movedBefore(page: string, id: string, before: string): string {
  // Both markups are read before anything is taken out, so neither may hold the other. If the
  // first lay within the second, the second would no longer be found and the first would be gone.
  const [one, other] = [elementOf(page, id), elementOf(page, before)];
  return withoutIt(page, one).replace(other, () => `${one}\n${other}`);
}

/**
 * Puts 1-2 behind the paragraph named, which is in another tab by default.
 */
function movedDown(page: string, after = '3-1'): string {
  const [[markup], [other]] = ['1-2', after].map(
    (id) => [...page.matchAll(PARAGRAPH)].find(([, one]) => one === id)!,
  ) as [RegExpExecArray, RegExpExecArray];
  return withoutIt(page, markup).replace(other, () => `${other}\n${markup}`);
}

test('a paragraph that a colleague parts at its start is whole when somebody has joined the two around it', () => {
  // The shorter one of two that change places is the one that moves.
  const page = PAGE.replace('word13', 'word13 and more');
  const { people, exchange, shared } = meet(page);
  const [ada, ben] = people as [Person, Person, Person];
  const [two, three] = [paragraph('1-2', 'base12 word12 '), paragraph('1-3', 'base13 word13 and more ')];
  ada.write(ada.page.replace(`${two}\n${three}`, `${three}\n${two}`));
  // After the swap 1-3 stands behind 1-1, so this joins the two between which 1-2 has stood. Ben
  // parts 1-2 meanwhile, where it was.
  ada.write(ada.page.replace('</p>\n<p data-lumivex-ele-id="1-3">', ''));
  ben.write(ben.page.replace('base12', '<br></p><p data-lumivex-ele-id="new">base12'));
  exchange();
  expect(wordsOf(shared()).sort()).toEqual(wordsOf(page).sort());
});

test('the words of a point that was joined to the paragraph before its list go once from there, and nothing behind them', () => {
  const start = '<ul data-lumivex-ele-id="list"><li data-lumivex-ele-id="point">';
  const list = `${start}my friend</li></ul>`;
  const page = `${paragraph('one', 'Hello ')}${list}<p>Nobody touches this.</p>`;
  const shared = new Y.Doc().getText('page');
  shared.insert(0, page);
  const { clientID, store } = shared.doc!;
  const memory = new PageMemory();
  memory.noteKnown(shared.doc!, false);
  // The state is the number that the next letter of this client gets, so this is the id of the m
  // inserted below. It has to be read before the insertion.
  const first = Y.createID(clientID, Y.getState(store, clientID));
  shared.insert(page.indexOf('</p>'), 'my friend');
  memory.takenAlong.push({ joined: 'point', first, words: 'my friend' });
  leaveMoved(memory, shared, [{ was: 0, is: 0, removed: '', arrived: list }]);
  // Of the two copies of my friend the nine letters put into the paragraph must go, while the
  // point and the paragraph behind the list stay as they were.
  expect(shared.toString()).toBe(page);
});
