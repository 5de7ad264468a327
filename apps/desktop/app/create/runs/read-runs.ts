// What the service builds for the person, or has built lately.
import type { GenRun } from '#shared/service/generation.ts';
import { fetchRoute } from '../../core/service/ask.ts';
import { type FollowedJob, followJob } from '../../core/service/follow-job.ts';

/** All of them, or the one with the id. A refusal answers its status; without an answer it fails. */
export async function readRuns(id?: string): Promise<GenRun[] | number> {
  const answer = await fetchRoute('GET /ai/gen/runs', {}, { cache: 'no-store', ...(id && { query: { id } }) });
  if (!answer.ok) return answer.status;
  const { runs } = await answer.json();
  return Array.isArray(runs) ? runs : [];
}

/** The same; null while the service doesn't tell. */
export async function knownRuns(id?: string): Promise<GenRun[] | null> {
  const runs = await readRuns(id).catch(() => 0);
  return typeof runs === 'number' ? null : runs;
}

const EVERY_MS = 1000;
const MOST_MISSES = 5;

/**
 * Follows one run until `hear` answers its end. Without an answer, as after a sleep of the computer, nothing is known of it: the
 * service goes on with it. Fails where the service doesn't list it any more.
 */
export function followListed<End>(
  id: string,
  job: Pick<FollowedJob<GenRun, End>, 'hear' | 'firstMs' | 'isWanted' | 'signal'>,
): Promise<End | undefined> {
  let misses = 0;
  return followJob({
    ...job,
    everyMs: EVERY_MS,
    ask: () => readRuns(id),
    hear(runs) {
      if (typeof runs === 'number') return undefined;
      const run = runs[0];
      misses = run ? 0 : misses + 1;
      if (misses >= MOST_MISSES) throw new Error('the run is gone');
      return run && job.hear(run);
    },
  });
}
