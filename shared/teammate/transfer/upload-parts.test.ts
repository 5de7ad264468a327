/*
 * Runs `uploadParts` against a service that exists only as a script of answers, and checks how
 * long it waits, what it tells and how it ends. `uploaded` does the work for the tests: it starts
 * an upload without awaiting it, notes the time of each request, and moves a faked clock until
 * there is an outcome. Two scripts feed it, `answers` for the parts and `states` for the polls
 * during a pause, and both are used up as requests come in. Since time moves only with the timers,
 * or by the jump in `answer`, the waits can be compared to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TransferProgress } from '../records/host-event.ts';
import { type FetchRaw, uploadParts } from './upload-parts.ts';

beforeEach(() => {
  // `setImmediate` stays real: `uploaded` needs it to let the digests and promises settle before
  // it moves the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  // The random share of a busy wait, up to 399 ms, becomes 0; otherwise the waits below couldn't
  // be exact.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** 'asleep': the computer sleeps for a night, and the network isn't back yet. */
type Said = 'lost' | 'asleep' | number | [status: number, body: object, retryAfter?: string];

/**
 * Far more than the six minutes from which `networkWindow` takes a gap for sleep. Were it counted,
 * the ten minutes would be over at once.
 */
const NIGHT_MS = 8 * 3600_000;

function answer(said: Said | undefined): Response {
  // The clock jumps while the request is on its way, so the night falls between two failed tries.
  if (said === 'asleep') vi.setSystemTime(Date.now() + NIGHT_MS);
  if (said === 'lost' || said === 'asleep') throw new TypeError('Failed to fetch');
  // A bare number gets an empty object as its body, and a script that has run out answers 200.
  const [status, body, after] = Array.isArray(said) ? said : [said ?? 200, {}];
  return Response.json(body, { status, headers: after ? { 'Retry-After': after } : {} });
}

/**
 * One byte each, so that the count of parts is also `bytesTotal`.
 */
async function* partsOf(count: number) {
  for (let part = 0; part < count; part++) yield new Uint8Array([part]);
}

/**
 * Uploads to a service that answers each part with what comes next, then with 200; as long as there are `states`, it holds
 * the parts, and answers with the next of these when it is asked how things are. Time passes by itself.
 */
async function uploaded(answers: Said[], { parts = 1, states = [] as Said[] } = {}) {
  const asked: { at: number; part: string }[] = [];
  const polled: number[] = [];
  const told: TransferProgress[] = [];
  const started = Date.now();
  const fetchRaw: FetchRaw = async (path, { method } = {}) => {
    // The question about a pause is sent without a method, which tells it from a part.
    if (method !== 'PUT') {
      polled.push(Date.now() - started);
      return answer(states.shift());
    }
    asked.push({ at: Date.now() - started, part: /(\d+)\?/.exec(path)![1]! });
    // Nothing is taken from `answers` here. The poll that takes the last state opens the way for
    // the parts.
    if (states.length) return answer([409, { error: 'Paused' }]);
    // A 'lost' that stands last is never used up: the network stays away for good.
    return answer(answers.length > 1 || answers[0] !== 'lost' ? answers.shift() : 'lost');
  };
  let outcome: unknown;
  const upload = { targetId: 't', deliveryId: 'd', deviceId: 'me', bytesTotal: parts, parts: partsOf(parts) };
  void uploadParts(upload, { fetchRaw, onProgress: (progress) => told.push(progress), log: { info() {} } })
    .then(() => 'sent')
    .catch((error: Error & { code?: string; status?: number }) => {
      // A code goes before the message, and a status comes after: "STOPPED 409". Without a code
      // the status may appear twice, as in "part 500 500", for the message already ends with it.
      return [error.code ?? error.message, ...(error.status ? [error.status] : [])].join(' ');
    })
    .then((end) => {
      outcome = end;
    });
  while (!outcome) {
    await new Promise((resolve) => setImmediate(resolve));
    // Only timers that are already set run, so a wait that begins meanwhile takes another round.
    await vi.runOnlyPendingTimersAsync();
  }
  // Between one request and the next, whichever part they are for; only with a single part are
  // these the waits between its tries.
  const waits = asked.slice(1).map(({ at }, index) => at - asked[index]!.at);
  return { outcome, waits, asked, polled, told };
}

