// Which thread opens first, and where an older link leads.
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

export interface Redirected {
  /** The thread's key. */
  t: string | null;
  sheet: 'share' | null;
}

/** Where the name of a tab leads that an older link or event says; null without one. */
export function redirectTab(
  tab: string | null | undefined,
  threads: readonly TeammateThread[],
): Redirected | null {
  if (!tab) return null;
  const to = (thread: TeammateThread | null | undefined): Redirected => ({
    t: thread?.key ?? null,
    sheet: null,
  });
  switch (tab) {
    case 'shared':
      return { t: null, sheet: 'share' };
    case 'clients':
      return to(threads.find(({ kind }) => kind === 'client'));
    case 'requests':
    case 'ask':
    case 'activity':
      return to(pickThread(threads));
    default:
      return to(null);
  }
}
