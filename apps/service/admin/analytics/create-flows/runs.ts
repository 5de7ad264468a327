// The single runs behind the figures, and what happened in one of them.
import type { RunList, RunReplay, RunRow } from '#shared/service/admin/analytics/create-flows.ts';
import type { CreateRun } from '../../history/product-events.ts';
import { outcomeOf } from '../measures/chat-builds.ts';
import { inRange } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { stepLeft } from './create-flows.ts';

const MOST_ROWS = 60;

/** `flow`, `step` and `outcome` in the query. An outcome "running" has none yet. */
export function createRuns(question: Question, query: URLSearchParams): RunList {
  const { history, until } = question;
  const [flow, step, outcome] = ['flow', 'step', 'outcome'].map((key) => query.get(key));
  const runs = inRange(question, history.createRuns).filter(
    (run) =>
      (!flow || run.flow === flow) &&
      (!step || (stepLeft(run, until) === step && outcomeOf(run, until) === (outcome || 'abandoned'))) &&
      (!outcome || (outcomeOf(run, until) ?? 'running') === outcome),
  );
  return {
    total: runs.length,
    runs: runs
      .slice(-MOST_ROWS)
      .reverse()
      .map((run) => rowOf(run, until)),
  };
}

/** `key` in the query: a run's id or its create session, whose newest run is meant. Anybody's, whoever the sheet counts. */
export function runReplay({ history, until }: Question, query: URLSearchParams): RunReplay {
  const key = query.get('key')?.trim().toLowerCase();
  const run = history
    .createRuns(0)
    .findLast(({ id, cs }) => id.toLowerCase() === key || cs?.toLowerCase() === key);
  if (!key || !run) return { run: null, events: [] };
  const sender = run.by === 'guest' ? 'guest' : run.by === 'user' || run.by === 'test' ? 'person' : 'team';
  // The newest has another name for staff.
  const version = history.releases.find((release) => release.version === run.version)?.name ?? run.version;
  return {
    run: { ...rowOf(run, until), sender, country: run.country, version },
    events: [...(history.runEvents(run.id) ?? [])],
  };
}

function rowOf(run: CreateRun, now: number): RunRow {
  const { id, cs, flow, entry, at, endedAt, leftAt } = run;
  const outcome = outcomeOf(run, now);
  return {
    id,
    cs,
    flow,
    entry,
    startedAt: new Date(at).toISOString(),
    endedAt: outcome === null || endedAt === null ? null : new Date(endedAt).toISOString(),
    outcome,
    leftAt: stepLeft(run, now) && leftAt,
  };
}