// Nine times 500 use up the eight busy waits, and the ninth finds none left. Of a header's 2
// seconds and a body's 5 the longer counts; a date isn't a number and leaves the usual 100 ms.
// After nine lost tries a 503 waits 100 ms again, because an outage sets the count back.
test.each<[name: string, answers: Said[], outcome: string, waits: number[]]>([
  ['a busy service', [503, 429], 'sent', [100, 300]],
  ['a wait that is asked for', [[503, {}, '10']], 'sent', [10_000]],
  ['at most half a minute', [[503, {}, '120']], 'sent', [30_000]],
  ['a wait in the body', [[429, { retryAfterSeconds: 5 }, '2']], 'sent', [5000]],
  ['a wait that is a date', [[503, {}, 'Mon, 28 Dec 2026 04:00:00 GMT']], 'sent', [100]],
  [
    'a service that stays busy',
    Array(9).fill(500),
    '[teammate-choose] part 500 500',
    [100, 300, 800, 2000, 4000, 4000, 8000, 8000],
  ],
  ['an ask that is over', [[409, { error: 'AskClosed' }]], 'STOPPED 409', []],
  ['a delivery that was stopped', [410], 'STOPPED 410', []],
  ['another refusal', [[409, { error: 'Odd' }]], '[teammate-choose] part 409 409', []],
  [
    'a service that is busy after an outage',
    ['lost', 'lost', 'lost', 'lost', 'lost', 'lost', 'lost', 'lost', 'lost', 503],
    'sent',
    [1000, 2000, 4000, 8000, 8000, 8000, 8000, 8000, 8000, 100],
  ],
  [
    'a night’s sleep in the middle of an outage',
    ['lost', 'asleep', 'lost', 200],
    'sent',
    [1000, NIGHT_MS + 2000, 4000],
  ],
])('a part meets %s', async (_, answers, outcome, waits) => {
  // The lengths must match too: an empty list proves that there was no second try.
  expect(await uploaded(answers)).toMatchObject({ outcome, waits });
});

test('a network that stays away ends the upload after ten minutes, and says so meanwhile', async () => {
  const { outcome, asked, told } = await uploaded(['lost']);
  expect(outcome).toBe('Failed to fetch');
  // The tries come at 0, 1, 3, 7 and 15 seconds, then every 8. The one at 599 seconds is still
  // within the window, and the one at 607 is the last.
  expect(asked.at(-1)!.at).toBeGreaterThan(600_000);
  expect(asked.at(-1)!.at).toBeLessThan(620_000);
  expect(told.at(-1)).toMatchObject({ phase: 'waiting-network', bytesDone: 0, etaSeconds: null });
});

test('parts that the owner holds wait together, and go when they may', async () => {
  const went = await uploaded([], {
    parts: 2,
    states: [[200, { paused: true }], 503, [200, { paused: false }]],
  });
  // The polls wait 1500, 2000 and 2500 ms, and the 503 among them doesn't end the pause. Both
  // parts share one wait; if each asked for itself, there would be more polls.
  expect(went).toMatchObject({ outcome: 'sent', polled: [1500, 3500, 6000] });
  expect(new Set(went.asked.map(({ part }) => part)).size).toBe(2);
  expect(went.told.map(({ phase }) => phase).slice(0, 2)).toEqual(['paused', 'sending']);

  // At 5 seconds a poll at most, this hold lasts about 16 minutes, longer than the network's
  // window. It passes because an answer ends the count, and the 503 starts a new one.
  const long = Array<Said>(200).fill([200, { paused: true }]);
  expect(await uploaded([], { states: [...long, 503, [200, {}]] })).toMatchObject({ outcome: 'sent' });

  const over = await uploaded([], { parts: 2, states: [[200, { sealed: true }]] });
  // The 409 isn't the service's, which answered 200: `uploadParts` gives it to a delivery that is
  // already sealed.
  expect(over).toMatchObject({ outcome: 'STOPPED 409', polled: [1500] });
});

test('after a failure those on their way arrive, and no other starts', async () => {
  const { outcome, asked, told } = await uploaded([503, 400, 503, 503], { parts: 20 });
  expect(outcome).toBe('[teammate-choose] part 400 400');
  // As many as may be on their way at once. Which of them meets the 400 doesn't matter.
  expect(new Set(asked.map(({ part }) => part)).size).toBe(4);
  // The other three arrive after their busy wait, but within 250 ms of each other, so the last
  // telling may not count them all.
  expect(told.at(-1)?.bytesDone).toBeGreaterThan(0);
});
