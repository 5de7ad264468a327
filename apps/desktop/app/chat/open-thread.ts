// The thread that the chat opens with in each workspace, for as long as the tab lives.
import { readQuery } from '../core/address/address-bar.ts';
import type { LeftRecord } from '../core/phone/left-record.ts';

/** Whoever comes back later than this begins with a new thread. */
export const RESUME_WITHIN_MS = 30 * 60_000;
const KEY_PREFIX = 'lx_chat_thread:';

/** The thread that the person left the phone program in, when that was here and not long ago. */
export function threadOnRelaunch(left: LeftRecord | null, workspaceId: string, now: number): string | null {
  return left?.ws === workspaceId && now - left.at <= RESUME_WITHIN_MS ? left.thread : null;
}

/** Null opens a new one. */
export function rememberThread(workspaceId: string, threadId: string | null): void {
  try {
    if (threadId) sessionStorage.setItem(KEY_PREFIX + workspaceId, threadId);
    else sessionStorage.removeItem(KEY_PREFIX + workspaceId);
  } catch {
    // The chat begins with a new thread.
  }
}

export function rememberedThread(workspaceId: string): string | null {
  try {
    return sessionStorage.getItem(KEY_PREFIX + workspaceId);
  } catch {
    return null;
  }
}

/** The thread that an address of the chat names. */
export function threadFromSearch(search: string): string | null {
  const query = readQuery(search);
  return query.get('view') === 'chat' ? query.get('thread') : null;
}
