import { expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, type Person, storyFrom } from './test-people.ts';

// Somebody writes, deletes across lines, begins new ones, and takes back, while a colleague has the page open and only looks on. Both see what
// they have written: nothing that is gone comes back, and nothing new goes. Only a space may come between letters that were taken back and new
// ones in front of them.
// `VITE_SEED=17 npx vitest run --project node alone-law` tells one story again, and `VITE_SEED=1-500` many.
const STEPS = 14;
const WORDS = ['the', ' fox', 'e', 'walks home', ' ', 'morning ', 's', ', and', '.'];
const LINES = ['The morning is calm.', 'A fox walks home, and the rain stops.', 'Three shops open.'];
const ID = 'data-lumivex-ele-id';
const LETTER_PLACE = /(?<=<p [^<>]*>[^<>]*)(?=[^<>]*<\/p>)/g;

function play(seed: number): string[] {
  const random = storyFrom(seed);
  const start = LINES.map((words, at) => `<p ${ID}="${at}">${words}</p>`).join('');
  const end = (words: string) => `<p ${ID}="end">${words}</p>`;
  const { people, exchange, shared } = meet(['ada', 'ben'], start + end('end'));
  const [ada, ben] = people as [Person, Person];
  ben.write(start + end('end of it'));
  exchange();
  let lines = start;
  const before: string[] = [];
  for (let step = 0; step < STEPS; step++) {
    const places = Array.from(lines.matchAll(LETTER_PLACE), ({ index }) => index);
    const first = random(places.length);
    const from = places[first]!;
    const to = places[Math.min(places.length - 1, first + random(30))]!;
    const way = random(6);
    const back = way === 5 ? before.pop() : undefined;
    if (back === undefined) before.push(lines);
    const put = way < 2 ? WORDS[random(WORDS.length)]! : way === 2 ? `</p><p ${ID}="new${step}">` : '';
    lines = back ?? lines.slice(0, from) + put + lines.slice(put ? from : to);
    ada.write(lines + end('end of it'));
    exchange();
    const pages = [lines + end('end of it'), shared(), ada.page, ben.page];
    if (new Set(pages.map((page) => page.replaceAll(' ', ''))).size > 1) return pages;
    lines = ada.page.slice(0, -end('end of it').length);
  }
  return [];
}

test('whoever writes while a colleague looks on has what they have written', () => {
  expect(seedsToPlay(500).flatMap(play)).toEqual([]);
});
