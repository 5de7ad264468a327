/*
 * Checks the texts and widths behind the funnel and the hourly charts without drawing anything.
 * The functions that make the rows and points are called directly with small numbers.
 */
import { expect, test } from 'vitest';
import { hoursLine, pointsOf } from './last-hours.tsx';
import { funnelRows } from './panels.tsx';

/**
 * Only the values matter to these cases; the keys are the positions.
 */
const steps = (...values: number[]) =>
  funnelRows(values.map((value, index) => ({ key: `${index}`, label: '', value })));

test('a step says what share of the first it is, and from the third on also what of the one before', () => {
  expect(steps(200, 100, 40, 40).map(({ caption, filled, lines }) => [caption, filled, lines])).toEqual([
    [false, 100, ['']],
    ['50%', 50, ['100 dropped here']],
    ['20%', 20, ['40% of the step before · 60 dropped here']],
    ['20%', 20, ['100% of the step before']],
  ]);
  // With nobody at the first step the bars stay empty, and no line claims a loss or a share.
  expect(steps(0, 0, 0).map(({ filled, lines }) => [filled, lines])).toEqual(Array(3).fill([0, ['']]));
});

test('an hour is written in UTC, and nothing has no price', () => {
  const hour = { hour: '2026-12-28T09:00:00.000Z', turns: 2, costUsd: 0.00004, chatters: 1 };
  // Two hours add up to $0.00008, or $0.00002 a message: too little to write out, but not free.
  expect(hoursLine([hour, hour])).toBe('UTC hours. 4 messages for <$0.0001 — <$0.0001 a message.');
  expect(hoursLine([{ ...hour, turns: 0, costUsd: 0 }])).toBe('UTC hours. 0 messages for $0 — — a message.');
  const points = (of: 'turns' | 'costUsd') =>
    pointsOf(
      [hour],
      (one) => one[of],
      () => '1 person',
    );
  expect(points('turns')).toEqual([{ label: '09:00', sub: '2026-12-28 09:00 UTC · 1 person', value: 2 }]);
});
