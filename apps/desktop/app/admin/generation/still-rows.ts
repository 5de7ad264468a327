// The queue moves on all the time, but not under the pointer or the keyboard: the next press would hit another job.
import { useEffect, useRef } from 'react';
import type { QueueJob } from '#shared/service/admin/generation.ts';
import { useWithin } from '../../core/staff/within.ts';

/** While somebody is within, what is over keeps its place, and what is new comes at the end. */
export function useStillRows(jobs: readonly QueueJob[]) {
  const { isWithin, whileWithin } = useWithin();
  const shown = useRef<readonly QueueJob[]>([]);
  const rows = isWithin ? keptInPlace(shown.current, jobs) : jobs;
  useEffect(() => {
    shown.current = rows;
  });
  return { rows, whileWithin };
}

export function keptInPlace(shown: readonly QueueJob[], jobs: readonly QueueJob[]): QueueJob[] {
  const now = new Map(jobs.map((job) => [job.id, job]));
  const kept = shown.map((job) => now.get(job.id) ?? { ...job, status: 'OVER', leaseExpired: false });
  for (const { id } of shown) now.delete(id);
  return [...kept, ...now.values()];
}
