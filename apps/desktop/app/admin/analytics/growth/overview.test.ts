/*
 * Covers the pure helpers behind the growth overview, with no rendering: the ratios and their
 * reasons for having no value, the grouping of sessions by UTC day, the top of the conversion
 * gauge, and the labels and tones.
 */
import { expect, test } from 'vitest';
import { reliabilityTone } from '../sheet/rates.ts';
import { gaugeTop } from './conversion-gauge.tsx';
import { activeAiUsersOf, adoptionOf, viralityOf } from './ratios.tsx';
import { longLabel, sessionsByDay } from './trends.tsx';

test('each ratio says why it has no value', () => {
  // `pct` has a value on purpose: with no signups it must be ignored.
  const cohort = { signups: 0, ranAi: 0, pct: { ranAi: 12 } };
  // 1 ÷ 8 is 0.125, and the half goes up to 0.13.
  expect(viralityOf({ stages: { account_creation: 8, share_invited: 1 } })).toEqual({
    value: '0.13',
    sub: '1 invites ÷ 8 signups',
  });
  expect(viralityOf({ stages: { share_invited: 4 } })).toEqual({ value: '—', sub: 'no signups in window' });
  expect([adoptionOf({}).sub, adoptionOf({ cohort }).sub, activeAiUsersOf({}).sub]).toEqual([
    'awaiting cohort data (older server)',
    'no signups in window',
    'loading…',
  ]);
});

test('sessions of one UTC day are one bar, in order of the days', () => {
  // Out of order, with strings and a Date mixed, and one row without a count, which adds 0: 2
  // March is 1 + 0 + 3 = 4.
  const rows = [
    { day: '2026-03-02T10:00:00Z', count: 1 },
    { day: '2026-03-01T22:00:00Z', count: 2 },
    { day: '2026-03-02T22:00:00Z' },
    { day: new Date('2026-03-02T23:59:00Z'), count: 3 },
  ];
  expect(sessionsByDay(rows)).toEqual([
    { day: '2026-03-01', count: 2 },
    { day: '2026-03-02', count: 4 },
  ]);
});

// The largest of twice the target, the conversion and 1 wins: 5 beats 4, then 4 beats 0.5, then 1
// beats 0.4.
test.each([
  [5, 2, 5],
  [0.5, 2, 4],
  [null, 0.2, 1],
])('a conversion of %s with a target of %s is drawn up to %s', (pct, target, top) =>
  expect(gaugeTop(pct, target)).toBe(top),
);

test('an hour is named with the next one, a day with its weekday', () => {
  // The last hour of a day has to wrap to 00:00, not run on to 24:00.
  expect(longLabel('2026-03-01T23:10:00Z', 'hour')).toBe('23:00–00:00 UTC');
  expect(longLabel('2026-03-01T23:10:00Z', 'day')).toBe('Sun 1 Mar');
  // 80 still belongs to the middle tone and 79.9 no longer does; null gets a neutral one.
  expect([95, 80, 79.9, null].map(reliabilityTone)).toEqual([
    'var(--ds-good)',
    'var(--ds-warn)',
    'var(--ds-danger)',
    'var(--ds-ink-3)',
  ]);
});
