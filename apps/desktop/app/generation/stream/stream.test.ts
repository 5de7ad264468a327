// What is followed, what is read and which page stands in front, without a screen.
import { expect, test } from 'vitest';
import { analyzeItems } from './analysis/items.ts';
import { glideMs, readingPace } from './analysis/reading.ts';
import { type CardPlace, followTarget } from './follow-scroll.ts';
import type { StreamPage } from './page-order.ts';
import { emptyFocus, type FocusState, prettyName, stepFocus } from './viewer/focus.ts';
import { savedFileOf } from './viewer/read-back.ts';

/** "100 80* 900e": cards below each other, an active one, and one whose end is followed. */
const column = (sizes: string): CardPlace[] => {
  // The cards touch, so each top is the sum of the heights before it: "100 80* 900e" gives tops of
  // 0, 100 and 180. parseInt stops at the marker, so "80*" is 80.
  let top = 0;
  return sizes.split(' ').map((size) => {
    const card = {
      top,
      height: Number.parseInt(size, 10),
      isActive: size.includes('*'),
      followsEnd: size.includes('e'),
    };
    top += card.height;
    return card;
  });
};

// Except where an end is followed, the expected target lies 10 above a card's top. In the second
// row the tops are 0, 300, 360, 420 and 480, and two cards of context lead to 360 - 10 = 350. In
// the fourth, 20 + 640 fits into 700 but another 230 doesn't, hence 1130 - 10. The tall card ends
// at 1600, and 1600 - 700 is 900.
test.each([
  ['the newest card is at the top of the view', '900 700', 890],
  ['finished cards above it stay in view, two at most', '300 60 60 60 200', 350],
  ['an active card is no context', '900 60* 200', 950],
  ['nor is one that leaves no room', '900 230 20 640', 1120],
  ['of a card that is taller than the view, the end is followed', '100 1500e', 900],
  ['one that fits is followed by its top', '900 600e', 890],
])('%s', (_, sizes, target) => {
  expect(followTarget(column(sizes), 700, 9999)).toBe(target);
});

test('without cards there is no target, and none lies beyond the end', () => {
  expect(followTarget([], 700, 50)).toBeNull();
  // The card's top at 900 would ask for 890, but the last argument caps the target at 400.
  expect(followTarget(column('900 200'), 700, 400)).toBe(400);
});

test('the main page is read first; backdrops are passed over, and so are pictures after the eighth', () => {
  const file = (name: string) => ({ name, type: 'file' as const });
  const own = ['about.html', '.notes.html', 'Index.HTML', 'bg-hero.png', 'plan.pdf'].map(file);
  const media = ['paper-texture.jpg', ...Array.from({ length: 12 }, (_, at) => `p${at}.webp`)].map(file);
  const items = analyzeItems('ws/Site', own, media);
  expect(items.map(({ name }) => name).slice(0, 3)).toEqual(['Index.HTML', 'about.html', 'p0.webp']);
  // Ten is two pages and eight pictures, p0 to p7. The hidden page, the PDF and both backdrops
  // don't count.
  expect([items.length, items.at(-1)?.path]).toEqual([10, 'ws/Site/media/p7.webp']);
});

test('a long page is read faster, but never in a rush', () => {
  expect([100, 1000, 5000].map(glideMs)).toEqual([750, 1600, 1700]);
  expect(readingPace([0, 1000], 2440)).toBe(1);
  expect(readingPace([0, 1000], 1220)).toBe(0.5);
  // Half of 2440 halves the pace above; here proportion would give far less, so 0.35 is the floor.
  expect(readingPace([0, 1000, 2000, 3000], 100)).toBe(0.35);
  expect(readingPace([0], 1)).toBe(1);
});

/** "a:done b:12 c": a finished page, one written at 12 and one that hasn't begun. */
const run = (pages: string): StreamPage[] =>
  pages.split(' ').map((text) => {
    const [path = '', state = ''] = text.split(':');
    const at = Number(state) || 0;
    // "done" is no number, so such a page gets lastAt 1 and done. A bare "c" keeps length 0 and
    // lastAt 0, which stepFocus takes as not begun.
    return { path, length: at || state ? 9 : 0, lastAt: at || (state ? 1 : 0), done: state === 'done' };
  });
const step = (from: FocusState, pages: string, now: number, over = false) =>
  stepFocus(from, run(pages), { now, over, quietMs: 1000 });

test('a finished page gives way to the one that is being written, and a swapped one stays for a while', () => {
  const first = step(emptyFocus, 'a:5000 b c', 5000);
  // toBe asks for the very same object: the viewer skips its state update only when stepFocus
  // returns what it was given.
  expect(step(first, 'a:5100 b c', 5100)).toBe(first);
  // Both b and c have begun, but at 9500 only c was heard of within the last 1000 ms, so c trades
  // places with a and b stays put.
  const swapped = step(first, 'a:done b:5000 c:9000', 9500);
  expect(swapped).toEqual({ layout: ['c', 'b', 'a'], focus: 'c', since: 9500, locked: true });
  // c is finished but has been in front for 3000 ms of the 4000 it is due.
  expect(step(swapped, 'a:done b:12000 c:done', 12_500)).toBe(swapped);
  // Now the 4000 ms are over. The new d joins at the end, b has been still for 1500 ms, and so d
  // changes places with c.
  const next = step(swapped, 'a:done b:12000 c:done d:13400', 13_500);
  expect([next.focus, next.layout]).toEqual(['d', ['d', 'b', 'a', 'c']]);
  const over = step(next, 'a:done b:done c:done d:done', 20_000, true);
  // The end of the run undoes the swaps: page order again, with the first page in front.
  expect(over).toEqual({ layout: ['a', 'b', 'c', 'd'], focus: 'a', since: 20_000, locked: false });
  expect(step(over, 'a:done b:done c:done d:done', 21_000, true)).toBe(over);
  expect(stepFocus(over, [], { now: 0, over: true, quietMs: 0 })).toBe(emptyFocus);
});

test.each([
  ['site/our-team_2.html', 'Our Team 2'],
  ['INDEX.htm', ''],
  ['été--prochain.HTML', 'Été Prochain'],
  ["what's-new.html", "What's New"],
])('%s reads %j', (path, name) => {
  expect(prettyName(path)).toBe(name);
});

test('a saved page is found below the folder, and a lone one is the run’s own file', () => {
  const place = { folder: 'ws/Site/', file: 'ws/Site/index.html' };
  expect(savedFileOf('/about.html', { ...place, hasPageList: true })).toBe('ws/Site/about.html');
  expect(savedFileOf('about.html', { ...place, hasPageList: false })).toBe('ws/Site/index.html');
  expect(savedFileOf('about.html', { hasPageList: true, folder: null, file: null })).toBeNull();
});
