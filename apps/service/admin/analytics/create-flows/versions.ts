// What the newest version has done to a flow, beside the one before it. A run counts for the version that was the newest when it
// began.
import type { VersionFigures, VersionPair } from '#shared/service/admin/analytics/create-flows.ts';
import type { CreateRun, Release } from '../../history/product-events.ts';
import { outcomeOf } from '../measures/chat-builds.ts';
import { inRange, median } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';

/**
 * Sets the last two releases side by side for one flow. Runs are fetched from the start of the
 * previous release, whatever range the question has, and split at the moment the current one
 * began. Each half is then turned into figures over the hours its release was the newest.
 */
const HOUR_MS = 3600_000;

export function versionsOf(question: Question, flow: string): VersionPair {
  const { history, until } = question;
  // Releases must be in ascending order for this. With a single one, `current` is undefined and
  // the result is empty.
  const [previous, current] = history.releases.slice(-2);
  if (!previous || !current) return {};
  const runs = inRange({ ...question, since: previous.at }, history.createRuns).filter(
    (run) => run.flow === flow,
  );
  // A run that began at the very moment of the release belongs to the new version.
  const isNew = ({ at }: CreateRun): boolean => at >= current.at;
  return {
    current: figuresOf(current, runs.filter(isNew), until, until),
    previous: figuresOf(
      previous,
      runs.filter((run) => !isNew(run)),
      current.at,
      until,
    ),
  };
}

/** None for a version without any run. */
function figuresOf(
  { name, at }: Release,
  runs: readonly CreateRun[],
  replacedAt: number,
  now: number,
): VersionFigures | undefined {
  if (runs.length === 0) return undefined;
  const ended = runs.filter((run) => outcomeOf(run, now) !== null);
  const made = ended.filter(({ outcome }) => outcome === 'completed');
  const hours = (replacedAt - at) / HOUR_MS;
  // Under an hour, all rates are withheld but `n` is still told: 5 runs in half an hour would
  // otherwise read as 10 per hour.
  const rateOf = (rate: number | null): number | null => (hours < 1 ? null : rate);
  return {
    version: name,
    since: new Date(at).toISOString(),
    measures: {
      finish: { n: ended.length, rate: rateOf(ended.length > 0 ? made.length / ended.length : null) },
      runsPerHour: { n: runs.length, rate: rateOf(runs.length / hours) },
      medianMs: { n: made.length, rate: rateOf(median(made.map((run) => run.endedAt! - run.at))) },
    },
  };
}
