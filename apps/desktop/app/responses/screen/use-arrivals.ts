// How many answers have come since they were read, and when the last of those came that are shown. What is shown stays until the person asks for the new ones.
import { useEffect, useState } from 'react';
import { readRegularly } from '../../core/service/follow-job.ts';
import { gathered } from '../../core/service/gathered.ts';
import { SUBMISSION_NEW_EVENT } from '../../core/window-events.ts';
import { latestSubmittedAt } from '../insights/stats-plan.ts';
import type { ResponsesReading } from './reading.ts';

const EVERY_MS = 3000;
/** What is told of at once: a whole class may answer together. */
const HEARD_EVERY_MS = 1000;

export interface Arrivals {
  count: number;
  latestAt: string | null;
}

export function useArrivals({ ask, filters, analytics }: ResponsesReading): Arrivals {
  const { includeTest } = filters;
  const shown = analytics?.submissions.total ?? null;
  const [count, setCount] = useState<{ of: unknown; total: number; latestAt: string | null } | null>(null);
  useEffect(() => {
    if (!analytics) return;
    const stop = new AbortController();
    const read = async (): Promise<void> => {
      try {
        const options = { signal: stop.signal, silent: true, noRetry: true };
        const answer = await ask('GET /', { includeTest, limit: 1 }, options);
        if (stop.signal.aborted || typeof answer?.total !== 'number') return;
        const { total, submissions = [] } = answer;
        setCount((last) => {
          const latestAt = last?.of === analytics ? last.latestAt : latestSubmittedAt(submissions, 0, false);
          return { of: analytics, total, latestAt };
        });
      } catch {
        // The next time, it may answer.
      }
    };
    const end = readRegularly(read, EVERY_MS);
    const reading = gathered(read, HEARD_EVERY_MS);
    window.addEventListener(SUBMISSION_NEW_EVENT, reading.wish);
    return () => {
      stop.abort();
      end();
      reading.end();
      window.removeEventListener(SUBMISSION_NEW_EVENT, reading.wish);
    };
  }, [ask, includeTest, analytics]);
  const isNow = count?.of === analytics && shown !== null;
  return { count: isNow ? Math.max(0, count.total - shown) : 0, latestAt: count?.latestAt ?? null };
}
