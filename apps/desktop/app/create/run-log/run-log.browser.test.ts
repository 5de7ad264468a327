// What the service is told of create runs, and that neither its failures nor a leaving page lose or double an event.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CreateFlowEvent, CreateFlowSession } from '#shared/service/create-runs.ts';
import { AFTER_MAX_MS, followedRun } from './followed-run.ts';
import {
  endFlowRun,
  endFlowRunForReason,
  recordAfterRun,
  recordFlowAction,
  recordFlowAttach,
  recordFlowCard,
  setFlowRunDoor,
  setNextFlowRunOrigin,
  startFlowRun,
  typedField,
} from './run-log.ts';
import { FLUSH_AFTER_MS, flush, MAX_FAILS } from './send-events.ts';

let batches: { session: CreateFlowSession; events: CreateFlowEvent[]; keepalive: boolean }[];
let answer: () => Promise<number> | number;

const events = () => batches.flatMap((batch) => batch.events);
const sent = () => vi.advanceTimersByTimeAsync(FLUSH_AFTER_MS);

beforeEach(() => {
  vi.useFakeTimers();
  batches = [];
  answer = () => 204;
  vi.stubGlobal('fetch', async (_: string, { body, keepalive }: RequestInit) => {
    batches.push({ ...JSON.parse(body as string), keepalive });
    const status = await answer();
    return { status, ok: status < 300 };
  });
});
// The run log keeps its state in modules, which outlive a test. The timers run after the open run
// is ended and before the clock and `fetch` are given back, so that its buffer is emptied here.
afterEach(async () => {
  answer = () => 204;
  endFlowRun('abandoned');
  setFlowRunDoor(null);
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// A reason that names a failure wins even over a cancel. A notice turns a plain ending into a
// failure, unless a stop was recorded too, which makes it abandoned.
it.each([
  ['open-now', false, '', 'completed'],
  ['chat-superseded-composer', false, '', 'completed'],
  ['cancel', true, '', 'abandoned'],
  ['to-templates', false, '', 'abandoned'],
  ['clone-failed', true, '', 'failed'],
  ['open-now', false, 'notice', 'failed'],
  ['open-now', false, 'notice stop', 'abandoned'],
])('%s (cancelled: %s, seen: %s) ends as %s', async (reason, cancelled, seen, outcome) => {
  startFlowRun('ai-create');
  if (seen.includes('notice')) recordFlowCard('open', 'notice');
  if (seen.includes('stop')) recordFlowAction('stop');
  endFlowRunForReason(reason, cancelled);
  await sent();
  expect(events().at(-1)).toMatchObject({ type: 'end', kind: outcome, payload: { v: 1, reason } });
});

it('tells the shape of what was attached and typed, never the words', async () => {
  recordFlowAttach([
    { kind: 'file', name: 'Secret plan.PDF', type: 'Application/PDF', size: 10.6 },
    { kind: 'file', name: 'secret.toolongending' },
    { kind: 'url', url: 'https://Example.test/secret' },
  ]);
  startFlowRun('ai-create');
  recordFlowCard('open', 'name');
  // Both handlers need the same object, since the text at focus is kept under it. Trimmed, `
  // secret ` counts 6.
  const [field, currentTarget] = [typedField('named'), { value: '' }];
  field.onFocus({ currentTarget });
  currentTarget.value = ' secret ';
  field.onBlur({ currentTarget });
  await sent();
  const early = { early: true, batch: 3, step: null };
  expect(events().map(({ payload }) => payload)).toMatchObject([
    { ...early, ext: 'pdf', mime: 'application/pdf', bytes: 11 },
    { ...early, ext: 'none', mime: 'unknown' },
    { ...early, ext: 'link', host: 'example.test' },
    { op: 'open' },
    { step: 'name', chars: 6 },
  ]);
  expect(JSON.stringify(batches)).not.toMatch(/secret/i);
});

// An origin is fresh for less than 30 seconds, so at 31 000 ms it is dropped and the surface comes
// from the path. `thread-12` is left out for its hyphen.
it.each([
  [4000, 'thread123', { surface: 'chat', chatThread: 'thread123' }],
  [4000, 'thread-12', { surface: 'chat', chatThread: undefined }],
  [31_000, 'thread123', { surface: 'app', chatThread: undefined }],
])('a run %i ms after a hand-over from %s', async (later, chatThread, expected) => {
  setNextFlowRunOrigin({ surface: 'chat', chatThread, door: 'presentation' });
  vi.advanceTimersByTime(later);
  startFlowRun('ai-create');
  recordFlowAction('chip_toggle');
  await sent();
  const { client, flow } = batches[0]!.session;
  expect({ surface: client.surface, chatThread: client.chatThread }).toEqual(expected);
  // The door is kept apart from the origin and doesn't age, so the flow is the same in all three
  // cases.
  expect(flow).toBe('deck-ai');
});

it.each([
  [400, 1],
  [503, MAX_FAILS],
])('a batch that is answered %i is sent %i times', async (status, times) => {
  answer = () => status;
  startFlowRun('ai-create');
  recordFlowAction('chip_toggle');
  // A 400 settles the batch at once. After a 503 each flush schedules the next, and this ends only
  // because the events are dropped at the `MAX_FAILS`th failure.
  await vi.runAllTimersAsync();
  expect(batches).toHaveLength(times);
});

it('sends what comes while a batch is on its way, and nothing twice', async () => {
  const slow = Promise.withResolvers<number>();
  answer = () => slow.promise;
  startFlowRun('ai-create');
  recordFlowAction('first');
  // Takes `first` along and hangs. The new start then adds `abandoned` to the same run's buffer;
  // only the events that were sent are removed, so the rest goes in a batch of its own.
  void flush();
  startFlowRun('deck-ai');
  slow.resolve(204);
  await sent();
  expect(events().map(({ kind, seq }) => [kind, seq])).toEqual([
    ['first', 1],
    ['abandoned', 2],
  ]);
});

it('ends the run of a page that is left, in a request that outlives it', () => {
  startFlowRun('ai-create');
  window.dispatchEvent(new Event('pagehide'));
  // No timer is advanced: the request has to be made before the `pagehide` handler returns.
  expect(batches).toMatchObject([
    { keepalive: true, events: [{ kind: 'abandoned', payload: { reason: 'pagehide' } }] },
  ]);
});

it('follows a completed run for a while', async () => {
  startFlowRun('ai-create');
  endFlowRun('completed');
  recordAfterRun('preview_exit');
  await sent();
  expect(events().at(-1)).toMatchObject({ kind: 'preview_exit', seq: 2, payload: { after: true, step: null } });
  // The time is counted anew from the after-run step and the run is still followed at exactly
  // `AFTER_MAX_MS`; the 3 seconds that `sent` took put it over.
  vi.advanceTimersByTime(AFTER_MAX_MS);
  expect(followedRun()).toBeNull();
});
