/*
 * Drives `followListed` through fake minutes to show that a failed read and an empty list differ:
 * the first tells nothing of the run, the second counts as a miss.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { followListed } from './read-runs.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const toEnd = { hear: ({ state }: { state?: string }) => (state === 'done' ? state : undefined) };

test('a run is followed on when the service could not be reached for a while', async () => {
  let isOnline = false;
  vi.stubGlobal('fetch', async () => {
    if (!isOnline) throw new TypeError('Failed to fetch');
    return Response.json({ runs: [{ id: 'v1', state: 'done' }] });
  });
  const end = followListed('v1', toEnd);
  await vi.advanceTimersByTimeAsync(60_000);
  isOnline = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await end).toBe('done');
});

test('a run that is no longer listed is given up', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ runs: [] }));
  // The expectation is attached before the clock moves, because the rejection comes while the
  // timers run and would otherwise be reported as unhandled.
  const end = expect(followListed('v1', toEnd)).rejects.toThrow('gone');
  await vi.advanceTimersByTimeAsync(60_000);
  await end;
});
