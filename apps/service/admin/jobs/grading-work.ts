// Answers as they are graded: what the sample past has, and which panels the staff have stopped.
import type { GradingJob, GradingRun, GradingStop, GradingWork } from '#shared/service/admin/jobs.ts';
import type { World } from '../../serving/area.ts';
import { type GradedAnswer, type Grading, gradings, PANEL } from '../history/gradings.ts';
import { touchedOf } from '../touched.ts';

/**
 * Nothing here runs or stores a grading: each call works out the state of every seat from the
 * sample past, the stops that staff have made, and `now`. Both exports begin with `worksOf`, which
 * joins the three. The list sums up runs and names the jobs of those still going on, while a stop
 * only writes down a time for the answer, which the next call reads back.
 */
const HOUR_MS = 3600_000;
const DAY_MS = 24 * HOUR_MS;
/** So long are the jobs of a run kept once it is over. */
const JOBS_KEPT_MS = 6 * HOUR_MS;
/** A mark is shown to the teacher first when the seats are further from each other. */
const LEAST_AGREEMENT = 0.6;

/**
 * `endedAt` is set from the start and may still lie ahead. `status` is what holds at the moment
 * asked about.
 */
interface Seat {
  id: string;
  status: 'QUEUED' | 'RUNNING' | 'COMPLETED' | 'FAILED' | 'CANCELLED';
  vendor: string;
  at: number;
  endedAt: number;
}

interface Panel extends Pick<GradedAnswer, 'id' | 'agreement'> {
  seats: Seat[];
}

type Work = Pick<Grading, 'id' | 'at' | 'quiz'> & { panels: Panel[] };

export function gradingWork(world: World, now: number): GradingWork {
  const works = worksOf(world, now);
  return {
    panel: { configuredSize: PANEL.length },
    runs: works.map((work) => runOf(work, now)),
    jobs: works
      .filter((work) => endOf(work) > now)
      .flatMap(jobsOf)
      // What can still be stopped comes first.
      .sort((a, b) => Number(isOpen(b.status)) - Number(isOpen(a.status))),
  };
}

/** Stops the panel of an answer: without all of its seats it would never come to a verdict. */
export function stopGrading(world: World, id: string, now: number): GradingStop {
  // The id is that of one seat, but the stop is kept under its answer, so it reaches all seats
  // there.
  const panels = worksOf(world, now).flatMap((work) => work.panels);
  const panel = panels.find(({ seats }) => seats.some((seat) => seat.id === id));
  if (!panel) return { found: false, cancelled: 0, siblingsCancelled: 0 };
  const { status } = panel.seats.find((seat) => seat.id === id)!;
  // A seat that is over changes nothing, so a second stop can't move the time of the first.
  if (!isOpen(status)) return { found: true, cancelled: 0, siblingsCancelled: 0, priorStatus: status };
  const open = panel.seats.filter((seat) => isOpen(seat.status));
  touchedOf(world).change(`grading/${panel.id}`, { stoppedAt: now });
  // The asked seat counts by itself and isn't among its siblings. Both numbers and the status are
  // from before the stop.
  return { found: true, cancelled: 1, siblingsCancelled: open.length - 1, priorStatus: status };
}

function worksOf(world: World, now: number): Work[] {
  const stopped = touchedOf(world).allOf('grading');
  const seatsOf = ({ id, seats }: GradedAnswer): Seat[] => {
    const stoppedAt = Number(stopped.get(id)?.stoppedAt ?? Number.POSITIVE_INFINITY);
    return seats.map(({ id, vendor, at, ms, outcome }) => {
      // With a seat from 100 to 150, a stop at 120 ends it at 120 as cancelled. One that was to
      // begin at 130 also ends at 120, before its own beginning. A seat that was over by the stop
      // keeps its end and its outcome.
      const endedAt = Math.min(at + ms, stoppedAt);
      const end = stoppedAt < at + ms ? 'CANCELLED' : outcome === 'success' ? 'COMPLETED' : 'FAILED';
      // The end has to be looked at first: a seat stopped before its turn would otherwise still
      // count as queued.
      return { id, vendor, at, endedAt, status: endedAt <= now ? end : at <= now ? 'RUNNING' : 'QUEUED' };
    });
  };
  return gradings
    .between(now - DAY_MS, now)
    .map(({ id, at, quiz, answers }) => {
      const panels = answers.map((answer) => ({ ...answer, seats: seatsOf(answer) }));
      return { id, at, quiz, panels };
    })
    .reverse();
}

