// What is deployed, and whether the services that it needs answer. These fail when the invented past says so.
import type { Deployment, ServiceCheck } from '#shared/service/admin/machines.ts';
import { chanceOf } from '../history/chance-of.ts';
import type { Trouble } from '../history/events.ts';
import { databaseOutage, troubleNow } from './trouble-now.ts';

const HOUR_MS = 3600_000;
const MINUTE_MS = 60_000;
const RELEASE_HOUR = 10;
const DAY_MS = 24 * HOUR_MS;
const TUESDAY = 2;

export function deploymentAt(now: number, startedAt: number): Deployment {
  const deployedAt = lastRelease(now);
  return {
    version: new Date(deployedAt).toISOString().slice(0, 10).replaceAll('-', '.'),
    environment: 'sample service',
    region: 'eu-central-1',
    node: process.version,
    deployedAt: new Date(deployedAt).toISOString(),
    startedAt: new Date(startedAt).toISOString(),
    uptimeMs: Math.max(0, now - startedAt),
    services: [
      check('Database', 'PostgreSQL', 4, databaseOutage(now)),
      check('Cache', 'Redis', 1),
      check('Files', 'object storage', 22),
      check('AI vendors', 'the slowest of them', 340, troubleNow(now, 'vendor')),
    ],
  };

  function check(name: string, subtitle: string, usualMs: number, trouble?: Trouble): ServiceCheck {
    const latencyMs = Math.round(usualMs * (1 + chanceOf('latency', name, Math.floor(now / MINUTE_MS))));
    return { name, subtitle, ok: !trouble, ...(trouble ? { error: trouble.signature } : { latencyMs }) };
  }
}

/** New versions come on Tuesdays. */
function lastRelease(now: number): number {
  const today = Math.floor(now / DAY_MS) * DAY_MS;
  const days = (new Date(today).getUTCDay() - TUESDAY + 7) % 7;
  const release = today - days * DAY_MS + RELEASE_HOUR * HOUR_MS;
  return release <= now ? release : release - 7 * DAY_MS;
}
