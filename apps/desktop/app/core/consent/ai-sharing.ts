// Whether the person lets the app hand their words to an AI provider. The service keeps the answer; this page reads it
// once, and forgets it when another person signs in.
import { useSyncExternalStore } from 'react';
import { createLogger } from '../log/logger.ts';
import { ApiError } from '../service/api-client.ts';
import { ask } from '../service/ask.ts';
import { onAuthChange } from '../session/auth-token.ts';
import { session } from '../session/session.ts';

export interface AiConsentView {
  /** Null until known. */
  allowed: boolean | null;
  /** When it was allowed, as an ISO text. */
  at: string | null;
}

export const AI_SHARING_SURFACE = 'app';
export const AI_SHARING_VERSION = 1;

/** A failure counts as no, and is asked again the next time. */
export function aiSharingAllowed(): Promise<boolean | 'signed-out'> {
  followSignIn();
  if (view.allowed !== null) return Promise.resolve(view.allowed);
  reading ??= read().finally(() => {
    reading = undefined;
  });
  return reading;
}

/** Holds in this page at once, whatever becomes of the request. */
export async function setAiSharing(isAllowed: boolean): Promise<void> {
  followSignIn();
  show({ allowed: isAllowed, at: isAllowed ? new Date().toISOString() : null });
  const person = personNow();
  keepWithdrawal(person, !isAllowed);
  try {
    if (isAllowed) {
      const body = { surface: AI_SHARING_SURFACE, version: AI_SHARING_VERSION };
      await ask('POST /ai/acknowledgments', {}, { body });
    } else {
      await withdraw(person);
    }
  } catch (error) {
    log.warn('[ai-consent] could not save the answer', { allow: isAllowed, err: String(error).slice(0, 80) });
  }
}

export function useAiConsent(): AiConsentView {
  return useSyncExternalStore(subscribe, current, current);
}

const OF_SURFACE = { query: { surface: AI_SHARING_SURFACE } };
/** With the person's id; stands while their withdrawal has not reached the service. Neither a reload nor signing out allows it again. */
const WITHDRAWAL_KEY = 'lx_ai_sharing_withdrawn';
const UNKNOWN: AiConsentView = { allowed: null, at: null };

const log = createLogger('consent');

let view = UNKNOWN;
let reading: Promise<boolean | 'signed-out'> | undefined;
let isFollowing = false;
const hearers = new Set<() => void>();

async function read(): Promise<boolean | 'signed-out'> {
  const asked = view;
  const person = personNow();
  try {
    if (isWithdrawalKept(person)) await withdraw(person);
    const given = { ...OF_SURFACE, silent: true };
    const { acknowledged, acceptedAt } = await ask('GET /ai/acknowledgments', {}, given);
    // The person may have answered, or signed out, meanwhile.
    if (view === asked) show({ allowed: acknowledged === true, at: acceptedAt ?? null });
    return view.allowed ?? false;
  } catch (error) {
    const status = error instanceof ApiError ? error.status : null;
    if (status === 401) return 'signed-out';
    log.warn('[ai-consent] could not read consent', { status });
    return view.allowed ?? false;
  }
}

async function withdraw(person: string): Promise<void> {
  await ask('DELETE /ai/acknowledgments', {}, OF_SURFACE);
  keepWithdrawal(person, false);
}

function personNow(): string {
  return session.get().user?.id ?? '';
}

/** The next person has not agreed to anything yet. */
function followSignIn(): void {
  if (isFollowing) return;
  isFollowing = true;
  const forget = (): void => {
    show({ ...UNKNOWN });
    reading = undefined;
  };
  onAuthChange(forget);
  let person = personNow();
  session.subscribe(() => {
    if (personNow() === person) return;
    person = personNow();
    forget();
  });
}

function keepWithdrawal(person: string, isKept: boolean): void {
  try {
    if (isKept) localStorage.setItem(`${WITHDRAWAL_KEY}:${person}`, '1');
    else localStorage.removeItem(`${WITHDRAWAL_KEY}:${person}`);
  } catch {
    // It holds for this page.
  }
}

function isWithdrawalKept(person: string): boolean {
  try {
    return localStorage.getItem(`${WITHDRAWAL_KEY}:${person}`) !== null;
  } catch {
    return false;
  }
}

function show(next: AiConsentView): void {
  view = next;
  for (const hear of hearers) hear();
}

function subscribe(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

function current(): AiConsentView {
  return view;
}
