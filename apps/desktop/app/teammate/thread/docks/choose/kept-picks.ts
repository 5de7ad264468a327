// What somebody has picked for an ask is still picked when they come back from another thread, or after a reload: a file that
// they left out doesn't go after all. The tab's storage is emptied when they sign out.
import type { Picks } from './picks.ts';

export interface KeptPicks {
  picks: Picks;
  isMulti: boolean;
}

const KEY = 'lx.tm.picks';
/** Nobody has more asks open that they have begun to answer. */
const MOST = 30;

export function keepPicks(targetId: string, kept: KeptPicks): void {
  const others = all().filter(([id]) => id !== targetId);
  try {
    sessionStorage.setItem(KEY, JSON.stringify([...others, [targetId, kept]].slice(-MOST)));
  } catch {
    // They last as long as the dock.
  }
}

export function keptPicks(targetId: string): KeptPicks | null {
  return all().find(([id]) => id === targetId)?.[1] ?? null;
}

function all(): [string, KeptPicks][] {
  try {
    return JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
  } catch {
    return [];
  }
}
