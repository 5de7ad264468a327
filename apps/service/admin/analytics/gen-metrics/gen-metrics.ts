// How long generations take, step by step.
import {
  GEN_METRICS_HOURS,
  type GenMetrics,
  type GenStep,
  type MetricsRow,
  type StepTimes,
} from '#shared/service/admin/analytics/gen-metrics.ts';
import type { Generation } from '../../history/events.ts';
import { percentile, tally } from '../measures/counted.ts';
import { callsOfGenerations } from '../measures/generation-calls.ts';
import { endOf, generationsIn } from '../measures/generations.ts';
import type { Question } from '../measures/question.ts';
import { hoursOf, type Span, sheetWindow, windowOf } from '../measures/window.ts';

/**
 * Joins each generation with how it ended, its AI calls and the size of its page, and draws
 * percentiles, a series, dots and rows from that. `inHours` has to narrow the question before
 * `timed` reads it, so that all of them cover the same span. Only completed runs carry times, so
 * the steps and dots rest on these, while the series and rows count the others too.
 */
const HOUR_MS = 3600_000;
const MOST_DOTS = 300;

/** A generation of the window, with what is known of its times. */
export interface Timed {
  run: Generation;
  end: ReturnType<typeof endOf>;
  /** Of one that is finished. */
  ms: Partial<Record<GenStep, number>>;
  /**
   * Null when no checked page is known for the run, which keeps it out of the scatter.
   */
  chars: number | null;
  /** The id of the AI call that has written the page. */
  writtenBy: string | null;
}

/** Hours that nobody can choose are read as a day. */
function hoursIn(query: URLSearchParams): number {
  // Compared as text, so a missing or oddly written number matches nothing and the first choice is
  // taken.
  return GEN_METRICS_HOURS.find((hours) => String(hours) === query.get('hours')) ?? GEN_METRICS_HOURS[0];
}

/** The same question for as many hours as the query names. */
export function inHours(question: Question, query: URLSearchParams): Question {
  // The span is spread last and so replaces the days of the question, while the rest, such as the
  // country, stays.
  return { ...question, ...spanOf(hoursIn(query), question.until) };
}

export function genMetrics(asked: Question, query: URLSearchParams): GenMetrics {
  const hours = hoursIn(query);
  const question = inHours(asked, query);
  const runs = timed(question);
  const finished = runs.filter(({ end }) => end === 'COMPLETED');
  return {
    hours,
    window: sheetWindow(question),
    steps: stepTimes(finished),
    series: seriesOf(question, runs, hours),
    scatter: finished
      .flatMap(({ run, ms, chars, writtenBy }) =>
        chars === null ? [] : { chars, totalMs: ms.total!, callId: writtenBy ?? run.id },
      )
      .slice(-MOST_DOTS),
    distributions: {
      kind: rowsOf(runs, ({ run }) => run.kind),
      door: rowsOf(runs, ({ run }) => run.door),
      contentType: rowsOf(
        runs.filter(({ run }) => run.contentType !== null),
        ({ run }) => run.contentType!,
      ),
      end: tally(runs, ({ end }) => end).map(([label, count]) => ({ label, count })),
    },
  };
}

/** The last day is the last 24 hours; seven days are the same as elsewhere. */
function spanOf(hours: number, now: number): Span {
  // Seven days come in as 168 hours, and 168 / 24 asks for a window of 7. For a day or less, the
  // fields of `hoursOf` are laid over those of the window.
  const days = windowOf(hours / 24, now);
  return hours > 24 ? days : { ...days, ...hoursOf(hours, now) };
}

export function timed(question: Question): Timed[] {
  const callsOf = callsOfGenerations(question);
  const chars = new Map(question.history.checkedPages(question.since).map((page) => [page.id, page.chars]));
  return generationsIn(question).map((run) => {
    const end = endOf(run, question.until);
    const calls = callsOf(run);
    return {
      run,
      end,
      ms: end === 'COMPLETED' ? timesOf(run, calls) : {},
      chars: chars.get(run.id) ?? null,
      writtenBy: calls.at(-1)?.id ?? null,
    };
  });
}

