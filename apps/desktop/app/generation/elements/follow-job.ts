// Follows the making of an element until it ends. A failed look ends nothing: the next one comes later.
import type { ElementJobState } from '#shared/page/making/element-job.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError, apiFetch } from '../../core/service/api-client.ts';
import { type ElementRun, type ElementRuns, tell } from './element-run.ts';
import { land } from './land-element.ts';

export const FIRST_POLL_MS = 400;
export const FAST_POLL_MS = 500;
const FAST_FOR_MS = 10_000;
const POLL_MS = 1000;
export const SLOW_POLL_MS = 3000;
const OLD_AFTER_MS = 180_000;

const log = createLogger('element-create');

export function followJob(host: ElementRuns, run: ElementRun): void {
  const { runs } = host;
  const { pendingId, jobId } = run;
  const isCurrent = () => runs.get(pendingId) === run;
  const later = (ms: number) => {
    run.timer = setTimeout(() => void look(), ms);
  };
  const end = () => runs.delete(pendingId);

  const look = async () => {
    if (!isCurrent()) return;
    let state: ElementJobState | null = null;
    try {
      const path = `/ai/element-create/${encodeURIComponent(jobId)}`;
      state = await apiFetch<ElementJobState>('GET', path, undefined, {
        noRetry: true,
        silent: true,
        credentials: 'include',
      });
      run.misses = 0;
    } catch (error) {
      if (!isCurrent()) return;
      if (error instanceof ApiError && error.status === 404) {
        end();
        tell(host, pendingId, { status: 'elsewhere', jobId });
        return;
      }
      run.misses++;
      log.debug('[element-create] poll miss', run.misses);
    }
    if (!isCurrent()) return;
    if (state?.status === 'done' && state.outerHTML) {
      end();
      await land(host, run, state.outerHTML, state.usesRuntime);
      return;
    }
    if (state?.status === 'failed' || state?.status === 'stopped') {
      end();
      const error = state.status === 'failed' ? state.error || 'failed' : null;
      tell(host, pendingId, error ? { status: 'failed', error } : { status: 'ask' });
      return;
    }
    if (state?.startedAt) run.startedAt = state.startedAt;
    if (state) {
      const label = 'label' in state ? { label: state.label } : {};
      tell(host, pendingId, { status: 'running', jobId, startedAt: run.startedAt, ...label });
    }
    const age = Date.now() - run.startedAt;
    later(run.misses > 0 || age > OLD_AFTER_MS ? SLOW_POLL_MS : age < FAST_FOR_MS ? FAST_POLL_MS : POLL_MS);
  };
  later(FIRST_POLL_MS);
}
