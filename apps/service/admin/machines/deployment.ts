// What is deployed, and whether the services that it needs answer. These fail when the invented past says so.
import type { Deployment, ServiceCheck } from '#shared/service/admin/machines.ts';
import { chanceOf } from '../history/chance-of.ts';
import type { Trouble } from '../history/events.ts';
import { releasesUntil } from '../history/product/releases.ts';
import { databaseOutage, troubleNow } from './trouble-now.ts';

/**
 * Answers what runs at a given time: the newest release up to then, how long the process has been
 * up, and a row of checks. No service is called for it. A check fails while the trouble history
 * has a matching trouble at that time, and otherwise shows a made-up latency.
 */
const MINUTE_MS = 60_000;

export function deploymentAt(now: number, startedAt: number): Deployment {
  // Takes the last release as the newest, and needs at least one up to `now`.
  const { at, name } = releasesUntil(now).at(-1)!;
  return {
    version: name,
    environment: 'sample service',
    region: 'eu-central-1',
    node: process.version,
    deployedAt: new Date(at).toISOString(),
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
    // Keyed by name and minute, between the usual time and its double: a chance of 0.5 makes the
    // database's 4 ms into 6.
    const latencyMs = Math.round(usualMs * (1 + chanceOf('latency', name, Math.floor(now / MINUTE_MS))));
    return { name, subtitle, ok: !trouble, ...(trouble ? { error: trouble.signature } : { latencyMs }) };
  }
}
