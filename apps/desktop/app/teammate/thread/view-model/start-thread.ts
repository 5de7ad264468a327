// Which thread opens first.
import type { TeammateThread } from './thread.ts';

/** The newest of those that wait on the person; else one that invited them, what was last, or the first. */
export function pickThread(threads: readonly TeammateThread[]): TeammateThread | null {
  const newest = (some: readonly TeammateThread[]): TeammateThread | undefined =>
    some.reduce<TeammateThread | undefined>(
      (best, one) => (best && best.lastAt >= one.lastAt ? best : one),
      undefined,
    );
  return (
    newest(threads.filter(({ open }) => open > 0)) ??
    threads.find(({ pinned }) => pinned) ??
    newest(threads.filter(({ lastAt }) => lastAt > 0)) ??
    threads[0] ??
    null
  );
}
