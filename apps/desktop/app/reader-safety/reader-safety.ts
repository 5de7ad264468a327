// What keeps a reader safe among pages that other people published: whom the reader has blocked, and whether the reader
// is an adult, so that mature pages may be shown.
import { useSyncExternalStore } from 'react';
import { createLogger } from '../core/log/logger.ts';
import { ask } from '../core/service/ask.ts';

export interface SafetyState {
  signedIn: boolean;
  selfId: string | null;
  /** User ids. */
  blocked: ReadonlySet<string>;
  matureConfirmed: boolean;
}

/** Holds "1" once somebody at this device has confirmed to be an adult. It stays when they sign out. */
export const LOCAL_ADULT_KEY = 'lx_adult';

const log = createLogger('safety');
const hearers = new Set<() => void>();
let state: SafetyState = { signedIn: false, selfId: null, blocked: new Set(), matureConfirmed: false };
let loads = 0;

export function safetyState(): SafetyState {
  return state;
}

export function subscribeSafety(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

export function useSafety(): SafetyState {
  return useSyncExternalStore(subscribeSafety, safetyState);
}

/** For every change of who is signed in. Only the latest call counts. */
export async function loadSafety(signedIn: boolean, selfId: string | null = null): Promise<void> {
  const load = ++loads;
  if (!signedIn) {
    merge({ signedIn, selfId: null, blocked: new Set(), matureConfirmed: readLocalAdult() });
    return;
  }
  try {
    const answer = await ask('GET /safety/me', {});
    if (load !== loads) return;
    const isAdultHere = readLocalAdult();
    if (isAdultHere && !answer?.matureConfirmed) confirmOnAccount().catch(() => {});
    merge({
      signedIn,
      selfId,
      blocked: new Set(answer?.blockedUserIds),
      matureConfirmed: answer?.matureConfirmed === true || isAdultHere,
    });
  } catch {
    if (load !== loads) return;
    log.warn('[safety] could not load blocks');
    // What is known of one person says nothing about another.
    const isSamePerson = state.signedIn && state.selfId === selfId;
    merge({
      signedIn,
      selfId,
      ...(isSamePerson ? {} : { blocked: new Set<string>(), matureConfirmed: readLocalAdult() }),
    });
  }
}

/** Holds on this device at once, and on the account as soon as the service can be reached. */
export async function confirmAdult(): Promise<void> {
  try {
    localStorage.setItem(LOCAL_ADULT_KEY, '1');
  } catch {
    // Then it holds until the window closes.
  }
  merge({ matureConfirmed: true });
  if (!state.signedIn) return;
  try {
    await confirmOnAccount();
  } catch {
    log.warn('[safety] age-confirm did not save');
  }
}

/** Rejects when the service refuses or can't be reached; then nobody is blocked. */
export async function blockUser(userId: string): Promise<void> {
  const reader = state.selfId;
  await ask('POST /safety/block', {}, { body: { userId } });
  if (state.selfId === reader) merge({ blocked: new Set([...state.blocked, userId]) });
}

function confirmOnAccount(): Promise<unknown> {
  return ask('POST /safety/age-confirm', {});
}

function readLocalAdult(): boolean {
  try {
    return localStorage.getItem(LOCAL_ADULT_KEY) === '1';
  } catch {
    return false;
  }
}

function merge(part: Partial<SafetyState>): void {
  state = { ...state, ...part };
  for (const hear of [...hearers]) hear();
}
