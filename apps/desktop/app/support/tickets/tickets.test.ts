// What the help centre makes of texts and times.
import { expect, test, vi } from 'vitest';
import type { Translate } from '../../core/words/translate.ts';
import { ago } from './ago.ts';
import { splitMarks, toGuideHits } from './guide-hits.ts';

/**
 * Reads as the second part of the key, followed by the number if there is one: a key ending in
 * ".minutesAgo" with n 59 gives "minutesAgo 59", and without n the trim takes the space away.
 */
const t: Translate = (key, { n = '' } = {}) => `${key.split('.')[1]} ${n}`.trim();

// Units are rounded down: 1,439 minutes are still 23 hours, and 47 hours are one day. A time in
// the future, as from a clock that runs ahead, reads as just now.
test.each([
  [-5, 'justNow'],
  [0.9, 'justNow'],
  [59, 'minutesAgo 59'],
  [60, 'hoursAgo 1'],
  [24 * 60 - 1, 'hoursAgo 23'],
  [24 * 60, 'daysAgo 1'],
  [47 * 60, 'daysAgo 1'],
])('%d minutes ago: %s', (minutes, said) => {
  // The clock stands still at 1e12, so the time taken by the test can't push a value over an edge
  // such as 59 to 60 minutes.
  vi.useFakeTimers({ now: 1e12 });
  expect(ago(1e12 - minutes * 60_000, t)).toBe(said);
  vi.useRealTimers();
});

// Marks are found in any case, with attributes and across lines; other tags are dropped and their
// words kept. Entities are decoded once only: "&amp;lt;" becomes "&lt;" and not "<".
test.each([
  ['<mark>word</mark>', '[word]'],
  ['a <MARK class="x">b\nc</MARK> d', 'a [b\nc] d'],
  ['&amp;lt;b&gt; <i>x</i>', '&lt;b> x'],
  ['<mark></mark>', ''],
  [undefined, ''],
])('the snippet %j reads %j', (snippet, read) => {
  const runs = splitMarks(snippet);
  expect(runs.map(({ text, hit }) => (hit ? `[${text}]` : text)).join('')).toBe(read);
  // No run may be empty, which is why an empty mark gives no run at all.
  expect(runs.every(({ text }) => text)).toBe(true);
});

test('only hits with a title lead to a tutorial, and few of them', () => {
  const hit = { section: 'files', task: 'Move-1', title: 'Move a page' };
  // Each of these breaks one condition: a slash in the task, a space in the section, no title, or
  // no object at all. They stand first to show that they use up none of the five places.
  const wrong = [{ ...hit, task: 'a/b' }, { ...hit, section: 'a b' }, { ...hit, title: '' }, null, 'x'];
  const hits = toGuideHits({ hits: [...wrong, ...Array(7).fill(hit)] });
  expect(hits).toHaveLength(5);
  expect(hits[0]).toEqual({ href: '/tutorials/files/Move-1', title: 'Move a page', section: '', snippet: '' });
  expect([toGuideHits(null), toGuideHits({ hits: {} })]).toEqual([[], []]);
});