const isOpen = (status: string): boolean => status === 'QUEUED' || status === 'RUNNING';
/**
 * The run's own beginning is among the times, so a run without answers ends when it begins.
 */
const endOf = ({ at, panels }: Work): number =>
  Math.max(at, ...panels.flatMap(({ seats }) => seats.map(({ endedAt }) => endedAt)));

function runOf(work: Work, now: number): GradingRun {
  const { id, at, quiz, panels } = work;
  const end = endOf(work);
  const settled = panels.filter(({ seats }) => !seats.some(({ status }) => isOpen(status)));
  const sizeOf = ({ seats }: Panel): number => seats.filter(({ status }) => status === 'COMPLETED').length;
  // A verdict needs every seat of the panel completed; one failed or cancelled seat is enough to
  // leave the answer without.
  const verdicts = settled.filter((panel) => sizeOf(panel) === PANEL.length);
  const seats = panels.flatMap((panel) => panel.seats);
  // `needReview` takes these from all settled panels, so it counts those without a verdict as well
  // as those whose seats are too far apart. Of 4 settled with 3 verdicts, one of them at 0.5, 2
  // need a look.
  const agreed = verdicts.filter(({ agreement }) => agreement >= LEAST_AGREEMENT);
  const sum = verdicts.reduce((all, { agreement }) => all + agreement, 0);
  return {
    gradingRunId: id,
    status: statusOf(seats, verdicts.length, panels.length),
    quiz,
    startedAt: new Date(at).toISOString(),
    finishedAt: end <= now ? new Date(end).toISOString() : null,
    durationSeconds: Math.floor((Math.min(end, now) - at) / 1000),
    answers: panels.length,
    panelVerdicts: verdicts.length,
    needReview: settled.length - agreed.length,
    panelSizes: countsOf(settled.map(sizeOf)),
    avgPanelAgreement: verdicts.length > 0 ? sum / verdicts.length : null,
    vendors: PANEL.filter((one) =>
      seats.some(({ vendor, status }) => vendor === one && status === 'COMPLETED'),
    ),
    ...(now - end < JOBS_KEPT_MS && { jobs: countsOf(seats.map(({ status }) => status)) }),
  };
}

function statusOf(seats: readonly Seat[], verdicts: number, answers: number): string {
  // True for an empty list too, so the question for no answers has to come before the others.
  const all = (status: Seat['status']): boolean => seats.every((seat) => seat.status === status);
  if (answers === 0) return 'EMPTY';
  if (all('QUEUED')) return 'QUEUED';
  // Some seats may be done and the rest still queued: that is a running run, too.
  if (seats.some(({ status }) => isOpen(status))) return 'RUNNING';
  if (verdicts === answers) return 'COMPLETED';
  if (all('CANCELLED')) return 'CANCELLED';
  return seats.some(({ status }) => status === 'COMPLETED') ? 'PARTIAL' : 'FAILED';
}

/**
 * Numbers become words as keys: [3, 3, 2] gives 2 under "3" and 1 under "2".
 */
function countsOf(words: readonly (string | number)[]): Record<string, number> {
  const groups = Map.groupBy(words, String);
  return Object.fromEntries([...groups].map(([word, { length }]) => [word, length]));
}

function jobsOf({ quiz, panels }: Work): GradingJob[] {
  return panels.flatMap(({ seats }, answer) =>
    seats.map(({ id, status, vendor, at, endedAt }, seat): GradingJob => {
      // Of those that were stopped, some had never begun.
      const hasBegun = status !== 'QUEUED' && at <= endedAt;
      const startedAt = hasBegun ? new Date(at).toISOString() : undefined;
      return { id, status, quiz, answer: answer + 1, seat: seat + 1, vendor, startedAt };
    }),
  );
}