/**
 * A step without calls is left out and not given as 0, so that it doesn't pull down the averages.
 * Waiting and the total need no calls and are there for each completed run.
 */
function timesOf(
  { at, startedAt, endedAt }: Generation,
  calls: ReturnType<ReturnType<typeof callsOfGenerations>>,
): Timed['ms'] {
  const planned = calls.filter(({ callId }) => callId === 'page.plan');
  const written = calls.filter(({ callId }) => callId !== 'page.plan');
  // The end of whichever call finished last, or the start when there were none. Calls at 1000 for
  // 400 ms and at 1200 for 500 ms give 1700, so a run that ended at 2000 took 300 ms to save.
  const answeredAt = Math.max(startedAt, ...calls.map((call) => call.at + call.ms));
  // Adds up durations, so calls that overlap count in full: the two above make 900 ms, though only
  // 700 ms went by. The steps therefore needn't add up to `total`.
  const lasted = (those: typeof calls) => those.reduce((sum, { ms }) => sum + ms, 0);
  return {
    queued: startedAt - at,
    ...(planned.length > 0 && { planned: lasted(planned) }),
    ...(written.length > 0 && { written: lasted(written) }),
    ...(calls.length > 0 && { saved: Math.max(0, endedAt - answeredAt) }),
    total: endedAt - at,
  };
}

/** Without those that nobody has measured. */
function stepTimes(finished: readonly Timed[]): GenMetrics['steps'] {
  const steps: GenStep[] = ['queued', 'planned', 'written', 'saved', 'total'];
  const measured = steps.flatMap((step): [GenStep, StepTimes][] => {
    const times = finished.flatMap(({ ms }) => ms[step] ?? []);
    // Leaving here keeps the percentiles from being asked of an empty list and the average from
    // dividing by 0.
    if (times.length === 0) return [];
    const [p50, p95, p99] = [50, 95, 99].map((percent) => percentile(times, percent)!) as [
      number,
      number,
      number,
    ];
    return [
      [
        step,
        { p50, p95, p99, avg: times.reduce((sum, ms) => sum + ms, 0) / times.length, count: times.length },
      ],
    ];
  });
  return Object.fromEntries(measured);
}

/** An hour each for a day, otherwise a day each. */
function seriesOf({ since, until }: Span, runs: readonly Timed[], hours: number): GenMetrics['series'] {
  const lasts = hours <= 24 ? HOUR_MS : 24 * HOUR_MS;
  // Both ends belong to the span, hence the 1. If `until` is exactly three hours after `since`, a
  // run at `until` has the index 3 and needs a fourth bucket.
  const buckets = Array.from({ length: Math.ceil((until - since + 1) / lasts) }, (): Timed[] => []);
  // Buckets are counted from `since`, not from the full hour. A run outside them is passed over.
  for (const one of runs) buckets[Math.floor((one.run.at - since) / lasts)]?.push(one);
  return buckets.map((those, index) => {
    // A bucket without finished runs keeps its place, with 0 for both percentiles, so the series
    // has no gaps.
    const totals = those.flatMap(({ ms }) => ms.total ?? []);
    return {
      bucket: new Date(since + index * lasts).toISOString(),
      count: those.length,
      totalP50: percentile(totals, 50) ?? 0,
      totalP95: percentile(totals, 95) ?? 0,
    };
  });
}

/**
 * `sub` is how many of the row have completed. A label that occurs only among the others is
 * missing from `ready` and gets 0.
 */
function rowsOf(runs: readonly Timed[], keyOf: (one: Timed) => string): MetricsRow[] {
  const ready = new Map(
    tally(
      runs.filter(({ end }) => end === 'COMPLETED'),
      keyOf,
    ),
  );
  return tally(runs, keyOf).map(([label, count]) => ({ label, count, sub: ready.get(label) ?? 0 }));
}
