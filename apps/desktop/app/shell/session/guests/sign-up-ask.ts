// Guests are asked to make an account before they do more than try. The action that they wanted is held meanwhile, and
// runs once the dialog has made them an account; it never runs after they closed it.

import { session } from '../../../core/session/session.ts';
import { takeHeldChatCarryOn } from '../../../core/sign-in/held-work.ts';
import { createStore } from '../../../core/store.ts';
import { CHAT_CONTINUE_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { putOffPendingPrompt } from '../../creating/flow/pending-prompt.ts';
import { placeNow } from './moved-places.ts';

export interface SignUpAsk {
  /** Why they are asked, such as "publish"; also a reason that this file doesn't know is one. */
  reason: string;
  mode: 'signup' | 'login';
  /** There is no way on without an account. */
  mandatory: boolean;
  /** For somebody who logs in to an account that they have: makes ready what they wanted, and answers the address where they go on. */
  goOnAt?(): string;
}

/** Null while the dialog is closed. */
export const signUpAsk = createStore<SignUpAsk | null>(null);

/** What somebody wanted who is asked for an account first. It gets the way from the paths of before to those of now. */
export type HeldAction = (placeNow: (path: string) => string) => void;

let heldAction: HeldAction | null = null;

/**
 * True when it took the action over, because the person is a guest; false when the caller runs it itself:
 * `if (!requireRealAccount('publish', publish)) publish()`.
 */
export function requireRealAccount(reason: string, action: HeldAction, goOnAt?: () => string): boolean {
  if (!session.get().user?.isGuest) return false;
  askToSignUp(reason, { action, goOnAt });
  return true;
}

/** Runs the action now, or for a guest once they have an account. */
export function withRealAccount(reason: string, action: HeldAction): void {
  if (!requireRealAccount(reason, action)) action(placeNow);
}

/** A guest has chatted as much as guests may. */
export function onNeedAccount(): void {
  requireRealAccount('chat-limit', () => sendWindowEvent(CHAT_CONTINUE_EVENT));
}

export function askToSignUp(
  reason: string,
  {
    action,
    mandatory = false,
    goOnAt,
  }: { action?: HeldAction; mandatory?: boolean; goOnAt?: SignUpAsk['goOnAt'] } = {},
): void {
  heldAction = action ?? null;
  signUpAsk.set({ reason, mode: 'signup', mandatory, goOnAt });
}

/** The person closed the dialog. A request that led to it is put off, so that it doesn't ask them again. */
export function closeSignUpAsk(): void {
  if (signUpAsk.get()?.reason === 'create') putOffPendingPrompt();
  dropSignUpAsk();
}

/** The dialog closes, and what the person wanted is dropped. */
export function dropSignUpAsk(): void {
  takeHeldAction();
  takeHeldChatCarryOn();
}

/** The dialog has made the guest an account: it closes, and whoever takes the action runs it in time. */
export function takeHeldAction(): () => void {
  const action = heldAction;
  heldAction = null;
  signUpAsk.set(null);
  return () => action?.(placeNow);
}

/** The moments that the dialog has words for. */
const MOMENTS: Record<string, string> = {
  share: 'share',
  publish: 'publish',
  invite: 'invite',
  'team-invite': 'join',
  chat: 'chat',
  'chat-limit': 'chat-more',
  comment: 'comment',
  'smart-blocks': 'smart-blocks',
  video: 'video',
  download: 'download',
  export: 'download',
  insert: 'insert',
  regenerate: 'regenerate',
  edit: 'edit',
  open: 'open',
  'gen-limit': 'keep-going',
  create: 'keep-going',
};

export function signupMoment(reason: string): string {
  return Object.hasOwn(MOMENTS, reason) ? MOMENTS[reason]! : 'save';
}
