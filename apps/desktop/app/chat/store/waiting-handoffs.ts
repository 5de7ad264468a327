// What was asked for in a conversation while something else was being made. Vyr has said that it is being made: until it is begun, the
// conversation offers to make it, also after a reload.
import { createStore } from '../../core/store.ts';
import type { ChatHandoff } from './turn.ts';

export interface WaitingHandoff extends Pick<ChatHandoff, 'request' | 'title'> {
  threadId: string;
}

const KEY = 'lx_chat_waiting';

/** In the order in which it was asked for. */
export const waitingHandoffs = createStore<readonly WaitingHandoff[]>(read());

export function letWait({ threadId, request, title }: WaitingHandoff): void {
  const mine = { threadId, request, title };
  if (!waitingHandoffs.get().some((one) => isSame(one, mine))) put([...waitingHandoffs.get(), mine]);
}

export function noteBegun(begun: WaitingHandoff): void {
  const left = waitingHandoffs.get().filter((one) => !isSame(one, begun));
  if (left.length < waitingHandoffs.get().length) put(left);
}

export function forgetWaiting(): void {
  put([]);
}

export function isSame(one: WaitingHandoff, other: WaitingHandoff): boolean {
  return one.threadId === other.threadId && one.request === other.request && one.title === other.title;
}

function put(waiting: readonly WaitingHandoff[]): void {
  waitingHandoffs.set(waiting);
  try {
    if (waiting.length > 0) sessionStorage.setItem(KEY, JSON.stringify(waiting));
    else sessionStorage.removeItem(KEY);
  } catch {
    // It lasts as long as the window.
  }
}

function read(): readonly WaitingHandoff[] {
  try {
    const kept = JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
    return Array.isArray(kept) ? kept : [];
  } catch {
    return [];
  }
}
