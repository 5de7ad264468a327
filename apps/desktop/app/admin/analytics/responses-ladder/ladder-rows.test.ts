/*
 * Checks how rungs turn into chart rows and how far a bar is filled. The rungs are fed in as one
 * list, because each row depends on the count of the one above it.
 */
import { expect, test } from 'vitest';
import { filledOf } from '../ad-attribution/source-bars.tsx';
import { ladderRows } from './ladder-rows.ts';

test('a signal that was never told is no 0, and each other one is compared with the step above', () => {
  const since = '2026-03-02T10:00:00Z';
  const rung = (key: string, count: number, distinctUsers: number | null, collectedSince: string | null) => ({
    key,
    count,
    distinctUsers,
    collectedSince,
  });
  // Each rung is an edge: 7 of 9 make 78%, and an empty `collectedSince` counts as told but gives
  // no date. `constructor` is a name that plain objects inherit, so it must not be found among the
  // known words. `replied` has a 0 above it and gets no percentage.
  const rows = ladderRows([
    rung('submitted', 9, null, since),
    rung('acted', 7, 0, ''),
    rung('constructor', 0, 3, null),
    rung('replied', 2, 2, since),
  ]);
  const told = rows.map(({ label, value, valueText, secondary, details }) => [
    label,
    value,
    valueText,
    secondary,
    details!.map((detail) => `${detail.label}: ${detail.value}`).join(', '),
  ]);
  expect(told).toEqual([
    ['Answered', 9, '9 answers', undefined, 'collecting since: 2026-03-02'],
    ['Acted on', 7, '7 times', undefined, 'of the step above: 78%'],
    ['constructor', 0, 'not measured yet', undefined, 'this signal has never fired: —'],
    ['Replied to', 2, '2 replies', 2, 'collecting since: 2026-03-02'],
  ]);
});

// 145 of 1000 are 14.5 and round up to 15. A 0 keeps a sliver of 1, but null does not.
test.each([
  [0, 100, 1],
  [null, 100, 0],
  [5, 0, 0],
  [145, 1000, 15],
])('of an ad’s %s, at most %s, %s per cent of the bar are filled', (value, max, filled) =>
  expect(filledOf(value, max)).toBe(filled),
);
