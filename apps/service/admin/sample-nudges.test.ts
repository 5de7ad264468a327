/*
 * Runs the nudging on a fake clock set just before a trouble of the sample past, and collects the
 * kinds that operators are told.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { World } from '../serving/area.ts';
import { historyUntil } from './history/history.ts';
import { nudgeForSamples } from './sample-nudges.ts';

const { from } = historyUntil(Date.UTC(2026, 10, 17, 12)).troubles(Date.UTC(2026, 10, 17, 11))[0]!;
// The first look, five seconds on, comes three seconds after the trouble begins, so its beginning
// lies in the stretch looked at.
beforeEach(() => void vi.useFakeTimers({ now: from - 2000 }));
afterEach(() => void vi.useRealTimers());

test('an operator hears when a trouble begins, and of what fails in it; nobody else is told', () => {
  let isThere = true;
  const told: string[] = [];
  const hasOperators = () => isThere;
  const end = nudgeForSamples({
    hasOperators,
    tellOperators: (kind) => told.push(kind),
  } as Partial<World> as World);
  vi.advanceTimersByTime(5000);
  expect(told).toEqual(['alert']);
  vi.advanceTimersByTime(5 * 60_000);
  expect(new Set(told)).toEqual(new Set(['alert', 'error']));
  const count = told.length;
  isThere = false;
  vi.advanceTimersByTime(60 * 60_000);
  // An operator is back, so the silence of the second hour can only come from end().
  isThere = true;
  end();
  vi.advanceTimersByTime(60 * 60_000);
  expect(told).toHaveLength(count);
});
