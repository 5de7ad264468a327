// A guest has become an account: in the sign-up dialog, or somewhere else.
import { announceSlugRenames, type SlugRename } from '../../../core/account/announcements.ts';
import { markRealAuth } from '../../../core/account/prior-session.ts';
import { type CurrentUser, session, updateUser } from '../../../core/session/session.ts';
import { refreshWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { keepUser } from '../last-session.ts';
import { noteSignedIn } from '../sign-in.ts';
import { guestSave, openCode, type PendingCode, showProfileStep, verifyCodeOverlay } from './guest-save.ts';
import { dropSignUpAsk, takeHeldAction } from './sign-up-ask.ts';

/** In local storage: how many generations a guest has seen finish. */
export const GUEST_GEN_SEEN_KEY = 'lx_guest_generations';

/** It happened elsewhere: what the guest was asked for here is settled, and what they wanted to do is not done. */
export function onRegistered(user: Partial<CurrentUser>, renames: readonly SlugRename[] = []): void {
  takeAccount(user, renames);
  dropSignUpAsk();
  verifyCodeOverlay.set(null);
  guestSave.markSaved();
}

/** The sign-up dialog did it. What the guest wanted goes on once their address is settled and they have a name. */
export function onConverted(
  user: CurrentUser,
  pending: PendingCode | null,
  renames: readonly SlugRename[] = [],
): void {
  takeAccount(user, renames);
  const goOn = takeHeldAction();
  const finish = () => {
    guestSave.markSaved();
    goOn();
  };
  if (pending) openCode(pending, finish, { onLater: goOn });
  else showProfileStep(finish);
}

function takeAccount(user: Partial<CurrentUser>, renames: readonly SlugRename[]): void {
  noteSignedIn();
  try {
    localStorage.removeItem(GUEST_GEN_SEEN_KEY);
  } catch {
    // It counts for guests only.
  }
  updateUser((guest) => ({ ...guest, ...user, isGuest: false }));
  const { user: account } = session.get();
  markRealAuth(account?.email);
  if (account) keepUser(account);
  guestSave.rememberRenames(renames);
  announceSlugRenames(renames);
  if (renames.length === 0) refreshWorkspaces();
}
