// Work that takes much of the computer.
import { inTime } from './in-time.ts';

/**
 * So many pieces of it are done at once; the others wait, first come, first served. Given `mostMs`, a piece that takes longer fails,
 * and holds up nobody any more.
 */
export function turns(atOnce: number, mostMs?: number): <T>(work: () => Promise<T>) => Promise<T> {
  const working = new Set<Promise<unknown>>();
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const began = last.then(async () => {
      while (working.size >= atOnce) await Promise.race(working);
      const done = mostMs ? inTime(mostMs, work()) : work();
      const settled = done
        .then(
          () => {},
          () => {},
        )
        .finally(() => working.delete(settled));
      working.add(settled);
      return { done };
    });
    last = began.catch(() => {});
    return began.then(({ done }) => done);
  };
}
