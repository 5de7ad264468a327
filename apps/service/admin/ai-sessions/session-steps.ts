// What the service has written down of a session. Of what was asked for here, that is what was sent and written; the rest of the
// past has sample words around its own calls, times and faults.
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import type { KeptRun } from '../../ai/generation-runs.ts';
import type { World } from '../../serving/area.ts';
import type { Run } from '../generation/all-runs.ts';
import type { AiCall } from '../history/events.ts';
import { mediaSearches, toolCalls } from './sample-tools.ts';
import { askedFor, callsOfRun } from './sessions.ts';

/** Without its number, which it gets by its place. */
export interface StepAt extends Omit<AiStep, 'seq' | 'ts'> {
  /**
   * In milliseconds. `sessionSteps` filters and sorts by it, then replaces it by `ts`.
   */
  at: number;
}

/**
 * A run that `askedFor` finds is told from its kept record, any other is filled in by `pastSteps`.
 * Both hand over unnumbered steps in any order.
 */
export function sessionSteps(world: World, run: Run, now: number): AiStep[] {
  const asked = askedFor(world, run);
  const calls = callsOfRun(world, run, now);
  const steps = asked ? askedSteps(run, asked, calls) : pastSteps(world, run, calls);
  // What lies after now or after the run's end is dropped before the numbering, so `seq` has no
  // gaps: of steps at 0, 5 and 9 seconds, seen at 6, two remain as 1 and 2. The sort is stable, so
  // steps of the same time stay as they were listed; `callIdOf` needs 'generate' to stay first.
  return steps
    .filter(({ at }) => at <= Math.min(now, run.endedAt ?? now))
    .sort((a, b) => a.at - b.at)
    .map(({ at, ...step }, index) => ({ seq: index + 1, ts: new Date(at).toISOString(), ...step }));
}

/**
 * Only the first call is looked at. Where there is none, `outcomeOf` gives nothing, and the
 * response stands without status and tokens.
 */
function askedSteps({ at }: Run, kept: KeptRun, [call]: readonly AiCall[]): StepAt[] {
  const { asked, reply, endedAt, error } = kept;
  if (!asked) return [];
  const { callId, context, messages } = asked;
  const steps: StepAt[] = [
    { at, type: 'generate', status: 'ok', input: { callId, ...context } },
    { at, type: 'final-request', status: 'ok', input: { requests: [{ callId, messages }] } },
  ];
  // While the run has no end, its request is shown without a response.
  if (endedAt === undefined) return steps;
  // The kept error is spread last, so it replaces the general wording of `outcomeOf`; without one,
  // that wording stays.
  const outcome = { ...outcomeOf(call), ...(error && { error }) };
  return [...steps, { at: endedAt, type: 'final-response', ...outcome, output: { callId, text: reply } }];
}

function pastSteps(world: World, run: Run, calls: readonly AiCall[]): StepAt[] {
  // The last folder of the path names the page: 'team/plan/index.html' gives 'plan', and a path
  // without a folder gives ''.
  const title = run.pagePath.split('/').at(-2) ?? '';
  const prompt = `Make a page “${title}” for us. Use our own pictures where they fit.`;
  const planned = calls.find(({ callId }) => callId === 'page.plan');
  // The tools and searches are dated from the end of the plan: begun at 1,000 and taking 400 ms,
  // it gives 1,400.
  const searchedAt = planned ? planned.at + planned.ms : run.at;
  const steps: StepAt[] = [
    {
      at: run.at,
      type: 'generate',
      status: 'ok',
      input: { callId: 'chat.file-create', prompt, pagePath: run.pagePath },
    },
    ...calls.flatMap((call) => (call === planned ? planStep(call, prompt) : callSteps(call, title, prompt))),
  ];
  // It has come no further than to its plan.
  if (planned?.outcome !== 'success') return [...steps, ...endOf(run)];
  return [
    ...steps,
    ...toolCalls(title, searchedAt),
    ...mediaSearches(world, run, title, searchedAt),
    ...endOf(run),
  ];
}

/**
 * A plan is a single step with a duration, dated by its beginning, unlike the pair that
 * `callSteps` makes.
 */
function planStep(call: AiCall, prompt: string): StepAt {
  const { at, ms, callId, vendor, outcome } = call;
  const plan = { pages: 1, sections: ['What it is about', 'What is settled', 'What comes next'] };
  return {
    at,
    type: 'page-plan',
    durationMs: ms,
    ...outcomeOf(call),
    input: { requests: [{ callId, vendor, system: PLANNER, user: prompt }] },
    output: outcome === 'success' ? { callId, plan } : { callId },
  };
}

/**
 * One call becomes two steps: begun at 1,000 and taking 250 ms, it has its request at 1,000 and
 * its response at 1,250. Seen at 1,100, `sessionSteps` leaves just the request.
 */
function callSteps(call: AiCall, title: string, prompt: string): StepAt[] {
  const { at, ms, callId, vendor, outcome } = call;
  const request = {
    callId,
    vendor,
    system: WRITER,
    grounding: GROUNDING,
    messages: [{ role: 'user', content: prompt }],
  };
  const text =
    outcome === 'success' ? `<h1>${title}</h1>\n<p>What is settled, and what comes next.</p>` : undefined;
  return [
    { at, type: 'final-request', status: 'ok', input: { requests: [request] } },
    { at: at + ms, type: 'final-response', ...outcomeOf(call), output: { callId, text } },
  ];
}

/**
 * A run without an end gets no closing step. One that has ended neither as COMPLETED nor as FAILED
 * counts as stopped, with a warning.
 */
function endOf({ status, endedAt, lastError, attempts, maxAttempts }: Run): StepAt[] {
  if (endedAt === null) return [];
  if (status === 'COMPLETED') return [{ at: endedAt, type: 'save', status: 'ok', output: { saved: true } }];
  if (status !== 'FAILED') return [{ at: endedAt, type: 'stop', status: 'warning' }];
  return [
    { at: endedAt, type: 'give-up', status: 'failed', error: lastError, meta: { attempts, maxAttempts } },
  ];
}

/**
 * The call may be missing, as in `askedSteps`. Tokens are told for failures too, and every outcome
 * but 'success' becomes 'error'.
 */
function outcomeOf(call?: AiCall): Pick<AiStep, 'status' | 'tokens' | 'error'> {
  if (!call) return {};
  const { outcome, tokensIn, tokensOut } = call;
  const tokens = { input: tokensIn, output: tokensOut };
  if (outcome === 'success') return { status: 'ok', tokens };
  return {
    status: 'error',
    tokens,
    error: outcome === 'rate_limit' ? 'The vendor answered 429' : 'No usable answer',
  };
}

const PLANNER = `You plan pages for people who read them between two other things.
Answer with the sections of the page, in the order in which somebody needs them.
Leave out what nobody has asked for.`;

const WRITER = `You write one page of HTML.
- Begin with what is settled.
- Use only facts that stand in the material.
- Name each picture by the address that the search has given for it.`;

const GROUNDING = `## From the workspace
The team meets on Thursdays at 4 pm.
The next date is settled, the room is not.`;

/** What the session was asked for by. */
export function callIdOf([first]: readonly AiStep[]): string | undefined {
  // The type of `input` doesn't promise a `callId`, hence the cast. An empty list, or a first step
  // without input, gives undefined.
  return (first?.input as { callId?: string } | undefined)?.callId;
}
