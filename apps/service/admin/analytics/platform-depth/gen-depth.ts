// How deeply people use the AI: how many generations there are, and whose.
import type {
  Breakdown,
  Concentration,
  GenDay,
  GenDepth,
  GeneratorsDay,
  GenTotals,
  RunsPerUserBucket,
} from '#shared/service/admin/analytics/platform-depth.ts';
import type { Generation } from '../../history/events.ts';
import { byDay, median, peopleOf, tally } from '../measures/counted.ts';
import { callsOfGenerations } from '../measures/generation-calls.ts';
import { endOf, generationsIn, generationsSince } from '../measures/generations.ts';
import type { Question } from '../measures/question.ts';

/**
 * Compared with the number of different people, which stands for that of workspaces here.
 */
const MIN_WORKSPACES = 5;
/**
 * Both ends are included. The rows must neither overlap nor leave a gap, so that everybody with at
 * least one run is in exactly one of them.
 */
const BUCKETS: readonly [least: number, most: number | null][] = [
  [1, 1],
  [2, 2],
  [3, 4],
  [5, 9],
  [10, 19],
  [20, null],
];

export function genDepth(question: Question): GenDepth {
  const { days, people, window } = question;
  const runs = generationsIn(question);
  // How many runs each person has, without the names. `concentrationOf` needs the order of
  // `tally`, with the highest count first.
  const perPerson = tally(runs, ({ person }) => person).map(([, count]) => count);
  return {
    windowDays: days,
    since: window.since,
    actorFilter: { people, excluded: people === 'real' ? ['team', 'test', 'guest'] : ['test', 'guest'] },
    kAnonMinWorkspaces: MIN_WORKSPACES,
    degraded: [],
    totals: totalsOf(runs, perPerson),
    series: byDay(question, runs).map(({ day, events }) => genDay(day, events, question.until)),
    concentration: concentrationOf(perPerson),
    runsPerUserHistogram: BUCKETS.map((bucket) => histogramRow(bucket, perPerson)),
    perUserTruncated: false,
    newVsReturning: generatorDays(question, runs),
    byActorType: breakdown(runs, ({ by }) => [by]),
    byCallId: byCall(question, runs),
  };
}

/**
 * The mean and the median part when a few people do most: counts of 10, 1 and 1 have a mean of 4
 * and a median of 1. Without people the mean is null rather than a division by zero.
 */
function totalsOf(runs: readonly Generation[], perPerson: readonly number[]): GenTotals {
  const users = perPerson.length;
  return {
    runs: runs.length,
    distinctUsers: users,
    // People make their pages in workspaces of their own.
    distinctWorkspaces: users,
    meanRunsPerUser: users > 0 ? runs.length / users : null,
    medianRunsPerUser: median(perPerson),
  };
}

/**
 * `now` is the end of the range, as of which `endOf` judges each run. A run with any other end
 * than the three below is in `runs` alone, so the three may add up to less.
 */
function genDay(date: string, runs: readonly Generation[], now: number): GenDay {
  const ends = runs.map((run) => endOf(run, now));
  const count = (end: string): number => ends.filter((one) => one === end).length;
  const users = peopleOf(runs).size;
  return {
    date,
    runs: runs.length,
    distinctUsers: users,
    distinctWorkspaces: users,
    completed: count('COMPLETED'),
    failed: count('FAILED'),
    cancelled: count('CANCELLED'),
  };
}

/** `perPerson` has the most first. */
function concentrationOf(perPerson: readonly number[]): Concentration {
  const all = sum(perPerson);
  // With fewer people than `count` the slice takes them all. For 6, 3 and 1 runs the first person
  // has 60 percent, and the top five and the top ten both have 100.
  const top = (count: number) => {
    const runs = sum(perPerson.slice(0, count));
    return { runs, pct: all > 0 ? (runs / all) * 100 : null };
  };
  const [top1, top5, top10] = [top(1), top(5), top(10)];
  return {
    totalRuns: all,
    totalUsers: perPerson.length,
    top1Runs: top1.runs,
    top1Pct: top1.pct,
    top5Runs: top5.runs,
    top5Pct: top5.pct,
    top10Runs: top10.runs,
    top10Pct: top10.pct,
    truncated: false,
  };
}

function histogramRow(
  [minRuns, maxRuns]: readonly [number, number | null],
  perPerson: readonly number[],
): RunsPerUserBucket {
  // Without an upper limit the count is compared with itself, which always holds.
  const users = perPerson.filter((runs) => runs >= minRuns && runs <= (maxRuns ?? runs)).length;
  // Gives `1 run`, `3–4 runs` and `20+ runs`.
  const bucket =
    maxRuns === null ? `${minRuns}+` : maxRuns === minRuns ? `${minRuns}` : `${minRuns}–${maxRuns}`;
  return { bucket: `${bucket} ${maxRuns === 1 ? 'run' : 'runs'}`, users, minRuns, maxRuns };
}

/** New is whoever has never had anything made before that day, as far as the past reaches back. */
function generatorDays(question: Question, runs: readonly Generation[]): GeneratorsDay[] {
  // Starts with the people from before the range and grows day by day below, so the days must come
  // with the oldest first.
  const known = peopleOf(generationsSince(question, 0).filter(({ at }) => at < question.since));
  return byDay(question, runs).map(({ day, events }) => {
    const there = peopleOf(events);
    // Must be taken before the newcomers are added to `known`. If a is known and a and b are there
    // on the first day, one is new and one returning; when b comes again on the second day, b is
    // returning.
    const newcomers = there.difference(known);
    for (const person of newcomers) known.add(person);
    return {
      date: day,
      newGenerators: newcomers.size,
      returningGenerators: there.size - newcomers.size,
    };
  });
}

function byCall(question: Question, runs: readonly Generation[]): Breakdown[] {
  const callsOf = callsOfGenerations(question);
  // The set keeps a run that made the same call several times from being counted more than once
  // under it. A run with different calls is in several groups, so the rows may add up to more than
  // all runs.
  return breakdown(runs, (run) => new Set(callsOf(run).map(({ callId }) => callId)));
}

/** The most first. What spans too few workspaces isn't told: nobody is to be known by it. */
function breakdown(runs: readonly Generation[], keysOf: (run: Generation) => Iterable<string>): Breakdown[] {
  // A run goes into the group of each key that `keysOf` gives, and twice into the same one if a
  // key is repeated.
  const groups = new Map<string, Generation[]>();
  for (const run of runs)
    for (const key of keysOf(run)) {
      const group = groups.get(key);
      if (group) group.push(run);
      else groups.set(key, [run]);
    }
  // The limit is on people, not on runs: 50 runs of 4 people are left out, 5 runs of 5 people are
  // shown. What is left out appears in no other row.
  return [...groups]
    .map(([key, those]) => ({ key, runs: those.length, distinctUsers: peopleOf(those).size }))
    .filter(({ distinctUsers }) => distinctUsers >= MIN_WORKSPACES)
    .sort((a, b) => b.runs - a.runs);
}

/**
 * Gives 0 for an empty list, which is why `concentrationOf` checks the total before dividing by
 * it.
 */
const sum = (counts: readonly number[]): number => counts.reduce((total, count) => total + count, 0);
