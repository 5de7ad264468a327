/*
 * Checks the plain functions behind the transfer lines and the self-take without a screen, with
 * times passed in where they matter. Transfers run through transferState, which remembers each
 * delivery by its id in a map of the module, and the marks of noteTake live in a shared store as
 * well. The tests therefore use ids of their own, and calls that share an id build on each other
 * in order. Rates and remaining times are also tried directly on a memo made in the test, where
 * each step can be followed.
 */
import { expect, test } from 'vitest';
import type { Transfer } from '#shared/teammate/records/asks.ts';
import { FIRST_STATE } from '../../model/model-state.ts';
import { candidate, HERE, opened, receivedAsk, sentAsk, target } from '../scripted/records.ts';
import { bytesPair } from './byte-texts.ts';
import { noteTake, selfSearchedLine, selfTake } from './self-take.ts';
import { statusRows } from './status-rows.ts';
import { statusWords } from './status-words.ts';
import { type EtaMemo, steadyEta, timeLeft } from './steady-eta.ts';
import { newMemo, noteBytes, transferState } from './transfer-state.ts';

const START = Date.parse('2026-03-02T12:00:00Z');
const MB = 1024 * 1024;

/**
 * The last part came at START, so the seconds a test adds to START are the length of the silence.
 * With 0 parts, the count of parts can't make a transfer "finishing".
 */
function transfer(deliveryId: string, bytesDone: number, more: Partial<Transfer> = {}): Transfer {
  const permissions = { pause: false, resume: false, cancel: true };
  const lastPartAt = new Date(START).toISOString();
  return {
    deliveryId,
    bytesDone,
    bytesTotal: 100 * MB,
    partsDone: 0,
    parts: 0,
    paused: false,
    lastPartAt,
    permissions,
    ...more,
  };
}

test('what was shown never goes back, and is never more than the whole', () => {
  // All three calls share the delivery "back", so the 60 MB of the first are still remembered when
  // the second reports 10 MB.
  const at = (bytes: number, second: number, more?: Partial<Transfer>) =>
    transferState(transfer('back', bytes, more), { local: null, now: START + second * 1000 });
  expect(at(60 * MB, 0).done).toBe(60 * MB);
  expect(at(10 * MB, 1).done).toBe(60 * MB);
  expect(at(900 * MB, 2)).toMatchObject({ done: 100 * MB, fraction: 1, kind: 'finishing' });
  // A total of 0 is raised to 1, which keeps the fraction from dividing by zero.
  expect(transferState(transfer('empty', 0, { bytesTotal: 0 }), { local: null, now: START }).total).toBe(1);
});

// The limit is 25 s of silence, so 24 and 26 lie on either side of it. Without a last part the
// date is NaN, no comparison with it is true, and the transfer counts as moving even after 600 s.
test.each<[string, Partial<Transfer>, number, string]>([
  ['held by its owner', { paused: true }, 0, 'paused'],
  ['all parts there, bytes still counted', { parts: 4, partsDone: 4 }, 0, 'finishing'],
  ['silent for 26 s', {}, 26, 'stalled'],
  ['silent for 24 s', {}, 24, 'moving'],
  ['nothing came yet', { lastPartAt: null }, 600, 'moving'],
])('a transfer, %s', (name, more, second, kind) => {
  const state = transferState(transfer(name, MB, more), { local: null, now: START + second * 1000 });
  expect(state.kind).toBe(kind);
});

test('the device that sends follows its own upload, as far as it is of this file', () => {
  const local = { deliveryId: 'own', bytesDone: 50 * MB, bytesTotal: 100 * MB, phase: 'sending' } as const;
  // A minute after the last part this would be stalled. An own upload that is ahead sets the last
  // part to now, which keeps it moving; progress of another delivery is ignored, and the 5 MB
  // stand.
  const seen = (more: Partial<typeof local>, deliveryId = 'own') =>
    transferState(transfer(deliveryId, 5 * MB), { local: { ...local, ...more }, now: START + 60_000 });
  expect(seen({})).toMatchObject({ done: 50 * MB, kind: 'moving' });
  expect(seen({}, 'another').done).toBe(5 * MB);
});

