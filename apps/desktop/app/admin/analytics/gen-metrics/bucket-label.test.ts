/*
 * Checks how the charts word their buckets and durations, at the edges where rounding changes the
 * unit.
 */
import { expect, test } from 'vitest';
import { bucketLabel } from './bucket-label.ts';
import { fmtMs } from './durations.ts';

test('days are UTC days, hours the viewer’s own, and what is no time stays as it is', () => {
  expect(bucketLabel('2026-03-01T00:00:00.000Z', false)).toEqual({ label: '1 Mar', sub: 'Sun' });
  // Read in the machine's own zone, so the test holds in any; modulo 12 lets "2 PM" agree with 14.
  const hour = new Date('2026-03-01T02:00:00.000Z').getHours();
  expect(Number.parseInt(bucketLabel('2026-03-01T02:00:00.000Z', true).label, 10) % 12).toBe(hour % 12);
  expect(bucketLabel('soon', true)).toEqual({ label: 'soon' });
});

test.each([
  [undefined, '—'],
  [1, '1 ms'],
  [999.6, '1.0 s'],
  [12_449, '12.4 s'],
  [59_960, '1m 0s'],
  [125_000, '2m 5s'],
])('%s ms is %s', (ms, text) => expect(fmtMs(ms)).toBe(text));
