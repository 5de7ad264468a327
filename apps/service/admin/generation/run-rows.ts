// Runs and their calls as the console's lists have them.
import type { GenRunCall, GenRunRow, QueueJob } from '#shared/service/admin/generation.ts';
import type { AiCall } from '../history/events.ts';
import { isStale, type Run } from './all-runs.ts';

export function queueJob(run: Run, now: number): QueueJob {
  // Runs that were asked for here carry no attempts, and count as the first of one.
  const { id, status, pagePath, person, at, startedAt, attempts = 1, maxAttempts = 1 } = run;
  return {
    id,
    status,
    leaseExpired: isStale(run, now),
    pagePath,
    person: person?.displayName ?? '',
    waitedSec: seconds((startedAt ?? now) - at),
    runSec: startedAt === null ? null : seconds(now - startedAt),
    attempts,
    maxAttempts,
  };
}

/**
 * The calls must be those of this run alone, as they are counted and their costs added without
 * another look.
 */
export function runRow(run: Run, calls: readonly AiCall[], now: number): GenRunRow {
  const { id, status, pagePath, person, at, startedAt, endedAt, lastError, attempts, maxAttempts } = run;
  const counts = Map.groupBy(calls, ({ vendor }) => vendor);
  const countOf = (vendor: string) => counts.get(vendor)?.length ?? 0;
  // The vendor with the most calls. Where two have equally many, the one met first wins, since
  // sorting keeps their order; without calls it is undefined.
  const [vendor] = [...counts.keys()].sort((a, b) => countOf(b) - countOf(a));
  const isOver = status !== 'RUNNING' && status !== 'QUEUED';
  return {
    generationId: id,
    status,
    pagePath,
    person: person?.displayName ?? '',
    actorType: person?.kind,
    country: person?.country ?? undefined,
    createdAt: new Date(at).toISOString(),
    // Of what was asked for here, nobody has kept the end.
    runSec: startedAt === null || (isOver && endedAt === null) ? null : seconds((endedAt ?? now) - startedAt),
    vendor,
    callCount: calls.length,
    localCount: countOf('local'),
    claudeCount: countOf('anthropic'),
    fallbackCount: calls.filter(({ fellBack }) => fellBack).length,
    costUsd: calls.reduce((sum, { costUsd }) => sum + costUsd, 0),
    lastError,
    attempts,
    maxAttempts,
  };
}

/**
 * Takes out the person, the run and the trouble, so that they don't reach the console with the
 * rest.
 */
export function runCall({ person: _, generation: __, trouble: ___, at, ...call }: AiCall): GenRunCall {
  return { ...call, at: new Date(at).toISOString() };
}

/**
 * Whole seconds, rounded down: 1999 ms give 1. A negative span becomes 0. In the queue, a run
 * asked for at 0 s and begun at 30 s has, at 90 s, waited 30 and run 60.
 */
const seconds = (ms: number): number => Math.max(0, Math.floor(ms / 1000));
