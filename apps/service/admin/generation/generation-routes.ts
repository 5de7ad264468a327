// What the AI makes for people: its queue, its runs, and the calls to its vendors.
import type {
  AiCallFigures,
  GenQueue,
  GenRunDetail,
  GenRunList,
  GenRunRow,
} from '#shared/service/admin/generation.ts';
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { hoursOf, windowOf } from '../analytics/measures/window.ts';
import { staff } from '../staff-route.ts';
import { wholeIn } from '../whole-in.ts';
import { callsBetween, isStale, killRun, type Run, runNamed, runsSince } from './all-runs.ts';
import { callFigures } from './call-figures.ts';
import { queueJob, runCall, runRow } from './run-rows.ts';

const DAY_MS = 86_400_000;
/** No run lasts longer. */
const LONGEST_MS = 3600_000;
const MOST_JOBS = 200;
const MOST_DAYS = 90;
const RUNS_A_PAGE = 50;

export function generationStaffRoutes(world: World): Routes {
  /** They are given the newest first. */
  function rowsOf(runs: readonly Run[], now: number): GenRunRow[] {
    // A run's calls come after its start, so the time reaches an hour past the newest run, though
    // not beyond now. With no runs, both ends fall on now.
    const until = Math.min(now, (runs[0]?.at ?? now) + LONGEST_MS);
    // The calls are read once for the whole page and then shared out. Those that belong to no run
    // land under null, which no row looks up.
    const calls = Map.groupBy(
      callsBetween(world, runs.at(-1)?.at ?? now, until),
      ({ generation }) => generation,
    );
    return runs.map((run) => runRow(run, calls.get(run.id) ?? [], now));
  }

  return {
    'GET /sys-admin/gen-queue': staff('admin', ({ query }): GenQueue => {
      // One moment serves for the filter, the waiting times and the stale ones, so that the
      // numbers agree with the list.
      const now = Date.now();
      // Some wait for hours until a person has chosen a design.
      const jobs = runsSince(world, now - DAY_MS, now).filter(isOpen);
      // The limit cuts the list alone; the counts below are of all open jobs. `reverse` turns
      // `jobs` itself around, which doesn't matter to them.
      const limit = wholeIn(query.get('limit'), MOST_JOBS, MOST_JOBS);
      // Whoever has waited longest comes first.
      return {
        jobs: jobs
          .reverse()
          .slice(0, limit)
          .map((run) => queueJob(run, now)),
        total: jobs.length,
        waiting: jobs.filter(({ status }) => status === 'QUEUED').length,
        running: jobs.filter(({ status }) => status === 'RUNNING').length,
        stale: jobs.filter((run) => isStale(run, now)).length,
      };
    }),

    'GET /sys-admin/analytics/gen-runs': staff('admin', ({ query }): GenRunList => {
      const now = Date.now();
      const [status, actor] = [query.get('status'), query.get('actor')];
      // Filtering comes before the page is cut out, so `total` counts what matches. Once an actor
      // is given, runs of deleted accounts drop out, as they have no person.
      const found = runsSince(world, sinceIn(query, now), now).filter(
        (run) => (!status || run.status === status) && (!actor || run.person?.kind === actor),
      );
      // Pages count from 1: page 3 begins at index 100. Past the end the list is empty, while the
      // total stays.
      const from = (wholeIn(query.get('page'), 1) - 1) * RUNS_A_PAGE;
      return { items: rowsOf(found.slice(from, from + RUNS_A_PAGE), now), total: found.length };
    }),

    'GET /sys-admin/analytics/gen-runs/:run': staff('admin', ({ param }): GenRunDetail | Response => {
      const now = Date.now();
      const run = runNamed(world, param('run'), now);
      if (!run) return noRun();
      const calls = callsBetween(world, run.at, Math.min(now, run.at + LONGEST_MS));
      // Other runs have calls in the same hour, so the time alone doesn't tell whose they are.
      const its = calls.filter(({ generation }) => generation === run.id);
      return { ...runRow(run, its, now), calls: its.map(runCall) };
    }),

    'POST /sys-admin/analytics/gen-runs/:run/kill': staff(
      'admin',
      ({ param }) => killRun(world, param('run')) ?? noRun(),
    ),

    'GET /sys-admin/ai-calls': staff('admin', ({ query }): AiCallFigures => {
      const now = Date.now();
      const since = sinceIn(query, now);
      const vendor = query.get('vendor');
      // `callFigures` needs the same `since` and `now` as this, or a call could fall outside its
      // buckets.
      const calls = callsBetween(world, since, now);
      // The vendor is compared after `callsBetween` has given calls of the unasked local server to
      // a vendor, so they count for the one that stands in.
      return callFigures(vendor ? calls.filter((call) => call.vendor === vendor) : calls, since, now);
    }),
  };
}

/** The days of the sheets of figures, so that both count the same. A single one is the last 24 hours. */
export function sinceIn(query: URLSearchParams, now: number): number {
  const days = wholeIn(query.get('days'), 1, MOST_DAYS);
  return (days === 1 ? hoursOf(24, now) : windowOf(days, now)).since;
}

const isOpen = ({ status }: Run): boolean => status === 'QUEUED' || status === 'RUNNING';

/**
 * Made anew for each refusal, since the body of a Response can be read only once.
 */
function noRun(): Response {
  return refusal(404, 'There is no such run.');
}
