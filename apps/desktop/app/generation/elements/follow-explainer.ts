// Follows the making of an explainer film that a placeholder waits for. The film itself is placed by whoever plays films.
import { isMainPageName, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { MOTION_PREFIX, type PendingRequest } from '#shared/page/making/pending-block.ts';
import type { ExplainerOrder, ExplainerRun } from '#shared/service/explainers.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { sendStop } from '../../core/service/send-stop.ts';
import { type ElementRun, type ElementRuns, tell } from './element-run.ts';
import { ASKS_ONCE, missed, SLOW_POLL_MS } from './follow-job.ts';

/** What the placeholder says of each stage. */
export const MOTION_PHASE: Readonly<Record<string, string>> = {
  script: 'writing',
  writing: 'writing',
  art: 'drawing',
  drawing: 'drawing',
  voice: 'recording_voice',
  voicing: 'recording_voice',
};
const FIRST_POLL_MS = 600;

/** Has an explainer made beside the page, for the placeholder that asks for it. */
export async function startExplainer(
  host: ElementRuns,
  pendingId: string,
  { description, context }: PendingRequest,
  pagePath: string,
): Promise<void> {
  const order: ExplainerOrder = {
    request: description,
    folderPath: folderBeside(pagePath),
    lang: context?.lang,
  };
  const run: ElementRun = { pendingId, jobId: '', startedAt: Date.now(), landed: false };
  host.runs.set(pendingId, run);
  try {
    const { id } = await ask('POST /motion/explainers', {}, { body: order, noRetry: true });
    // The person has stopped it, or left the page: a film that nobody waits for goes.
    if (host.runs.get(pendingId) === run) followExplainer(host, pendingId, id);
    else stopExplainer(MOTION_PREFIX + id);
  } catch (error) {
    if (host.runs.get(pendingId) !== run) return;
    host.runs.delete(pendingId);
    const isUnavailable = !(error instanceof ApiError) || error.status === 503;
    tell(host, pendingId, { status: 'failed', error: isUnavailable ? 'unavailable' : 'failed' });
  }
}

/** Where an explainer for a page goes. A page that has a folder to itself keeps that. */
export function folderBeside(pagePath: string): string {
  const folder = parentOf(pagePath);
  const isOwn = isMainPageName(leafOf(pagePath)) && segmentsOf(folder).length > 2;
  return isOwn ? parentOf(folder) : folder;
}

export function stopExplainer(jobId: string): void {
  void sendStop(`/motion/explainers/${encodeURIComponent(jobId.slice(MOTION_PREFIX.length))}/cancel`);
}

export function followExplainer(
  host: ElementRuns,
  pendingId: string,
  explainerId: string,
  startedAt = Date.now(),
): void {
  const run: ElementRun = { pendingId, jobId: MOTION_PREFIX + explainerId, startedAt, landed: false };
  host.runs.set(pendingId, run);
  const place = () => host.trackVideoInsert?.(explainerId, { block: true });
  place();
  void followJob({
    isWanted: () => host.runs.get(pendingId) === run,
    firstMs: FIRST_POLL_MS,
    everyMs: SLOW_POLL_MS,
    ask: () => ask('GET /motion/explainers/:id', { id: explainerId }, ASKS_ONCE),
    hear: (state) => hear(host, run, state ?? {}, place),
    missed: (failure, soFar) => missed(host, run, failure, soFar),
  });
}

function hear(
  host: ElementRuns,
  run: ElementRun,
  { status, stage = '', createdAt = '' }: ExplainerRun,
  place: () => void,
): true | undefined {
  const { pendingId, jobId } = run;
  run.startedAt = Date.parse(createdAt) || run.startedAt;
  const running = (label: string) =>
    tell(host, pendingId, { status: 'running', jobId, label, startedAt: run.startedAt });
  if (status === 'FAILED' || status === 'CANCELLED') {
    host.runs.delete(pendingId);
    tell(host, pendingId, status === 'FAILED' ? { status: 'failed', error: 'failed' } : { status: 'ask' });
    return true;
  }
  if (status === 'COMPLETED') {
    host.runs.delete(pendingId);
    running('placing');
    place();
    return true;
  }
  running(Object.hasOwn(MOTION_PHASE, stage) ? MOTION_PHASE[stage]! : 'building');
}
