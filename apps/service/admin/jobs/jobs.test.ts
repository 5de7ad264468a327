// What staff stop stays stopped, and the run that it belongs to says what it lacks.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GradingStop, GradingWork, ScheduledJobList } from '#shared/service/admin/jobs.ts';
import { People } from '../../accounts/people.ts';
import type { PersonsCall, World } from '../../serving/area.ts';
import { gradings } from '../history/gradings.ts';
import { jobStaffRoutes } from './job-routes.ts';

/**
 * The tests call the staff's routes against a folder of their own, with the clock set by hand,
 * since the state of gradings and jobs follows from the time. The first moves the clock into the
 * middle of one panel, stops it, and looks at it again an hour after the run began. The second
 * goes through a whole day in half hours and collects the states it meets. Months count from zero,
 * so 10 is November.
 */
const NOON = Date.UTC(2026, 10, 18, 12);

let folder: string;
let ask: <Answer>(route: string, job?: string) => Promise<Answer>;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-jobs-'));
  // Only the date is played; real timers go on, so nothing awaited hangs on the test's clock.
  vi.useFakeTimers({ toFake: ['Date'], now: NOON });
  const people = new People(join(folder, 'people.json'));
  const world = { options: { folder }, people, workspaces: [] } as unknown as World;
  // The copy is a new object for each call, so a stop has to be found again by other means than
  // the identity of `world`.
  ask = async <Answer>(route: string, job = '') => {
    const call = { person: people.find('id', 'ada')!, param: () => job } as unknown as PersonsCall;
    // Each time as after a new start.
    return (await jobStaffRoutes({ ...world })[route]!.answer(call)) as Answer;
  };
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

test('stopping a seat stops those of its answer that aren’t done, and leaves the others', async () => {
  const run = gradings.between(NOON - 86_400_000, NOON).find(({ answers }) => answers.length === 4)!;
  const [first, second] = run.answers;
  const [done, atWork, waits] = first!.seats;
  // One millisecond into the second seat: the first is over by then and the third not yet begun,
  // which gives one seat of each kind.
  vi.setSystemTime(atWork!.at + 1);
  const stop = (id: string) => ask<GradingStop>('POST /sys-admin/grading/jobs/:job/cancel', id);
  expect(await stop('nobody')).toEqual({ found: false, cancelled: 0, siblingsCancelled: 0 });
  expect(await stop(done!.id)).toMatchObject({ found: true, cancelled: 0 });
  expect(await stop(waits!.id)).toEqual({
    found: true,
    cancelled: 1,
    siblingsCancelled: 1,
    priorStatus: 'QUEUED',
  });
  // The clock hasn't moved since the stop, so this also shows that a stop holds from its very
  // millisecond.
  expect(await stop(atWork!.id)).toMatchObject({ cancelled: 0, priorStatus: 'CANCELLED' });
  const { jobs } = await ask<GradingWork>('GET /sys-admin/grading');
  const statusOf = ({ id }: { id: string }) => jobs.find((job) => job.id === id)!.status;
  expect(second!.seats.map(statusOf)).toEqual(['QUEUED', 'QUEUED', 'QUEUED']);
  // Late enough for the run to be over, and within the 6 hours in which a run still tells of its
  // jobs.
  vi.setSystemTime(run.at + 3600_000);
  const { runs } = await ask<GradingWork>('GET /sys-admin/grading');
  const ended = runs.find(({ gradingRunId }) => gradingRunId === run.id)!;
  expect(ended).toMatchObject({ status: 'PARTIAL', answers: 4 });
  expect(ended.panelVerdicts).toBeLessThan(4);
  expect(ended.jobs!.CANCELLED).toBe(2);
});

test('a day shows each state that grading and scheduled jobs can have', async () => {
  const seen = new Set<string>();
  for (let at = NOON; at < NOON + 86_400_000; at += 1800_000) {
    vi.setSystemTime(at);
    const { runs } = await ask<GradingWork>('GET /sys-admin/grading');
    for (const { status } of runs) seen.add(status);
  }
  // Other states may turn up as well; these four must.
  expect([...seen].sort()).toEqual(expect.arrayContaining(['COMPLETED', 'EMPTY', 'PARTIAL', 'RUNNING']));
  // The clock still stands at the loop's last step, 11:30 on the next day, in the middle of an
  // hourly run. That gives "in-flight".
  const { jobs } = await ask<ScheduledJobList>('GET /sys-admin/jobs');
  expect(new Set(jobs.map(({ state }) => state))).toEqual(
    new Set(['ok', 'failed', 'in-flight', 'never-run', 'idle']),
  );
  for (const { durationMs } of jobs.flatMap(({ runs }) => runs)) expect(durationMs).toBeGreaterThanOrEqual(0);
});
