// Long work that never holds up a frame. It is written as a generator that yields wherever it may pause. Little work is
// done at once; the rest goes on between frames.
import { startTransition, useEffect, useMemo, useState } from 'react';

export type Work<T> = Generator<void, T, void>;

/** How long work may go on without a pause. */
const SLICE_MS = 5;
/** The same where it begins: there, a screen is about to be drawn, too. */
const FIRST_SLICE_MS = 2;
/** So many items are dealt with between two looks at the clock. */
export const STEP = 256;

/**
 * The result of the work that `begin` gives; another function is other work. Until that has ended, `isStale` is true and
 * the value is the last result, or undefined.
 */
export function useSliced<T>(begin: () => Work<T>): { value: T | undefined; isStale: boolean } {
  const run = useMemo(() => {
    const work = begin();
    return { work, step: slice(work, FIRST_SLICE_MS) };
  }, [begin]);
  const [last] = useState<{ value?: T }>({});
  const [, setEnded] = useState(0);
  useEffect(() => {
    if (run.step.done) {
      last.value = run.step.value;
      return;
    }
    // Timers that follow each other are held back; messages are not.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      run.step = slice(run.work);
      if (!run.step.done) return port2.postMessage(null);
      last.value = run.step.value;
      // Drawing the result may pause for a frame, too.
      startTransition(() => setEnded((count) => count + 1));
    };
    port2.postMessage(null);
    return () => port1.close();
  }, [run, last]);
  return run.step.done ? { value: run.step.value, isStale: false } : { value: last.value, isStale: true };
}

/** All of it, without a pause. */
export function atOnce<T>(work: Work<T>): T {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}

/** Hands the items to `change` a few at a time, and joins what it answers. */
export function* inParts<T, U>(items: readonly T[], change: (part: T[]) => readonly U[]): Work<U[]> {
  const changed: U[] = [];
  for (let from = 0; from < items.length; from += STEP) {
    if (from > 0) yield;
    changed.push(...change(items.slice(from, from + STEP)));
  }
  return changed;
}

/** A sorted copy. Items that compare equal keep their order. */
export function* sorted<T>(items: readonly T[], compare: (a: T, b: T) => number): Work<T[]> {
  let runs = yield* inParts(items, (part) => part.sort(compare));
  for (let width = STEP; width < runs.length; width *= 2) {
    const merged: T[] = [];
    for (let from = 0; from < runs.length; from += 2 * width) {
      const middle = Math.min(from + width, runs.length);
      const end = Math.min(middle + width, runs.length);
      for (let left = from, right = middle; left < middle || right < end; ) {
        const takesLeft = right === end || (left < middle && compare(runs[left]!, runs[right]!) <= 0);
        if (merged.push(runs[takesLeft ? left++ : right++]!) % STEP === 0) yield;
      }
    }
    runs = merged;
  }
  return runs;
}

function slice<T>(work: Work<T>, ms = SLICE_MS): IteratorResult<void, T> {
  const until = performance.now() + ms;
  for (;;) {
    const step = work.next();
    if (step.done || performance.now() >= until) return step;
  }
}
