// After a reload the build of the create session that the address names comes back on screen.
import { useEffect, useRef } from 'react';
import type { GenRun } from '#shared/service/generation.ts';
import { createLogger } from '../../core/log/logger.ts';
import { isGenerating } from '../tray/row-view.ts';
import { crashBefore, LIVE_VIDEO_VIEW } from './heavy-view.ts';
import { readRuns } from './read-runs.ts';

/** A build that has just been asked for may not be listed yet. */
export const SECOND_LOOK_MS = 3000;

const log = createLogger('resume-flow');
/** By session and person: decided once in a page's life. */
const decided = new Set<string>();

/** `sessionId` is the one that the address named when the window opened. */
export function useResumeFlowAfterReload(
  userId: string | null,
  onResume: (run: GenRun) => void,
  sessionId: string | null,
): void {
  const latest = useRef(onResume);
  latest.current = onResume;
  useEffect(() => {
    const key = `${sessionId}/${userId}`;
    if (!sessionId || !userId || decided.has(key)) return;
    let isGone = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = async (isSecond: boolean): Promise<void> => {
      const runs = await readRuns();
      if (isGone || decided.has(key)) return;
      const run = typeof runs === 'number' ? null : runToResume(runs, sessionId);
      if (!run && !isSecond && typeof runs !== 'number') {
        timer = setTimeout(() => look(true).catch(tellOfThrow), SECOND_LOOK_MS);
        return;
      }
      decided.add(key);
      if (typeof runs === 'number') log.warn('[resume-flow] runs read failed', runs);
      else if (!run) log.debug('[resume-flow] nothing to reopen', sessionId, runs.length);
      else if (mayReopen(run, sessionId)) latest.current(run);
    };
    look(false).catch(tellOfThrow);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [sessionId, userId]);
}

/** The newest that is still being made. The chat looks after its own. */
export function runToResume(runs: readonly GenRun[], sessionId: string): GenRun | null {
  const startOf = ({ startedAt = '' }: GenRun) => Date.parse(startedAt) || 0;
  const [newest = null] = runs
    .filter((run) => run.createSessionId === sessionId && isGenerating(run))
    .filter(({ filePath }) => !filePath?.split('/').includes('.chat'))
    .sort((a, b) => startOf(b) - startOf(a));
  return newest;
}

/** What has taken the tab down once would do so again. */
function mayReopen(run: GenRun, sessionId: string): boolean {
  const crash = crashBefore();
  const id = run.id.slice(0, 8);
  if (crash?.view === LIVE_VIDEO_VIEW) {
    const seconds = Math.round((Date.now() - crash.at) / 1000);
    log.warn('[resume-flow] not reopening: the tab died with a live build up', sessionId, id, seconds);
    return false;
  }
  log.info('[resume-flow] reopening the build after a reload', sessionId, id, run.outputType ?? 'page');
  return true;
}

function tellOfThrow(error: unknown): void {
  log.warn('[resume-flow] runs read threw', String(error).slice(0, 120));
}
