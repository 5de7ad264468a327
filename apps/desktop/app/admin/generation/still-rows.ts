// The queue moves on all the time, but not under the pointer or the keyboard: the next press would hit another job.
import { type FocusEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import type { QueueJob } from '#shared/service/admin/generation.ts';

/** While somebody is within, what is over keeps its place, and what is new comes at the end. */
export function useStillRows(jobs: readonly QueueJob[]) {
  const [isPointed, setPointed] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const shown = useRef<readonly QueueJob[]>([]);
  const rows = isPointed || isFocused ? keptInPlace(shown.current, jobs) : jobs;
  useEffect(() => {
    shown.current = rows;
  });
  const whileWithin = {
    // A finger leaves nothing behind that would ever go away.
    onPointerEnter: ({ pointerType }: PointerEvent) => setPointed(pointerType === 'mouse'),
    onPointerLeave: () => setPointed(false),
    onFocus: () => setFocused(true),
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => setFocused(currentTarget.contains(relatedTarget)),
  };
  return { rows, whileWithin };
}

export function keptInPlace(shown: readonly QueueJob[], jobs: readonly QueueJob[]): QueueJob[] {
  const now = new Map(jobs.map((job) => [job.id, job]));
  const kept = shown.map((job) => now.get(job.id) ?? { ...job, status: 'OVER', leaseExpired: false });
  for (const { id } of shown) now.delete(id);
  return [...kept, ...now.values()];
}