test('the rate is smooth: a long gap says more than a short one, and no time passes twice', () => {
  const after = (gapMs: number): number => {
    const memo = newMemo();
    noteBytes(memo, 0, 0);
    noteBytes(memo, 1000, 1000);
    // No time has passed since the sample before, so this one is dropped. Taken in, it would mean
    // dividing by zero.
    noteBytes(memo, 1000, 5000);
    expect(memo.ema).toBe(1000);
    // The new rate is 9000 bytes a second for either gap. After 100 ms it weighs about 0.025 and
    // lifts the 1000 to about 1200; after 10 s it weighs about 0.92 and lifts it to about 8340.
    noteBytes(memo, 1000 + gapMs, 1000 + 9 * gapMs);
    return memo.ema!;
  };
  expect(after(100)).toBeLessThan(1300);
  expect(after(10_000)).toBeGreaterThan(8000);
});

test('the time left counts down while a file comes evenly, and is gone when it is held', () => {
  const shown: unknown[] = [];
  for (let second = 0; second <= 40; second++) {
    const now = START + second * 1000;
    const lastPartAt = new Date(now).toISOString();
    const { eta } = transferState(transfer('even', second * 2 * MB, { lastPartAt }), { local: null, now });
    const text = eta ? `${eta.n} ${eta.key}` : null;
    if (text !== shown.at(-1)) shown.push(text);
  }
  // At 2 MB a second no time is given until the file has moved for 2 s. Then 96 MB are left, which
  // makes 48 s, rounded up to 50. At second 5 the value becomes 45, and it is shown at second 6,
  // once seen twice.
  expect(shown.slice(0, 6)).toEqual([null, '50 sec', '45 sec', '40 sec', '35 sec', '30 sec']);
  const held = transferState(transfer('even', 80 * MB, { paused: true }), { local: null, now: START + 41_000 });
  expect(held).toMatchObject({ eta: null, rateBps: 0 });
});

// Each row gives the first time in seconds, then what is seen later and when. From 40, a step to
// 45 is within the five seconds that never show. 50 is seen at 1 s, passed over at 1.5 s because
// 900 ms haven't gone by, and taken at 2 s. A 30 in between starts the count again. 4000 s are
// 11.1 tenths of an hour, rounded up to 1.2.
test.each<[string, number, [second: number, left: number][], string]>([
  [
    'a small step up is never shown',
    40,
    [
      [1, 45],
      [2, 45],
      [3, 45],
    ],
    '40 sec',
  ],
  [
    'a larger one once it was seen twice',
    40,
    [
      [1, 50],
      [1.5, 50],
      [2, 50],
    ],
    '50 sec',
  ],
  [
    'not when something else came between',
    40,
    [
      [1, 50],
      [2, 30],
      [3, 50],
    ],
    '40 sec',
  ],
  [
    'also down',
    600,
    [
      [1, 240],
      [2, 240],
    ],
    '4 min',
  ],
  ['an hour is told in tenths', 4000, [], '1.2 hr'],
])('the time left: %s', (_, first, seen, text) => {
  const memo: EtaMemo = { eta: null, pending: null, evalAt: 0 };
  steadyEta(memo, 0, timeLeft(first));
  for (const [second, left] of seen) steadyEta(memo, second * 1000, timeLeft(left));
  expect(`${memo.eta!.n} ${memo.eta!.key}`).toBe(text);
});

// What is done is rounded down and told in the unit of the total, so one byte short of 1 MB reads
// 0.9. The units go by 1024: 1,000,000,000 bytes are 953.7 MB, shown as 954. A locale that doesn't
// exist must still give a text.
test.each([
  [MB - 1, MB, 'en', '0.9 of 1 MB'],
  [MB, MB, 'en', '1.0 of 1 MB'],
  [0, 48.25 * MB, 'de', '0,0 of 48,3 MB'],
  [999_999_999, 1_000_000_000, 'en', '953 of 954 MB'],
  [1, 2, 'en', '1 of 2 B'],
  [3 * 1024 * MB, 4 * 1024 * MB, 'no such language', '3.00 of 4 GB'],
])('%d of %d bytes in %s: %s', (done, total, locale, text) => {
  const pair = bytesPair(done, total, locale);
  expect(`${pair.done} of ${pair.total} ${pair.unit}`).toBe(text);
});

