// How busy the machines are: a sample for each minute of the last hour, which follows from what people did in it.
import type { Utilization, UtilizationSample } from '#shared/service/admin/machines.ts';
import { chanceOf } from '../history/chance-of.ts';
import { historyUntil } from '../history/history.ts';
import { databaseOutage } from './trouble-now.ts';

/**
 * Makes sixty samples, one a minute, for the database, the app and the cache. Requests are counted
 * per minute first, and most figures are a usual value that varies a little, with a share for each
 * request on top where load matters. Database troubles raise the database's figures in the minutes
 * they touch. Whether the database answers at all is asked separately, for this moment only.
 */
const MINUTE_MS = 60_000;
const SAMPLES = 60;
const MOST_CONNECTIONS = 100;

export function utilizationAt(now: number): Utilization {
  // Whole minutes, so samples keep their times between calls: at 12:34:20 the last one is 12:34:00
  // and the first 11:35:00.
  const last = Math.floor(now / MINUTE_MS) * MINUTE_MS;
  const first = last - (SAMPLES - 1) * MINUTE_MS;
  const history = historyUntil(now);
  const served = Array.from({ length: SAMPLES }, () => 0);
  // A request 70 seconds after `first` goes to index 1. The index stays below 60 only if the
  // history holds nothing later than `now`.
  for (const { at } of history.requests(first)) served[Math.floor((at - first) / MINUTE_MS)]! += 1;
  // This minute has only begun.
  served[SAMPLES - 1] = history.requests(now - MINUTE_MS).length;
  // An hour further back than the samples, because a trouble that began before the first one may
  // last into it.
  const troubles = history.troubles(first - 60 * MINUTE_MS);

  const samples = (values: (at: number, requests: number) => UtilizationSample['values']) =>
    served.map((requests, index) => {
      const at = first + index * MINUTE_MS;
      return { sampledAt: new Date(at).toISOString(), values: values(at, requests) };
    });
  // Touching a minute is enough: a trouble from 12:00:30 to 12:02:10 hits three samples.
  const isHit = (at: number) =>
    troubles.some(({ hits, from, to }) => hits === 'database' && from < at + MINUTE_MS && at < to);
  // Within 15 percent of the usual: 24 gives 20 to 28. Keyed by name and minute, so a past sample
  // doesn't change when asked for again.
  const about = (usual: number, name: string, at: number) =>
    Math.round(usual * (0.85 + 0.3 * chanceOf(name, at)));

  // Narrower than `isHit`: a database trouble that isn't an exhausted pool raises the figures
  // while `ok` stays true.
  const lost = databaseOutage(now);
  return {
    database: {
      ok: !lost,
      ...(lost && { error: lost.signature }),
      name: 'Database instance',
      subtitle: 'PostgreSQL, eu-central-1',
      instance: { instanceClass: 'db.m6g.large', multiAz: true, allocatedStorageGb: 200 },
      history: samples((at, requests) => ({
        cpu: Math.min(97, about(14, 'db cpu', at) + requests * 2 + (isHit(at) ? 55 : 0)),
        connections: isHit(at) ? MOST_CONNECTIONS - 4 : about(24, 'connections', at) + requests,
        storage: 61,
      })),
    },
    compute: {
      ok: true,
      name: 'App',
      subtitle: 'two pods',
      instance: { instanceType: 'c7g.xlarge', capacityProvider: 'on-demand', provider: 'EC2' },
      history: samples((at, requests) => ({
        cpu: Math.min(97, about(18, 'app cpu', at) + requests * 3),
        memory: about(58, 'app memory', at),
        requests,
      })),
    },
    redis: {
      ok: true,
      name: 'Cache',
      subtitle: 'Redis',
      tier: 'cache.t4g.small',
      history: samples((at) => ({
        memory: about(36, 'redis memory', at),
        hits: Math.min(100, about(94, 'redis hits', at)),
      })),
    },
  };
}
