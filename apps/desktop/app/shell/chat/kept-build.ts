// The build that a conversation waits for. The tab remembers it, so that a reload loses nothing of it.
import type { ChatCreateRequest } from '../../chat/create-request.ts';

const KEY = 'lx_chat_build';

/** Null once it has ended. */
export function keepBuild(request: ChatCreateRequest | null): void {
  try {
    if (request) sessionStorage.setItem(KEY, JSON.stringify(request));
    else sessionStorage.removeItem(KEY);
  } catch {
    // After a reload it can be asked for again.
  }
}

export function keptBuild(): ChatCreateRequest | null {
  try {
    const kept = JSON.parse(sessionStorage.getItem(KEY) ?? 'null');
    return typeof kept?.threadId === 'string' ? kept : null;
  } catch {
    return null;
  }
}
