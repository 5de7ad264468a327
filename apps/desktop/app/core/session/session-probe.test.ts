/*
 * Checks how probeSession sorts the outcomes of a request and when it tries again. Waiting is
 * replaced by functions that return at once, and in the last test by a clock that moves only when
 * the probe sleeps.
 */
import { expect, test } from 'vitest';
import { probeSession } from './session-probe.ts';

const answer = (status: number, body: unknown = null): Promise<Response> =>
  Promise.resolve(new Response(JSON.stringify(body), { status }));

test.each([
  ['an account', () => answer(200, { id: 'u1' }), { kind: 'account', account: { id: 'u1' } }],
  ['nobody signed in', () => answer(401), { kind: 'signed-out' }],
  ['a broken service', () => answer(502), { kind: 'unreachable', attempts: 3 }],
  ['an answer without an account', () => answer(200, {}), { kind: 'unreachable', attempts: 3 }],
  ['no network', () => Promise.reject(new TypeError('failed to fetch')), { kind: 'unreachable', attempts: 3 }],
  ['an answer that never comes', () => new Promise<Response>(() => {}), { kind: 'unreachable', attempts: 3 }],
])('answers %s', async (_what, fetchMe, expected) => {
  // Two delays make three attempts. Only the time-out runs on a real timer: 5 ms end each request
  // that never answers.
  const probe = await probeSession({ fetchMe, delays: [1, 1], attemptTimeoutMs: 5, sleep: async () => {} });
  expect(probe).toEqual(expected);
});

test('tells of a slow start once', async () => {
  let time = 0;
  let told = 0;
  // The clock stands at 100 after the first wait and at 200 after the second, where 150 is passed;
  // the third wait, to 300, must not tell again.
  const sleep = async (ms: number): Promise<void> => {
    time += ms;
  };
  await probeSession({
    fetchMe: () => answer(503),
    delays: [100, 100, 100],
    slowAfterMs: 150,
    onSlow: () => told++,
    sleep,
    now: () => time,
  });
  expect(told).toBe(1);
});
