/*
 * Pins the spans at which ago changes its unit, against a fixed now, and the dash for no time.
 */
import { expect, test } from 'vitest';
import { ago } from './ago.ts';

const HOURS = { m: 1 / 60, h: 1, d: 24 };

test.each([
  ['-5m', 'just now'],
  ['59m', 'just now'],
  ['61m', '1h ago'],
  ['23h', '23h ago'],
  ['24h', '1d ago'],
  ['30d', '1mo ago'],
  ['364d', '12mo ago'],
  ['365d', '1y ago'],
])('%s back is %s', (span, text) => {
  const now = Date.parse('2026-03-10T12:00:00Z');
  // "-5m" gives -300,000 ms, a time five minutes ahead of now.
  const ms = Number(span.slice(0, -1)) * HOURS[span.at(-1) as keyof typeof HOURS] * 3600_000;
  expect(ago(new Date(now - ms).toISOString(), now)).toBe(text);
});

test('no time is a dash', () => expect(ago(null)).toBe('—'));
