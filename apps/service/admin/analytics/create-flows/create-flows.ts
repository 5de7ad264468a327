// How attempts to make something end, flow by flow.
import type {
  ChatStage,
  CreateFlowStats,
  DropOffStep,
  EntryRow,
  FlowFigures,
  FlowRow,
} from '#shared/service/admin/analytics/create-flows.ts';
import type { CreateRun } from '../../history/product-events.ts';
import { chatBuildsIn, outcomeOf } from '../measures/chat-builds.ts';
import { countriesOf, inRange, median, tally } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { versionsOf } from './versions.ts';

/** What people make most comes first. */
const FLOWS = [
  'deck-ai',
  'doc-ai',
  'webpage-ai',
  'sheet-ai',
  'form-ai',
  'image-ai',
  'infographic-ai',
  'video-ai',
  'ai-create',
  'ai-edit-page',
  'ai-folder-edit',
  'ai-customize',
  'deck-template',
  'doc-template',
];

/** `flow` in the query names the one that is looked at closely. */
export function createFlows(question: Question, query: URLSearchParams): CreateFlowStats {
  const { history, until, window } = question;
  const runs = inRange(question, history.createRuns);
  // Only flows with a run get a key. The names below are drawn from these keys, which is why the
  // lookups with `!` hold.
  const byFlow = Map.groupBy(runs, ({ flow }) => flow);
  // Flows that the fixed list doesn't know still appear, after the known ones and in alphabetical
  // order.
  const others = [...byFlow.keys()].filter((flow) => !FLOWS.includes(flow)).sort();
  const names = [...FLOWS.filter((flow) => byFlow.has(flow)), ...others];
  // A missing or unknown `flow` falls back to the first name. Without any runs there is none, and
  // `chosen` becomes null.
  const chosen = names.find((flow) => flow === query.get('flow')) ?? names[0];
  return {
    window,
    countries: countriesOf(inRange(question.anywhere, history.createRuns)),
    flows: names.map((flow) => flowRow(flow, byFlow.get(flow)!, until)),
    entries: grouped(runs, ({ entry, kind, mode }) => [entry, kind, mode]).map((those) =>
      entryRow(those, until),
    ),
    chatStages: chatStages(chatBuildsIn(question).runs),
    chosen: chosen === undefined ? null : flowFigures(question, chosen, byFlow.get(chosen)!),
  };
}

function flowRow(flow: string, runs: readonly CreateRun[], now: number): FlowRow {
  const running = runs.filter((run) => outcomeOf(run, now) === null).length;
  const completed = runs.filter((run) => outcomeOf(run, now) === 'completed').length;
  // Running attempts are kept out of the rate, as they may still succeed: of 10 started with 2
  // running and 6 completed, the rate is 6 / 8 = 0.75. While all are running it is null, not 0.
  const ended = runs.length - running;
  return {
    flow,
    started: runs.length,
    running,
    completed,
    completionRate: ended > 0 ? completed / ended : null,
  };
}

function flowFigures(question: Question, flow: string, runs: readonly CreateRun[]): FlowFigures {
  const { until } = question;
  // The median time and the actions afterwards are taken from completed runs alone; an action
  // repeated within one run counts once.
  const made = runs.filter((run) => outcomeOf(run, until) === 'completed');
  return {
    ...flowRow(flow, runs, until),
    failed: runs.filter((run) => outcomeOf(run, until) === 'failed').length,
    medianMs: median(made.map(({ at, endedAt }) => endedAt! - at)),
    // Whoever begins with a template answers no questions, and gives nothing to the AI.
    steps: STEPS.filter(([, isReached]) => runs.some(isReached)).map(([step]) => dropOff(step, runs, until)),
    doors: grouped(runs, ({ entry, mode }) => [entry, mode]).map((those) => {
      // Any member would do, since all runs of a group share these words.
      const { entry, mode } = those[0]!;
      return { entry, mode, started: those.length };
    }),
    after: tally(
      made.flatMap(({ after }) => [...new Set(after)]),
      (action) => action,
    ).map(([action, n]) => ({ action, n })),
    versions: versionsOf(question, flow),
  };
}

/** What a run goes through, and whether it has come so far. */
const STEPS: readonly (readonly [step: string, isReached: (run: CreateRun) => boolean])[] = [
  ['questions', () => true],
  ['start', ({ hasAnswered }) => hasAnswered],
  ['build', ({ isHandedOver }) => isHandedOver],
];

function dropOff(step: string, runs: readonly CreateRun[], now: number): DropOffStep {
  // The `!` holds only for names taken from `STEPS`.
  const isReached = STEPS.find(([one]) => one === step)![1];
  const lost = runs.filter((run) => stepLeft(run, now) === step);
  // `stepLeft` has already dropped running and completed runs, so what hasn't failed here was left
  // here: 5 lost with 2 failed gives `leftHere` 3. `reached` counts all runs that came this far,
  // whatever became of them.
  const failedHere = lost.filter(({ outcome }) => outcome === 'failed').length;
  return { step, reached: runs.filter(isReached).length, leftHere: lost.length - failedHere, failedHere };
}

/** The last step of a run that has ended without anything made; null for all others. */
export function stepLeft(run: CreateRun, now: number): string | null {
  const outcome = outcomeOf(run, now);
  if (outcome === null || outcome === 'completed') return null;
  // The order of `STEPS` matters, as the furthest step reached wins: a run handed over without
  // answers still ends in `build`. The first step accepts every run, so there is always a match.
  return STEPS.findLast(([, isReached]) => isReached(run))![0];
}

function entryRow(runs: readonly CreateRun[], now: number): EntryRow {
  const { entry, kind, mode } = runs[0]!;
  // Only the counts are taken from the row, so the flow's name can stay empty.
  const { started, completed: finished, running: going } = flowRow('', runs, now);
  // A run without a `leftAt` adds nothing to the tally, so these counts may sum to less than the
  // runs that were lost.
  const left = runs.flatMap((run) => (stepLeft(run, now) ? (run.leftAt ?? []) : []));
  return { entry, kind, mode, started, finished, going, leftAt: Object.fromEntries(tally(left, (key) => key)) };
}

/**
 * Each stage is counted by its own flag, whatever the outcome, so a run that was handed over
 * without answers counts in `handed` but not in `answered`.
 */
function chatStages(runs: readonly CreateRun[]): ChatStage[] {
  return grouped(runs, ({ kind, mode }) => [kind, mode]).map((those) => ({
    kind: those[0]!.kind,
    mode: those[0]!.mode,
    started: those.length,
    answered: those.filter(({ hasAnswered }) => hasAnswered).length,
    handed: those.filter(({ isHandedOver }) => isHandedOver).length,
  }));
}

/**
 * Serialising the words makes equal lists equal keys and keeps null apart from the text "null". A
 * group is never empty, which the callers rely on when they read its first run.
 */
function grouped(runs: readonly CreateRun[], wordsOf: (run: CreateRun) => unknown[]): CreateRun[][] {
  return [...Map.groupBy(runs, (run) => JSON.stringify(wordsOf(run))).values()];
}
