// Makes the elements that the open page's placeholders ask for. Leaving the page ends the following, never the job.
import { useEffect, useRef } from 'react';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { ELEMENT_CREATE_ROUTE } from '#shared/page/making/element-job.ts';
import { isPendingId, MOTION_PREFIX, type PendingRequest } from '#shared/page/making/pending-block.ts';
import { aiFetch } from '../../core/ai/ai-fetch.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { sendStop } from '../../core/service/send-stop.ts';
import { hasPressed } from '../../editor/frame/pressed-in-page.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { noteAskedHere, wasAskedHere } from './asked-here.ts';
import { DEVICE_PREFIX, type ElementMark, type ElementRun, type ElementRuns, tell } from './element-run.ts';
import { wasExpected } from './expected-starts.ts';
import { followExplainer, startExplainer, stopExplainer } from './follow-explainer.ts';
import { followJob } from './follow-job.ts';
import { makesMediaHere } from './menu-rows.ts';
import { guardRow } from './unavailable-rows.ts';

const log = createLogger('element-create');

/**
 * For one opening of a page. `filePath` is where that is by now, as the shell knows it: a frame can't ask for another. What is being
 * made goes on when the page gets another name.
 */
export function useElementCreate(host: Omit<ElementRuns, 'runs'>, filePath: string): void {
  // Carries the present path into an effect that runs once. With filePath as a dependency, a new
  // name would end all runs.
  const latest = useRef(filePath);
  latest.current = filePath;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the ways to the frame stay the same.
  useEffect(() => {
    // The map lives as long as this opening of the page; runs are never shared between pages.
    const making = elementMaking({ ...host, runs: new Map() }, () => latest.current);
    const ends = [
      onFrameReport('element-create:request', (request) => void making.start(request)),
      onFrameReport('element-create:follow', ({ pendingId, jobId, ele }) =>
        making.follow(pendingId, jobId, ele),
      ),
      onFrameReport('element-create:stop', ({ pendingId }) => making.stop(pendingId)),
      making.leave,
    ];
    // Takes the listeners off first and leaves last, so no late report can begin a run in a map
    // that was just cleared.
    return () => {
      for (const end of ends) end();
    };
  }, []);
}

/**
 * Everything here turns on the map: a run counts only while it is the entry of its placeholder.
 * Stopping, leaving or starting anew takes it out, and whatever waits checks for that before it
 * goes on.
 */
