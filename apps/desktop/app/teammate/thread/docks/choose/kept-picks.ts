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
  write([...allBut(targetId), [targetId, kept]]);
}

/** It was answered. If the files can't go after all, the person looks anew. */
export function forgetPicks(targetId: string): void {
  write(allBut(targetId));
}

function write(picks: readonly [string, KeptPicks][]): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify(picks.slice(-MOST)));
  } catch {
    // They last as long as the dock.
  }
}

export function keptPicks(targetId: string): KeptPicks | null {
  return all().find(([id]) => id === targetId)?.[1] ?? null;
}

const allBut = (targetId: string) => all().filter(([id]) => id !== targetId);

function all(): [string, KeptPicks][] {
  try {
    return JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
  } catch {
    return [];
  }
}
