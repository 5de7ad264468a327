// Keeps a guest's work while the guest becomes an account: from the first press on "save" until the e-mail address is
// confirmed. The service may give the workspaces other addresses on the way; paths that were noted before still lead to
// their pages.

import { createLogger } from '../../../core/log/logger.ts';
import { session, updateUser } from '../../../core/session/session.ts';
import type { AuthAttempt } from '../../../core/sign-in/auth-attempt.ts';
import { takeHeldChatCarryOn } from '../../../core/sign-in/held-work.ts';
import { createStore } from '../../../core/store.ts';
import { refreshWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { flushPendingSave } from '../../open-page/saving/flush-save.ts';
import { placeNow, rememberRenames } from './moved-places.ts';
import { askToSignUp } from './sign-up-ask.ts';

/** "continue": a code is on its way to the guest's e-mail address; "saved": the work is theirs for good. */
export type GuestSaveStage = 'start' | 'continue' | 'saved';

export const guestSaveStage = createStore<GuestSaveStage>('start');

/** What stands between a new account and a confirmed one: the code that was sent to its address. */
export interface PendingCode {
  /** Names the confirmation to the service. */
  verifyToken: string;
  email: string;
  /** The sign-in attempt that led here. */
  flowAttempt?: AuthAttempt;
}

export interface CodeStep extends PendingCode {
  /** The person is asked for their name afterwards. */
  leadsToProfile: boolean;
  onVerified(): void;
  /** The person closed it; the account stays unconfirmed. */
  onLater(): void;
}

/** The step on screen, if any. */
export const verifyCodeOverlay = createStore<CodeStep | null>(null);

/** The profile step that follows a first sign-in, while it is on screen. */
export const convertBioOverlay = createStore<{ onDone(): void } | null>(null);

const log = createLogger('guest');

export const guestSave = {
  /** For somebody who is no guest there is nothing to do. */
  save(reason: string): void {
    if (!session.get().user?.isGuest) return;
    void flushPendingSave().catch((error) => log.warn('[guest-save] flush failed', error));
    askToSignUp(reason);
  },

  repoint: placeNow,
  rememberRenames,

  markVerified(): void {
    updateUser((user) => ({ ...user, emailVerified: true }));
  },

  markSaved(): void {
    guestSaveStage.set('saved');
  },
};

export interface OpenCodeOptions {
  /** Ask nothing about the person afterwards. */
  skipProfile?: boolean;
  onLater?(): void;
}

/** Shows the profile step, and goes on once the person is done with it. */
export function showProfileStep(closed: () => void): void {
  convertBioOverlay.set({
    onDone() {
      convertBioOverlay.set(null);
      closed();
    },
  });
}

/** Asks for the code that was sent. `onSaved` runs once the address is confirmed and the person is known by name. */
export function openCode(
  pending: PendingCode,
  onSaved: () => void,
  { skipProfile = false, onLater }: OpenCodeOptions = {},
): void {
  // The code step ends in `onSaved`: nothing else waits for it.
  takeHeldChatCarryOn();
  guestSaveStage.set('continue');
  const close = () => verifyCodeOverlay.set(null);
  verifyCodeOverlay.set({
    ...pending,
    leadsToProfile: !skipProfile,
    onVerified() {
      close();
      guestSave.markVerified();
      refreshWorkspaces();
      if (skipProfile) onSaved();
      else showProfileStep(onSaved);
    },
    onLater() {
      close();
      onLater?.();
    },
  });
}
