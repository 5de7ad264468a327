// The last step of a sign-up asks for the new person's profile. It shows after the return from a provider's page, and
// again when a reload interrupted it.
import { useEffect, useRef } from 'react';
import { createLogger } from '../log/logger.ts';
import { type ChatCarryOn, takeHeldChatCarryOn } from './held-work.ts';
import { PROFILE_ON_RETURN, SAVED_ON_RETURN } from './oauth-landing.ts';

interface SignUpEndDeps {
  user: { id: string; isGuest?: boolean } | null;
  /** Shows the profile step, and calls `closed` once the person closes it. */
  show(closed: () => void): void;
  notifySaved(): void;
}

/** In the tab's session store: for whom the step is open. */
export const SIGN_UP_END = 'lx_sign_up_end';
/** The detail is a `ChatCarryOn`. */
export const CHAT_CARRY_ON_EVENT = 'lx:chat-carry-on';

const log = createLogger('signup-end');

export function useProfileOnReturn(deps: SignUpEndDeps): void {
  const latest = useRef(deps);
  latest.current = deps;
  const wasShown = useRef(false);
  const accountId = accountOf(deps);
  useEffect(() => {
    if (!accountId || wasShown.current || !isFlagged(PROFILE_ON_RETURN)) return;
    wasShown.current = true;
    latest.current.show(() => {
      takeFlag(PROFILE_ON_RETURN);
      const isSaved = takeFlag(SAVED_ON_RETURN);
      // Somebody who wanted to save something is asked where to.
      const carryOn = takeHeldChatCarryOn();
      if (carryOn) fireChatCarryOn(carryOn);
      else if (isSaved) latest.current.notifySaved();
    });
  }, [accountId]);
}

/** `open`: the step is on screen. */
export function useSignUpEndOnReload(deps: SignUpEndDeps & { open: boolean }): void {
  const latest = useRef(deps);
  latest.current = deps;
  const owedTo = useRef<string | null | undefined>(undefined);
  if (owedTo.current === undefined) owedTo.current = snapshotSignUpEnd();
  const accountId = accountOf(deps);
  useSignUpEndOwed(deps.open ? accountId : null);

  useEffect(() => {
    if (!accountId || !signUpEndOwed(owedTo.current ?? null, accountId)) return;
    owedTo.current = null;
    if (isFlagged(PROFILE_ON_RETURN)) return;
    log.debug('[signup-end] profile step shown again after a reload');
    latest.current.show(() => {
      const carryOn = takeHeldChatCarryOn();
      log.debug('[signup-end] profile step closed', carryOn?.then ?? null);
      if (carryOn) fireChatCarryOn(carryOn);
      else latest.current.notifySaved();
    });
  }, [accountId]);
}

/** As long as this new person has not come to the end of their sign-up, a reload leads to its last step. */
export function useSignUpEndOwed(accountId: string | null): void {
  useEffect(() => {
    if (!accountId) return;
    markSignUpEndOpen(accountId);
    return clearSignUpEnd;
  }, [accountId]);
}

/** For whoever leads to another page at the end: nothing is tidied up there. */
export function clearSignUpEnd(): void {
  takeFlag(SIGN_UP_END);
}

/** The chat takes the action up. */
export function fireChatCarryOn(carryOn: ChatCarryOn): void {
  window.dispatchEvent(new CustomEvent(CHAT_CARRY_ON_EVENT, { detail: carryOn }));
}

function accountOf({ user }: SignUpEndDeps): string | null {
  return user && !user.isGuest ? user.id : null;
}

function snapshotSignUpEnd(): string | null {
  try {
    return sessionStorage.getItem(SIGN_UP_END);
  } catch {
    return null;
  }
}

function signUpEndOwed(snapshot: string | null, userId: string): boolean {
  return snapshot === userId;
}

function markSignUpEndOpen(userId: string): void {
  try {
    sessionStorage.setItem(SIGN_UP_END, userId);
  } catch {
    // A reload ends the step.
  }
}

function isFlagged(key: string): boolean {
  try {
    return sessionStorage.getItem(key) === '1';
  } catch {
    return false;
  }
}

function takeFlag(key: string): boolean {
  const was = isFlagged(key);
  try {
    sessionStorage.removeItem(key);
  } catch {
    // Then there was none.
  }
  return was;
}
