import { afterEach, expect, test, vi } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, type Person, storyFrom } from './test-people.ts';

// Ada selects a line and types over it while Ben goes on in one of its words. Her words stand together, and the one that he is writing is
// whole, or gone as a whole. Messages take less than a second: a word that has stood there for longer counts as read.
// `VITE_SEED=17 npx vitest run --project node typing-over-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(400);

afterEach(() => void vi.useRealTimers());

const LINE = /(?<=<p data-lumivex-ele-id="line">)[^<]*/;
const page = (words: string) =>
  `<p data-lumivex-ele-id="line">${words}</p>\n<p data-lumivex-ele-id="end">end</p>`;
const wordsOf = (text: string) => LINE.exec(text)![0].replaceAll('&nbsp;', ' ').trim().split(/\s+/);

function play(seed: number): string[] {
  const random = storyFrom(seed);
  const pick = <T>(all: readonly T[]) => all[random(all.length)]!;
  vi.useFakeTimers({ now: 0, toFake: ['Date'] });
  const old = pick(['NOTHING| AT ALL', 'NOTHING AT| ALL', 'NOTHING AT ALL|']);
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], page(old.replace('|', '')));
  const [ada, ben] = people as [Person, Person];
  // Nobody else has these letters, so that their carets can be found.
  const his = pick(['αβγδ', 'αβγδ εζη', 'αβγδ εζη θικλ μνξ']);
  const hers = pick(['бвгд', 'бвгд жз ик', 'бвгдж зиклм']);
  /** Puts in what follows on the beginning of some words. False where that has gone. */
  const goOn = (person: Person, words: string, typed: number, more: number) => {
    const last = words.slice(0, typed).trimEnd().at(-1);
    const at = last ? person.page.indexOf(last) + 1 : 0;
    const place = at + (words[typed - 1] === ' ' ? 1 : 0);
    const next = person.page.slice(0, place) + words.slice(typed, typed + more) + person.page.slice(place);
    if (at) person.write(next);
    return at > 0;
  };
  const begin = random(8);
  let [written, over, seen] = [0, 0, ''];
  for (let step = 0; written < his.length || over < hers.length; step++) {
    if (written < his.length && random(3)) {
      // His page sees to a word that goes under his hands.
      const isThere = written ? goOn(ben, his, written, 1) : ben.page.includes(old.replace('|', ''));
      if (!isThere) return [];
      if (!written) ben.write(page(old.replace('|', his[0]!)));
      written++;
    }
    if (step >= begin && over < hers.length && random(3)) {
      const more = 1 + random(2);
      if (over) goOn(ada, hers, over, more);
      else {
        seen = LINE.exec(ada.page)![0];
        ada.write(ada.page.replace(LINE, hers.slice(0, more)));
      }
      over += more;
    }
    for (let count = random(6); count > 0; count--) deliver(people[random(2)]!, random(2) === 0);
    vi.setSystemTime(Date.now() + 20);
  }
  exchange(() => random(2) === 0);
  const words = wordsOf(shared());
  if (SEEDS.length === 1) console.log(`"${hers}" over "${seen}": ${words.join(' ')}`);
  const [, begun = ''] = /(\w+)\|/.exec(old)!;
  const [first, ...more] = his.split(' ') as [string, ...string[]];
  const isRight =
    words.join(' ').startsWith(hers) &&
    words.slice(hers.split(' ').length).every((word) => [begun + first, ...more].includes(word)) &&
    new Set(words).size === words.length &&
    more.every((word) => words.includes(word) || seen.includes(word[0]!)) &&
    people.every((person) => person.page === shared());
  return isRight ? [] : [`"${hers}" over "${seen}": ${words.join(' ')}`];
}

test('whoever types over a line takes away whole words, and leaves whole the one in which a colleague goes on', () => {
  const wrong = SEEDS.flatMap((seed) => play(seed).map((problem) => `VITE_SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
