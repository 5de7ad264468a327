/*
 * Holds `when` to a fixed now, with times from seconds to over a week back, one still to come and
 * one unreadable.
 */
import { expect, test } from 'vitest';
import { when } from './when.ts';

const now = Date.parse('2026-03-20T12:00:00Z');

test.each([
  ['2026-03-20T11:59:30Z', 'just now'],
  ['2026-03-20T11:58:30Z', '1m ago'],
  ['2026-03-20T09:00:00Z', '3h ago'],
  ['2026-03-17T11:00:00Z', '3d ago'],
  ['2026-03-12T11:00:00Z', '2026-03-12'],
  ['2026-03-21T08:05:00Z', '2026-03-21 08:05'],
  ['some day', 'some day'],
])('%s is %s', (time, text) => expect(when(time, now)).toBe(text));
