// The staff's sections about the AI read one past: what one of them stops, the others show as stopped.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AiCallFigures, GenQueue, GenRunDetail, GenRunList } from '#shared/service/admin/generation.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import { People } from '../../accounts/people.ts';
import { runsOf } from '../../ai/generation-runs.ts';
import type { PersonsCall, World } from '../../serving/area.ts';
import { windowOf } from '../analytics/measures/window.ts';
import { historyUntil } from '../history/history.ts';
import { inferenceOf } from '../machines/inference-server.ts';
import { callsBetween, runsSince } from './all-runs.ts';
import { generationStaffRoutes } from './generation-routes.ts';

/**
 * Months count from 0 here, so 10 is November. Noon lies in the middle of a UTC day, which matters
 * to the number of buckets below.
 */
const NOON = Date.UTC(2026, 10, 18, 12);

let folder: string;
let world: World;
let ask: <Answer>(route: string, query?: Record<string, string>, run?: string) => Promise<Answer>;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-generation-'));
  // Only Date stands still; timers stay real. It moves when a test sets it, also backwards.
  vi.useFakeTimers({ toFake: ['Date'], now: NOON });
  const people = new People(join(folder, 'people.json'));
  // The world has just these two parts, and the cast hides that from the compiler. Code that comes
  // to need another part finds it undefined here.
  world = { options: { folder }, people } as unknown as World;
  const person = people.find('id', 'ada')!;
  ask = async <Answer>(route: string, query = {}, run = '') => {
    // `param` gives the run's id whatever name it is asked for, which is enough while the routes
    // have a single parameter.
    const call = { person, query: new URLSearchParams(query), param: () => run };
    // Each time as after a new start: what was stopped is kept.
    const routes = generationStaffRoutes({ ...world });
    return (await routes[route]!.answer(call as unknown as PersonsCall)) as Answer;
  };
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

test('a run goes from the queue to its end, unless somebody stops it', async () => {
  const run = historyUntil(NOON)
    .generations(NOON - 86_400_000)
    .find(({ status }) => status === 'COMPLETED')!;
  // Sets the clock, then asks the queue and the run itself. An undefined first value means that
  // the run isn't in the queue.
  const statusAt = async (time: number): Promise<(string | undefined)[]> => {
    vi.setSystemTime(time);
    const { jobs } = await ask<GenQueue>('GET /sys-admin/gen-queue');
    const { status } = await ask<GenRunDetail>('GET /sys-admin/analytics/gen-runs/:run', {}, run.id);
    return [jobs.find(({ id }) => id === run.id)?.status, status];
  };
  const kill = () => ask('POST /sys-admin/analytics/gen-runs/:run/kill', {}, run.id);
  expect(await statusAt(run.at + 1)).toEqual(['QUEUED', 'QUEUED']);
  // The end itself already counts as over, because `runAt` compares with `endedAt <= now`.
  expect(await statusAt(run.endedAt)).toEqual([undefined, 'COMPLETED']);
  // Too late to stop it, so nothing is written down. That is why the clock can go back in the next
  // step and find the run at work.
  expect(await kill()).toEqual({ killed: false, priorStatus: 'COMPLETED' });
  expect(await statusAt(run.startedAt + 1)).toEqual(['RUNNING', 'RUNNING']);
  expect(await kill()).toEqual({ killed: true, priorStatus: 'RUNNING' });
  // The history still has the run as completed. The moment of the kill takes the place of its end,
  // and the status becomes CANCELLED.
  expect(await statusAt(run.endedAt + 1)).toEqual([undefined, 'CANCELLED']);
  const { calls } = await ask<GenRunDetail>('GET /sys-admin/analytics/gen-runs/:run', {}, run.id);
  // It was stopped a millisecond after it had begun, so `callsBetween` leaves out the calls after
  // that moment and one remains.
  expect(calls).toHaveLength(1);
});

