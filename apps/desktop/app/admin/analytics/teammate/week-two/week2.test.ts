/*
 * Checks the words and numbers that the week 2 sheet shows, by calling the row helpers directly
 * with small hand-made answers. Nothing is rendered, so the expected texts are the exact strings
 * that the components receive.
 */
import { expect, test } from 'vitest';
import type { TeammateWeek2 } from '#shared/service/admin/analytics/teammate-week2.ts';
import { cohortRows, latestChange, stepRows } from './week2-rows.ts';

const week = '2026-12-07';

// Each case has the latest rate, the rate before it, the text and the direction. The third differs
// by 0.4 points, which rounds to none.
test.each([
  [null, 0.4, 'No finished week yet', 'flat'],
  [0.4, null, 'The first finished week: 2 of 5', 'flat'],
  [0.404, 0.4, 'Same as the week of 7 Dec', 'flat'],
  [0.4, 0.42, '−2 pts on the week of 7 Dec (42%)', 'down'],
  [0.5, 0.42, '+8 pts on the week of 7 Dec (42%)', 'up'],
])('%s after %s', (latest, previous, text, dir) => {
  // The count of 2 of 5 can stay fixed while the rates vary, as only the text for a first finished
  // week reads it.
  const headline = { latest: { week, rate: latest, returned: 2, of: 5 }, previous: { week, rate: previous } };
  expect(latestChange({ headline })).toEqual({ text, dir });
});

test('who can’t be judged is left out, and said so', () => {
  const step = { label: '', note: '', rateOfPrev: 0.5, dropped: 0 };
  // Those left out are the people of one step less the base of the next: 1000 − 980 = 20 and 10 −
  // 4 = 6.
  const steps = [
    { ...step, key: 'signed_in', people: 1000, base: 1000 },
    { ...step, key: 'allowed', people: 10, base: 980, dropped: 970 },
    { ...step, key: 'week2', people: 1, base: 4, dropped: 3 },
  ];
  const rows = stepRows({ funnel: { steps, biggestDrop: 'allowed' } });
  // 10 and 1 of 1000 would be 1 and 0.1, and both are raised to the least width.
  expect(rows.map(({ width }) => width)).toEqual([100, 1.5, 1.5]);
  expect(rows[1]).toMatchObject({ drop: '970 stopped here (of 980)', isBiggest: true });
  expect(rows[1]!.outside).toMatch(/^20 sent no counts — .* left out from here$/);
  expect(rows[2]!.outside).toBe('6 still inside their second week — not counted either way yet');
});

test('a week says whether it is over, and what is missing', () => {
  // `complete` is true here, yet the week must come out as `empty`.
  const nobody: TeammateWeek2['cohorts'][number] = {
    week,
    signedIn: 0,
    of: 0,
    returned: 0,
    rate: null,
    complete: true,
    pending: 0,
    unmeasured: 0,
    searchDaysW1: null,
    searchDaysW2: null,
    installs: 0,
  };
  const cohorts = [
    nobody,
    { ...nobody, signedIn: 3, pending: 2, unmeasured: 1, complete: false },
    { ...nobody, signedIn: 8, of: 8, returned: 1, rate: 0.125, searchDaysW1: 1.04, searchDaysW2: 0.25 },
  ];
  // The order is the reverse of the input. 1.04 is written as 1.0 and so takes the singular "day".
  expect(cohortRows({ cohorts })).toMatchObject([
    { state: 'done', rate: '13%', width: 12.5, detail: '1 of 8', days: '1.0 day → 0.3 days' },
    { state: 'waiting', rate: 'waiting', width: 0, detail: '2 still in week 2 · 1 sent no counts', days: '—' },
    { state: 'empty', rate: '—', width: 0, detail: 'Nobody signed in' },
  ]);
});
