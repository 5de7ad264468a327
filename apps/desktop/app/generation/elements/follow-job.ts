// Follows the making of an element until it ends. A failed look ends nothing: the next one comes later.
import type { ElementJobState } from '#shared/page/making/element-job.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob as follow, type JobSoFar } from '../../core/service/follow-job.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { type ElementRun, type ElementRuns, tell } from './element-run.ts';
import { land } from './land-element.ts';

export const FIRST_POLL_MS = 400;
export const FAST_POLL_MS = 500;
const FAST_FOR_MS = 10_000;
const POLL_MS = 1000;
export const SLOW_POLL_MS = 3000;
const OLD_AFTER_MS = 180_000;
/** Another window may look this much later, and what it puts in is on its way for a moment. */
export const TURN_MS = 5000;

const log = createLogger('element-create');

export function followJob(host: ElementRuns, run: ElementRun): void {
  const { pendingId, jobId } = run;
  void follow({
    isWanted: () => host.runs.get(pendingId) === run,
    firstMs: FIRST_POLL_MS,
    everyMs: ({ misses }) => paceOf(Date.now() - run.startedAt, misses),
    ask: () => ask('GET /ai/element-create/:job', { job: jobId }, ASKS_ONCE),
    hear: (state) => hear(host, run, state),
    missed: (failure, soFar) => missed(host, run, failure, soFar),
  });
}

/** A question that is asked again anyway. */
export const ASKS_ONCE = { noRetry: true, silent: true, credentials: 'include' } as const;

/** The service may not know the job any more: it is followed elsewhere then, or nowhere. */
export function missed(
  host: ElementRuns,
  { pendingId, jobId }: ElementRun,
  failure: unknown,
  { misses }: JobSoFar,
): true | undefined {
  if (statusOf(failure) !== 404) return void log.debug('[element-create] poll miss', misses);
  host.runs.delete(pendingId);
  tell(host, pendingId, { status: 'elsewhere', jobId });
  return true;
}

/**
 * Put in by two windows at once, it would be written twice. Whoever has asked for it comes first; where its placeholder has gone
 * by then, nothing is put in.
 */
async function landInTurn(
  host: ElementRuns,
  run: ElementRun,
  markup: string,
  usesRuntime?: boolean,
): Promise<void> {
  const before = run.isFound ? (host.windowsBefore?.() ?? 0) : 0;
  if (before > 0) await new Promise((resolve) => setTimeout(resolve, before * TURN_MS));
  if (host.runs.get(run.pendingId) !== run) return;
  host.runs.delete(run.pendingId);
  if (before > 0 && host.isAwaited?.(run.jobId) === false) {
    // It has come by another window, and may have been taken back since.
    tell(host, run.pendingId, { status: 'ask' });
    host.sendToFrame('element-create:landed', { pendingId: run.pendingId, usesRuntime: usesRuntime === true });
    return;
  }
  await land(host, run, markup, usesRuntime);
}

function paceOf(age: number, misses: number): number {
  if (misses > 0 || age > OLD_AFTER_MS) return SLOW_POLL_MS;
  return age < FAST_FOR_MS ? FAST_POLL_MS : POLL_MS;
}

function hear(host: ElementRuns, run: ElementRun, state: ElementJobState | null): true | undefined {
  const { pendingId, jobId } = run;
  if (state?.status === 'done' && state.outerHTML) {
    void landInTurn(host, run, state.outerHTML, state.usesRuntime);
    return true;
  }
  if (state?.status === 'failed' || state?.status === 'stopped') {
    host.runs.delete(pendingId);
    const error = state.status === 'failed' ? state.error || 'failed' : null;
    tell(host, pendingId, error ? { status: 'failed', error } : { status: 'ask' });
    return true;
  }
  if (!state) return;
  if (state.startedAt) run.startedAt = state.startedAt;
  const label = 'label' in state ? { label: state.label } : {};
  tell(host, pendingId, { status: 'running', jobId, startedAt: run.startedAt, ...label });
}
