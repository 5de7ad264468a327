/*
 * Plays many random stories in which two people change one page at the same time, and expects none
 * to go wrong. Each seed settles who types or makes a list at each of eight steps, which messages
 * arrive in between and whether somebody is cut off. Then everything is passed on, and the shared
 * text must hold each word once, with both windows showing that same text. A story that fails
 * comes back with its seed, so that it can be told again.
 */
import { expect, test } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, type Person, storyFrom } from './test-people.ts';

// Ada writes in lines of which Ben makes lists, and one of them may be cut off meanwhile. Her words stand in the points, each once.
// `VITE_SEED=17 npx vitest run --project node listing-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(100);

const LINES = ['alpha one', 'bravo two', 'gamma three', 'delta four'];
const PAGE = `<main data-lumivex-ele-id="m">${LINES.map((words, at) => `<p data-lumivex-ele-id="p${at}">${words}</p>`).join('\n')}</main>`;
/**
 * A point takes over the id of its paragraph, so a line is found in either form. Words that have
 * landed outside of both aren't caught and count as lost.
 */
const LINE = /<(?:p|li) data-lumivex-ele-id="p\d">([^<]*)/g;

function play(seed: number): string[] {
  const random = storyFrom(seed);
  const { people, deliver, exchange, shared, cutOff, comeBack } = meet(['ada', 'ben'], PAGE);
  const [ada, ben] = people as [Person, Person];
  const written: string[] = [];
  const type = () => {
    const { 0: line, 1: words, index } = [...ada.page.matchAll(LINE)][random(LINES.length)]!;
    // Where the words begin, or one behind their first space: in "alpha one" that is 0 or 6.
    const start = index + line.length - words!.length + (random(2) && words!.indexOf(' ') + 1);
    const [before, behind] = [ada.page.slice(0, start), ada.page.slice(start)];
    const word = `new${written.length} `;
    written.push(word.trim());
    for (let typed = 1; typed <= word.length; typed++) ada.write(before + word.slice(0, typed) + behind);
  };
  const list = () => {
    // Lines that are points already don't match, so each is turned into a list from a plain
    // paragraph only.
    const lines = [...ben.page.matchAll(/<p( [^>]*"p(\d)")>([^<]*)<\/p>/g)];
    const line = lines[random(lines.length)];
    if (!line) return;
    const [markup, id, at, words] = line;
    const point = `<ul data-lumivex-ele-id="list${at}"><li${id}>${words}</li></ul>`;
    ben.write(ben.page.replace(markup, point));
  };
  // Only 0 and 1 name somebody; with a higher number, nobody is cut off in this story.
  const away = people[random(6)];
  if (away) cutOff(away);
  for (let step = 0; step < 8; step++) {
    if (random(3)) type();
    else list();
    for (let messages = random(4); messages > 0; messages--) deliver(people[random(2)]!, random(2) === 0);
  }
  exchange();
  if (away) comeBack(away);
  exchange();
  const text = shared();
  const words = [...text.matchAll(LINE)].flatMap(([, line]) => line!.match(/\S+/g) ?? []);
  // Sorted, since new words may stand anywhere in their line: one that is missing or doubled still
  // shows.
  const isRight = words.sort().join() === [...LINES.join(' ').split(' '), ...written].sort().join();
  return isRight && people.every(({ page }) => page === text) ? [] : [`VITE_SEED=${seed}: ${text}`];
}

test('whoever writes in lines of which a colleague makes lists has each word once, in its point', () => {
  expect(SEEDS.flatMap(play)).toEqual([]);
});
