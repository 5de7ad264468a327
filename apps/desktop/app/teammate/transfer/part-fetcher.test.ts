/*
 * Runs the part fetcher against scripted answers on a fake clock, and checks the outcome and the
 * moment of each request. The last table checks how error codes are told to the person.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { httpPartFetcher } from './part-fetcher.ts';
import { mapCode } from './receive-error.ts';

// `setImmediate` stays real, so the loop in `fetched` can let promises settle between jumps of the
// clock.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }));
afterEach(() => void vi.useRealTimers());

type Said = 'lost' | number;

/** What comes of a part whose requests are answered so, each after `takes`; then with 204. */
async function fetched(answers: Said[], { sealed = false, takes = 0, cancelAt = 0 } = {}) {
  const asked: number[] = [];
  const started = Date.now();
  const cancel = new AbortController();
  const fetchPart = httpPartFetcher({
    url: (part) => `/parts/${part}`,
    sealed,
    async fetchImpl() {
      asked.push(Date.now() - started);
      if (takes) await new Promise((resolve) => setTimeout(resolve, takes));
      const said = answers.shift() ?? 204;
      if (said === 'lost') throw new TypeError('Failed to fetch');
      // A `Response` with status 204 must have a null body; its constructor throws otherwise,
      // which would count as a lost request.
      return new Response(said === 204 ? null : 'bytes', { status: said });
    },
  });
  if (cancelAt) setTimeout(() => cancel.abort(), cancelAt);
  let outcome: string | undefined;
  void fetchPart(3, cancel.signal).then(
    (bytes) => {
      outcome = new TextDecoder().decode(bytes);
    },
    (error) => {
      outcome = error.code;
    },
  );
  // Ends only with a non-empty outcome, so each way out must set one.
  while (!outcome) {
    await new Promise((resolve) => setImmediate(resolve));
    await vi.runOnlyPendingTimersAsync();
  }
  return { outcome, asked, took: Date.now() - started };
}

// Failures pause 250 ms, then 500, and the third gives up. A 204 is no failure: it pauses 250 each
// time, and may come more than three times while the delivery isn't sealed.
test.each<[answers: Said[], outcome: string, asked: number[]]>([
  [[503, 503, 200], 'bytes', [0, 250, 750]],
  [[503, 503, 503], 'download', [0, 250, 750]],
  [['lost', 500, 'lost'], 'download', [0, 250, 750]],
  [[204, 204, 204, 200], 'bytes', [0, 250, 500, 750]],
  [[404], 'gone', [0]],
  [[410], 'gone', [0]],
  [[401], 'forbidden', [0]],
  [[403], 'forbidden', [0]],
  [[400], 'download', [0]],
])('a part answered with %j', async (answers, outcome, asked) => {
  expect(await fetched(answers)).toMatchObject({ outcome, asked });
});

test('a part that is still to come is waited for, and one that never comes is given up', async () => {
  // An answer that took 1000 ms or more is followed by the next request without a pause.
  expect(await fetched([204, 200], { takes: 1500 })).toMatchObject({ outcome: 'bytes', asked: [0, 1500] });
  expect(await fetched([], { sealed: true })).toMatchObject({ outcome: 'gone', asked: [0, 250, 500] });
  const late = await fetched([], { takes: 20_000 });
  expect(late.outcome).toBe('part-timeout');
  // At 600,000 ms the limit is reached but not passed, so one more request of 20 seconds is made.
  expect(late.took).toBeGreaterThan(600_000);
  // The cancel comes at 1000, within the pause from 800 to 1050, and ends it early.
  expect(await fetched([], { takes: 100, cancelAt: 1000 })).toMatchObject({ outcome: 'aborted' });
});

test.each([
  ['hash-mismatch', 'hash-mismatch'],
  ['worker-slow', 'download'],
  ['gone', 'download'],
  ['wrong-ask', 'corrupt'],
  ['frame-did-not-open', 'corrupt'],
])('%s is told as %s', (code, shown) => expect(mapCode(code)).toBe(shown));
