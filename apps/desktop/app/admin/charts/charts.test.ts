/*
 * Checks the arithmetic beneath the charts without drawing one: how shares and tracks are rounded
 * and clamped, where a line path breaks, and which value a scale reaches up to.
 */
import { expect, test } from 'vitest';
import { linePath } from './line-path.ts';
import { scaleTop } from './multi-series-trend.tsx';
import { pct, trackPct } from './numbers.ts';

test.each([
  [1, 300, '<1%'],
  [0, 5, '0%'],
  [1, 0, '—'],
  [1, 8, '13%'],
  [299, 300, '100%'],
])('%i of %i is %s', (part, whole, text) => expect(pct(part, whole)).toBe(text));

test.each([
  [5, 10, 50],
  [11, 10, 100],
  [-1, 10, 0],
  [5, 0, 0],
  [Number.NaN, 10, 0],
])('%d of %d fills %d %% of a track', (value, max, filled) => expect(trackPct(value, max)).toBe(filled));

// With a top of 10 in a height of 20, the value 5 lies at y 10. The null before it ended the
// stretch, so it opens with M again.
test('a missing sample leaves a gap in a line, and one between two gaps is a dot', () => {
  expect(linePath([0, 10, null, 5, Number.NaN], 10, 20)).toBe('M0.5 20h0.001L1.5 0M3.5 10h0.001');
});

test('a pile has room on its scale, lines share one that fits the highest', () => {
  const series = [
    [1, 4],
    [5, 3],
  ].map((values, index) => ({ key: `${index}`, label: '', color: '', values }));
  const panel = { height: 10, caption: '', series };
  // The piles are 1 + 5 = 6 and 4 + 3 = 7, so the higher one counts.
  expect(scaleTop({ ...panel, kind: 'stacked' }, 2)).toBe(7);
  expect(scaleTop({ ...panel, kind: 'line' }, 2)).toBe(5);
  expect(scaleTop({ ...panel, kind: 'line', max: 100 }, 2)).toBe(100);
});