export function elementMaking(host: ElementRuns, pagePath: () => string) {
  const { runs } = host;
  const newRun = (pendingId: string, jobId: string): ElementRun => ({
    pendingId,
    jobId,
    startedAt: Date.now(),
    landed: false,
  });

  return {
    async start({ ele, ...request }: FrameToHost['element-create:request']): Promise<void> {
      const { pendingId, kind, source } = request;
      if (!isPendingId(pendingId)) return;
      // A page's own scripts could ask for whatever they like as soon as it is opened.
      const asked = newRun(pendingId, '');
      // Holds the place during the wait for a press, so that a stop can be noticed. Its empty job
      // id means that stop has nothing to send.
      runs.set(pendingId, asked);
      // An announced start is used up here, and then no press is looked for.
      const isWanted = wasExpected(pendingId) || (await hasPressed());
      // The person has stopped it, or left the page, before that was clear.
      if (runs.get(pendingId) !== asked) return;
      runs.delete(pendingId);
      // The guard comes second because it may open an offer, which a request that nobody wanted
      // must not do.
      if (!isWanted || guardRow({ kind, source })) {
        tell(host, pendingId, { status: 'ask' });
        return;
      }
      const mark = ele ? markOf(ele) : undefined;
      // A picture without a source counts as one to draw; only a search for pictures still goes to
      // the service.
      const isMadeHere = makesMediaHere() && (kind === 'audio' || (kind === 'image' && source !== 'search'));
      if (isMadeHere) {
        // Loaded only when this computer really makes something.
        const { drawBlock, narrateBlock } = await import('./device-blocks.ts');
        const make = kind === 'audio' ? narrateBlock : drawBlock;
        return make(host, pendingId, request, pagePath, mark);
      }
      if (kind === 'video' && source === 'explainer')
        return startExplainer(host, pendingId, request, pagePath());
      // A fresh run, so that its age, which sets the pace of polling, doesn't include the wait for
      // the press.
      const run = newRun(pendingId, '');
      if (mark) run.ele = mark;
      runs.set(pendingId, run);
      const answer = await ask(request, pagePath());
      // The person has stopped it, or left the page: a job that nobody waits for goes.
      if (runs.get(pendingId) !== run) {
        if ('jobId' in answer) stopJob(answer.jobId);
        return;
      }
      if ('jobId' in answer) {
        run.jobId = answer.jobId;
        // After a reload, this lets the window land its element without waiting its turn behind
        // others.
        noteAskedHere(run.jobId);
        tell(host, pendingId, {
          status: 'running',
          jobId: run.jobId,
          label: 'waiting',
          startedAt: run.startedAt,
        });
        followJob(host, run);
      } else {
        runs.delete(pendingId);
        tell(host, pendingId, { status: 'failed', error: answer.error });
      }
    },
    follow(pendingId: string, jobId: string, ele?: string): void {
      // These ids come from the page, so their form is checked and not taken from the types.
      if (!isPendingId(pendingId) || typeof jobId !== 'string' || !jobId) return;
      if (jobId.startsWith(MOTION_PREFIX)) {
        followExplainer(host, pendingId, jobId.slice(MOTION_PREFIX.length));
      } else if (jobId.startsWith(DEVICE_PREFIX)) {
        // What a window makes itself ends with it.
        const run = runs.get(pendingId);
        // Ready but not landed for want of an editor: the frame is back, so it is tried again.
        if (run?.made) void import('./device-blocks.ts').then(({ landMade }) => landMade(host, run));
        else if (run)
          tell(host, pendingId, {
            status: 'running',
            jobId,
            label: run.phase ?? 'waiting',
            startedAt: run.startedAt,
          });
        else tell(host, pendingId, { status: 'ask' });
      } else {
        // A job that this tab has not noted was probably asked for elsewhere, and lands only after
        // the windows before this one.
        const run: ElementRun = { ...newRun(pendingId, jobId), isFound: !wasAskedHere(jobId) };
        if (ele) run.ele = markOf(ele);
        runs.set(pendingId, run);
        followJob(host, run);
      }
    },
    stop(pendingId: string): void {
      const run = runs.get(pendingId);
      // While it lands it can't be stopped any more; undoing the edit is the way back then.
      if (!run || run.landed) return;
      // Taken out before the abort, so that makeHere finds its run gone and says nothing of its
      // own.
      runs.delete(pendingId);
      run.stop?.abort();
      if (run.stop) tell(host, pendingId, { status: 'ask' });
      else if (run.jobId.startsWith(MOTION_PREFIX)) stopExplainer(run.jobId);
      else if (run.jobId) stopJob(run.jobId);
    },
    leave(): void {
      // Only runs of this computer have something to abort. Jobs of the service go on, and can be
      // followed when the page is opened again.
      for (const { stop } of runs.values()) stop?.abort();
      runs.clear();
    },
  };
}

/** Without it, the element would come to stand within its placeholder. */
const markOf = (ele: string): ElementMark => ({ attr: ELEMENT_ID_ATTR, id: ele });

/**
 * Never throws: whatever goes wrong comes back as a word that the placeholder can show.
 */
async function ask(request: PendingRequest, pagePath: string): Promise<{ jobId: string } | { error: string }> {
  try {
    const answer = await aiFetch(apiUrl(`/api/v1${ELEMENT_CREATE_ROUTE}`), {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ ...request, pagePath }),
    });
    // A body that isn't JSON counts as empty, so the status alone decides.
    const { jobId, message } = (await answer.json().catch(() => ({}))) as {
      jobId?: unknown;
      message?: unknown;
    };
    if (answer.ok && typeof jobId === 'string') return { jobId };
    // 'busy' goes before the status: a 503 with that message is 'busy', a bare 503 'unavailable'.
    // An answer that is ok but names no job is 'failed'.
    return { error: message === 'busy' ? 'busy' : answer.status === 503 ? 'unavailable' : 'failed' };
  } catch (error) {
    log.warn('[element-create] start failed', String(error).slice(0, 160));
    return { error: 'unavailable' };
  }
}

/**
 * Sent without waiting, as the run is already out of the map and nothing here depends on the
 * answer.
 */
function stopJob(jobId: string): void {
  void sendStop(`${ELEMENT_CREATE_ROUTE}/${encodeURIComponent(jobId)}/stop`);
}
