// Follows a video while it is made: what there is of its scenes by now.

import { useEffect, useState } from 'react';
import { type LiveDto, readLiveDto } from '#shared/motion/explainer/live-reading.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';

export const LIVE_POLL_MS = 1000;
export const LIVE_BACKOFF_CAP_MS = 6000;
const MOST_JOBS = 8;

const log = createLogger('VideoLiveBuild');
/** Whoever comes back to a job sees at once what was there. */
const lastBuilds = new Map<string, LiveDto>();

/** Null until there is something to see. `isOver` ends the asking. */
export function useVideoLiveBuild(jobId: string | null, isOver = false): LiveDto | null {
  const [build, setBuild] = useState<{ jobId: string; dto: LiveDto } | null>(null);
  useEffect(() => {
    if (!jobId || isOver) return;
    const stop = new AbortController();
    let wait = LIVE_POLL_MS;
    void followJob({
      everyMs: () => wait,
      signal: stop.signal,
      ask: () => askFor(jobId, stop.signal),
      hear(dto) {
        const isNews = dto !== null && dto.at > (lastBuilds.get(jobId)?.at ?? 0);
        if (isNews) {
          remember(jobId, dto);
          setBuild({ jobId, dto });
        }
        wait = nextWait(wait, isNews);
      },
    });
    return () => stop.abort();
  }, [jobId, isOver]);
  return (build?.jobId === jobId ? build?.dto : lastBuilds.get(jobId ?? '')) ?? null;
}

/** Nobody is asked in vain every second. */
export function nextWait(wait: number, isNews: boolean): number {
  return isNews ? LIVE_POLL_MS : Math.min(LIVE_BACKOFF_CAP_MS, wait * 2);
}

async function askFor(jobId: string, signal: AbortSignal): Promise<LiveDto | null> {
  try {
    const given = {
      query: { id: jobId },
      signal,
      credentials: 'include',
      noRetry: true,
      silent: true,
    } as const;
    return readLiveDto(await ask('GET /ai/gen/live', {}, given));
  } catch (error) {
    if (!signal.aborted) log.debug('live build read failed', error);
    return null;
  }
}

function remember(jobId: string, dto: LiveDto): void {
  lastBuilds.delete(jobId);
  lastBuilds.set(jobId, dto);
  if (lastBuilds.size > MOST_JOBS) lastBuilds.delete(lastBuilds.keys().next().value!);
}