test('the figures of the calls add up to what the past holds, and a page of runs has its own calls', async () => {
  // The same start as the route works out for 7 days; with another one the sums couldn't match.
  const calls = historyUntil(NOON).aiCalls(windowOf(7, NOON).since);
  const { groups, buckets } = await ask<AiCallFigures>('GET /sys-admin/ai-calls', { days: '7' });
  // The first bucket begins at midnight and now is noon, 6.5 days later: rounded down and with one
  // added, that makes 7.
  expect(buckets).toHaveLength(7);
  const sum = (numbers: number[]) => numbers.reduce((total, one) => total + one, 0);
  expect(sum(groups.map((group) => group.calls))).toBe(calls.length);
  expect(sum(buckets.flatMap((bucket) => Object.values(bucket.calls)))).toBe(calls.length);
  // Nearly equal is enough, as fractions added up in another order may differ in their last
  // digits.
  expect(sum(buckets.map(({ costUsd }) => costUsd))).toBeCloseTo(sum(calls.map(({ costUsd }) => costUsd)));

  // The third page has the runs 101 to 150, so the week must hold at least that many.
  const { items } = await ask<GenRunList>('GET /sys-admin/analytics/gen-runs', { days: '7', page: '3' });
  expect(items).toHaveLength(50);
  // The rows count calls from a shorter time, around the runs of their page. Equal numbers show
  // that it cuts off none of them.
  for (const { generationId, callCount } of items)
    expect(callCount).toBe(calls.filter(({ generation }) => generation === generationId).length);
});

test('what somebody new asks for has their name, and why it has failed', () => {
  const { id, displayName } = world.people.addGuest();
  const asked: AiRequest = { callId: 'chat.edit', context: { filePath: 'a/b.html' }, messages: [] };
  // The same request goes to both: this tells whose it is, before `begin` makes a run of it.
  runsOf(world).askedBy(id, asked);
  const run = runsOf(world).begin(asked, () => {});
  run.ended('error', 'The disk is full');
  // The clock stands still, so the run was asked for exactly at noon. It is found because both
  // ends of the time count as inside.
  const [failed] = runsSince(world, NOON, NOON);
  expect(failed).toMatchObject({ status: 'FAILED', lastError: 'The disk is full' });
  expect(failed!.person).toMatchObject({ id, displayName, kind: 'guest' });
});

test('runs of the past have the name that somebody has now', () => {
  world.people.change(world.people.find('id', 'ben')!, { displayName: 'Benedikt' });
  const names = runsSince(world, NOON - 7 * 86_400_000, NOON)
    .filter(({ person }) => person?.id === 'ben')
    .map(({ person }) => person!.displayName);
  // If he had no runs, the set would be empty and this would fail, so it can't pass for nothing.
  expect(new Set(names)).toEqual(new Set(['Benedikt']));
});

test('while the service’s own AI server isn’t asked, vendors answer', () => {
  // Each time as after a new start of the service.
  const server = () => inferenceOf({ ...world });
  const vendorsFrom = (since: number) =>
    new Set(callsBetween({ ...world }, since, Date.now()).map((call) => call.vendor));
  // From noon on, the server isn't asked. Calls before noon stay local, which the longer of the
  // two times below shows.
  server().forceCold(true);
  vi.setSystemTime(NOON + 3600_000);
  expect(vendorsFrom(NOON - 3600_000)).toContain('local');
  expect(vendorsFrom(NOON)).not.toContain('local');
  // Stopped before the cold is lifted, so that the server isn't asked in the second hour either,
  // now for another reason.
  server().stop();
  server().forceCold(false);
  vi.setSystemTime(NOON + 2 * 3600_000);
  expect(vendorsFrom(NOON)).not.toContain('local');
  server().start();
  vi.setSystemTime(NOON + 3 * 3600_000);
  // Looks at the third hour alone, after the new start; the calls of the two hours before it stay
  // with the vendor.
  expect(vendorsFrom(NOON + 2 * 3600_000)).toContain('local');
});
