// What the service does by itself at set times. The pages that it looks through are those of the section for that; all else is
// played.
import type { JobLogLine, JobPage, JobRun, ScheduledJob } from '#shared/service/admin/jobs.ts';
import type { World } from '../../serving/area.ts';
import { chancesOf } from '../history/chance-of.ts';
import { isOpen, type Job, jobsBetween } from '../page-verify/all-jobs.ts';

/**
 * The staff's list of jobs is put together from three sources: the real look through saved pages,
 * cut into hours, some played jobs whose runs are reckoned back from `now`, and one that has never
 * run. Nothing is started or stored here. A played run draws its chances from its job and its
 * time, so it reads the same whenever it is asked for.
 */
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;
const WEEK_MS = 7 * DAY_MS;
/** The first day of 1970 was a Thursday. */
const MONDAY_MS = 4 * DAY_MS;
/**
 * At most so many for each job; a played one that hasn't ended is left out of them.
 */
const RUNS = 8;

export function scheduledJobs(world: World, now: number): ScheduledJob[] {
  return [pagesJob(world, now), ...PLAYED.map((job) => playedJob(job, now)), NEVER_RUN];
}

function pagesJob(world: World, now: number): ScheduledJob {
  // At 11:30 the newest run is that of 11:00 and the oldest that of 04:00.
  const hour = Math.floor(now / HOUR_MS) * HOUR_MS;
  const runs = Array.from({ length: RUNS }, (_, back) => pagesRun(world, hour - back * HOUR_MS, now));
  const state = runs[0]!.ok === undefined ? 'in-flight' : 'ok';
  return { id: 'verify-pages', name: 'Look through saved pages', schedule: 'Every hour', state, runs };
}

function pagesRun(world: World, at: number, now: number): JobRun {
  const jobs = jobsBetween(world, at, Math.min(now, at + HOUR_MS - 1), now).reverse();
  // An hour that has passed isn't over while one of its pages is still open. Until then the run
  // has no `ok`, and its duration grows with `now`.
  const isOver = now >= at + HOUR_MS && !jobs.some(isOpen);
  // `at` is among the times for an hour without pages, which then lasts 0 ms.
  const end = isOver ? Math.max(at, ...jobs.map(({ endedAt }) => endedAt)) : now;
  const pages = jobs.map((job): JobPage => ({ path: pathOf(world, job), status: statusOf(job) }));
  const log = jobs.map((job): JobLogLine => {
    const failed = job.status === 'FAILED';
    return {
      at: iso(job.startedAt),
      text: `${pathOf(world, job)}: ${statusOf(job)}`,
      ...(failed && { isError: true }),
    };
  });
  return {
    runId: `verify-pages-${at}`,
    startedAt: iso(at),
    trigger: 'schedule',
    durationMs: end - at,
    ...(isOver && { ok: true, message: `${pages.length} pages` }),
    log: log.filter((line) => line.at <= iso(now)),
    details: { pages, mode: jobs.at(-1)?.mode ?? 'off' },
  };
}

function pathOf({ workspaces }: World, { workspaceId, filePath }: Job): string {
  // A workspace that isn't found goes by its id.
  return `${workspaces.find(({ id }) => id === workspaceId)?.slug ?? workspaceId}/${filePath}`;
}

/** "present" is a page that can stay as it is. */
function statusOf({ status, end }: Job): string {
  // How a look through ended matters only once it is completed; any other status is shown as it
  // is, in small letters.
  if (status !== 'COMPLETED') return status.toLowerCase();
  return ['clean', 'flaky', 'untold'].includes(end) ? 'present' : 'done';
}

interface Played extends Omit<ScheduledJob, 'runs'> {
  everyMs: number;
  /** After midnight in UTC, or after Monday's. */
  afterMs: number;
  /**
   * Whoever starts it by hand; this also turns the trigger from "schedule" to "manual".
   */
  by?: string;
  /** `count` follows from the day. */
  says(count: number): Partial<JobRun> & { lines: readonly string[] };
}

const PLAYED: readonly Played[] = [
  {
    id: 'empty-trash',
    name: 'Empty what has been in the trash for 30 days',
    schedule: 'Every day at 03:00 UTC',
    state: 'ok',
    everyMs: DAY_MS,
    afterMs: 3 * HOUR_MS,
    says: (count) => ({
      ok: true,
      message: `${count} files deleted`,
      details: { files: count, freedMb: count * 3 },
      lines: ['Looking through 5 workspaces', `${count} files are older than 30 days`, 'Deleted'],
    }),
  },
  {
    id: 'exchange-rates',
    name: 'Fetch the exchange rates',
    schedule: 'Every day at 05:30 UTC',
    state: 'failed',
    everyMs: DAY_MS,
    afterMs: 5.5 * HOUR_MS,
    // `state` above is written by hand and isn't worked out from this `ok`, so the two have to be
    // changed together.
    says: () => ({
      ok: false,
      error: 'rates.example.test doesn’t answer',
      details: { tries: 3 },
      lines: ['Asking rates.example.test', 'No answer within 10 s', 'Given up after 3 tries'],
    }),
  },
  {
    id: 'import-pages',
    name: 'Take in pages of other programs',
    schedule: 'When staff start it',
    state: 'idle',
    everyMs: WEEK_MS,
    afterMs: MONDAY_MS + 10 * HOUR_MS,
    by: 'ada@lumivex.test',
    says: (count) => ({ ok: true, details: {}, lines: [`${count} pages taken in`] }),
  },
];

const NEVER_RUN: ScheduledJob = {
  id: 'yearly-archive',
  name: 'Put the year’s log into the archive',
  schedule: 'Once the year is over',
  state: 'never-run',
  runs: [],
};

/**
 * What only serves the reckoning is taken out first, so that `job` holds just the fields that go
 * to the staff.
 */
function playedJob({ everyMs, afterMs, by, says, ...job }: Played, now: number): ScheduledJob {
  // The last set time that isn't after `now`. For a daily job at 03:00, asked at 02:00, taking off
  // 3 hours leads to 23:00 the day before, whose midnight plus 3 hours is yesterday's 03:00. Weeks
  // counted from 1970 begin on Thursdays, which is why Monday's job adds 4 days.
  const last = Math.floor((now - afterMs) / everyMs) * everyMs + afterMs;
  const runs = Array.from({ length: RUNS }, (_, back): JobRun => {
    const at = last - back * everyMs;
    const next = chancesOf('scheduled', job.id, at);
    const { lines, ...said } = says(3 + Math.floor(next() * 40));
    const durationMs = Math.floor(4000 + next() * 50_000);
    // Spreads the lines evenly from the beginning: three lines in 30 s come at 0, 10 and 20 s.
    const step = durationMs / lines.length;
    return {
      runId: `${job.id}-${at}`,
      startedAt: iso(at),
      trigger: by ? 'manual' : 'schedule',
      ...(by && { triggeredBy: { email: by } }),
      durationMs,
      ...said,
      log: lines.map((text, index) => ({
        at: iso(at + index * step),
        text,
        ...(said.ok === false && index > 0 && { isError: true }),
      })),
    };
  });
  // One that has begun just now isn't told of before its end.
  return {
    ...job,
    runs: runs.filter(({ startedAt, durationMs }) => Date.parse(startedAt) + durationMs <= now),
  };
}

const iso = (time: number): string => new Date(time).toISOString();