test('a whole file never reads complete before its last byte', () => {
  for (const total of [3, 1500, 1_000_000, 7_654_321, 123_456_789, 9_876_543_210]) {
    const [before, whole] = [bytesPair(total - 1, total, 'en'), bytesPair(total, total, 'en')];
    // The separator of thousands is removed because Number can't read it. Comparing numbers lets
    // "1.0" equal "1".
    expect(Number(whole.done.replace(',', ''))).toBe(Number(whole.total.replace(',', '')));
    expect(before.done).not.toBe(whole.done);
  }
});

/** Asked from Ada's browser of her own computers. */
const own = (id: string, more = {}) =>
  receivedAsk(id, 'the lease', { scope: 'self', requesterDeviceId: HERE, ...more });
const lease = candidate('a', 'Lease.pdf');
const secret = candidate('b', 'Lease payslip.pdf', { sensitive: ['id-number'] as never });

// Starts from an ask that is taken and changes one thing at a time, so each reason is seen alone.
test('one’s own computer is taken at its word only where the ask was made here, and the file is clear and not private', () => {
  const r = own('clear');
  const { offer } = opened(r, [lease]);
  const given = { r, deviceId: HERE, shape: 'choose', offer, value: null } as const;
  const why = (change: Partial<Parameters<typeof selfTake>[0]>): string => {
    const take = selfTake({ ...given, ...change });
    return take.kind === 'hold' ? take.why : take.kind;
  };
  expect(selfTake(given)).toMatchObject({ kind: 'file', ref: 'a' });
  expect(why({ r: receivedAsk('clear', 'the lease') })).toBe('not-self');
  expect(why({ deviceId: 'another' })).toBe('not-asked-here');
  expect(why({ r: own('clear', { target: { status: 'SENT' } }) })).toBe('decided');
  const sendFailed = { agentDeviceId: 'c', reason: 'gone' as const };
  expect(why({ r: own('clear', { target: { sendFailed } }) })).toBe('failed-send');
  expect(why({ offer: null })).toBe('no-list');
  expect(why({ shape: 'number' })).toBe('no-value');
  expect(why({ shape: 'number', value: { ref: 'a', aref: 'x' } })).toBe('value');
  expect(why({ shape: 'set' })).toBe('shape');
  expect(why({ offer: { ...offer, decision: 'single' } })).toBe('no-default');
  expect(why({ offer: { ...offer, candidates: [secret] } })).toBe('sensitive');
  // Comes last because the mark stays in the store: from here on, any ask with this target is
  // held.
  noteTake('clear-target', 'by-hand');
  expect(why({})).toBe('by-hand');
});

test('it is told what one’s own computer has found', () => {
  const line = (id: string, rows: (typeof lease)[], more = {}) => {
    const r = own(id);
    return selfSearchedLine(r, HERE, opened(r, rows, more));
  };
  expect(line('one', [lease])).toEqual({ line: 'taking', computer: 'Ada’s computer' });
  expect(line('none', []).line).toBe('none');
  expect(line('locked', [secret]).line).toBe('locked');
  // The decision "single" keeps either row from being the default, so the two are counted and the
  // line is "few".
  expect(line('few', [lease, candidate('c', 'Lease 2.pdf')], { decision: 'single' }).line).toBe('few');
  expect(selfSearchedLine(own('unopened'), HERE, undefined).line).toBe('looked');
});

test('who asked somebody is told how many files come as one answer', () => {
  const answerSet = { batchId: 'set', files: 3 };
  const ask = sentAsk('set', 'all invoices', {
    targets: [target('t', { status: 'arriving', answerSet })],
  });
  const [row] = statusRows(ask, FIRST_STATE, 'online');
  // Joins the key and the values given to it, so the expected text shows both the choice of words
  // and what was filled in. Its capital T comes from statusWords.
  const t = ((key: string, given: object) => [key, ...Object.values(given)].join(' ')) as never;
  const env = { t, locale: 'en', tm: { state: FIRST_STATE }, th: { name: 'Ben Okafor' } } as never;
  expect(statusWords(env, ask, row!)).toBe('Teammate.thread.answeredSet Ben 3');
});
