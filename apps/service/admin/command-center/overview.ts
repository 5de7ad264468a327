// How the service is at this moment, in one answer: its machines, what people need most, and what has gone wrong today.
import type {
  CriticalPaths,
  Incident,
  PathFigures,
  ServiceOverview,
  TileSample,
} from '#shared/service/admin/command-center.ts';
import type { World } from '../../serving/area.ts';
import { isStale, type Run, runsSince } from '../generation/all-runs.ts';
import type { ServedRequest, Trouble } from '../history/events.ts';
import { historyUntil } from '../history/history.ts';
import { inferenceOf } from '../machines/inference-server.ts';
import { utilizationAt } from '../machines/utilization.ts';

const MINUTE_MS = 60_000;
const LATELY_MS = 15 * MINUTE_MS;
const HOUR_MS = 60 * MINUTE_MS;
const PODS = 2;
/**
 * The last six are taken and then turned round, which relies on `troubles` giving the oldest
 * first.
 */
const MOST_INCIDENTS = 6;
/**
 * Typed as a full record, so a new kind of trouble won't compile until it has a code.
 */
const CODES: Record<Trouble['hits'], Incident['code']> = { database: 'SEV1', release: 'SEV2', vendor: 'SEV3' };

export function overviewAt(world: World, now: number): ServiceOverview {
  const past = historyUntil(now);
  // As far back as the queue looks: some wait for hours until a person has chosen a design.
  const runs = runsSince(world, now - 24 * HOUR_MS, now);
  const { database, redis } = utilizationAt(now);
  const status = ({ ok }: { ok: boolean }): string => (ok ? 'up' : 'down');
  // The newest sample. Without one, or without this value in it, `pct` is left out of the answer
  // altogether.
  const connections = database.history.at(-1)?.values.connections;
  const cache = redis.history.at(-1)?.values.memory;
  const { enabled, state, serving } = inferenceOf(world).status;
  // Everything that hasn't ended. `startedAt` splits it into running and waiting, while `stale` is
  // counted across both and so overlaps them: the three don't add up to a total.
  const atWork = runs.filter((run) => run.endedAt === null);
  return {
    infra: {
      postgres: { status: status(database), ...(connections !== undefined && { pct: connections }) },
      redis: { status: status(redis), ...(cache !== undefined && { pct: cache }) },
      s3: { status: 'up' },
    },
    ...(enabled && { inference: { state, healthy: serving === true } }),
    gen: {
      failed15m: failedBetween(runs, now - LATELY_MS, now),
      running: atWork.filter(({ startedAt }) => startedAt !== null).length,
      waiting: atWork.filter(({ startedAt }) => startedAt === null).length,
      stale: atWork.filter((run) => isStale(run, now)).length,
    },
    paths: pathsOf(past.requests(now - LATELY_MS)),
    scope: { isFleetWide: true, pods: PODS },
    incidents: past
      .troubles(now - 24 * HOUR_MS)
      .slice(-MOST_INCIDENTS)
      .reverse()
      .map(({ id, hits, signature, from, to }) => ({
        id,
        code: CODES[hits],
        title: signature,
        from: new Date(from).toISOString(),
        to: to > now ? null : new Date(to).toISOString(),
      })),
    history: database.history.map(({ sampledAt, values }, index): TileSample => {
      // Each tile counts the failures of the 15 minutes up to the end of its own minute, but not
      // beyond `now`. For a sample at 11:59:30 seen at 12:00:00, that is from 11:45:30 to
      // 12:00:00.
      const until = Date.parse(sampledAt) + MINUTE_MS;
      // The two histories are matched by position, so they have to be sampled in step. A missing
      // cache sample only leaves out that one value.
      const [taken, memory] = [values.connections, redis.history[index]?.values.memory];
      return {
        sampledAt,
        ...(taken !== undefined && { connections: taken }),
        ...(memory !== undefined && { cacheMemory: memory }),
        failed: failedBetween(runs, until - LATELY_MS, Math.min(until, now)),
      };
    }),
  };
}

function failedBetween(runs: readonly Run[], from: number, to: number): number {
  // The start is excluded and the end included, so a failure on the border of two adjoining spans
  // counts once. A run without an end fails the comparison and isn't counted.
  return runs.filter(({ status, endedAt }) => status === 'FAILED' && endedAt! > from && endedAt! <= to).length;
}

/**
 * Any status from 400 up is a failed try. A save answered with 429 therefore counts twice, as a
 * failed save and in `rate429`, which looks at requests of every kind.
 */
function pathsOf(requests: readonly ServedRequest[]): CriticalPaths {
  const path = (kind: ServedRequest['kind']): PathFigures => {
    const tries = requests.filter((request) => request.kind === kind);
    return { tries: tries.length, failed: tries.filter(({ status }) => status >= 400).length };
  };
  return {
    save: path('save'),
    submit: path('submit'),
    auth: path('sign-in'),
    rate429: { count: requests.filter(({ status }) => status === 429).length },
  };
}
