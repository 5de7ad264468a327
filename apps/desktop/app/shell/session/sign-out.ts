// Signs the person out. What they have typed gets a last chance; then this device forgets all that it knows of them, so
// that the next person finds nothing of theirs.

import { replaceAddress } from '../../core/address/address-bar.ts';
import { forgetAskOutboxesHere } from '../../core/asks/forget-outboxes.ts';
import { mayLeave } from '../../core/overlays/leave-question.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { clearAuthToken, markLoggedOutInThisTab } from '../../core/session/auth-token.ts';
import { session, signOutBeganAt } from '../../core/session/session.ts';
import { addressAfterLogout } from '../../core/sign-in/address-after-logout.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { mayLeaveCopies } from '../../private-share/phone/forget-copies.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { giveUpPages } from '../open-page/live-page.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { forgetRetry, kickRetryQueue } from '../open-page/saving/retry-save.ts';
import { NOWHERE, place } from '../place/place.ts';
import { forgetPerson } from './forget-person.ts';
import { guestSave } from './guests/guest-save.ts';
import { attemptFinalSaveBeforeLogout } from './last-save.ts';
import { mayLoseWork } from './lose-work-question.ts';
import { endServiceSession } from './unfinished-sign-out.ts';
import { hasUnsentWords } from './unsent-words.ts';

/**
 * Settles when the person is signed out, or has chosen to stay. With `elsewhere` they have signed out in another window,
 * and the service knows.
 */
export async function handleLogout({ elsewhere = false } = {}): Promise<void> {
  if (signOutBeganAt.get() || !(await mayLeaveAsGuest()) || (!elsewhere && !(await mayLeave()))) return;
  const { user } = session.get();
  if (!elsewhere && user && !(await mayLeaveCopies(user.id))) return;
  signOutBeganAt.set(Date.now());
  const lastSave = await attemptFinalSaveBeforeLogout();
  const isUnsent = !elsewhere && user !== null && (await hasUnsentWords(user.id));
  const isUnsaved = lastSave === 'unsaved';
  if (!(await mayLoseWork({ isUnsaved, isUnsent }))) {
    signOutBeganAt.set(0);
    kickRetryQueue();
    return;
  }
  if (lastSave === 'flush-failed-nonblocking') kickRetryQueue();
  if (!elsewhere) await endServiceSession();
  await leaveApp();
  clearAuthToken();
  await forgetAskOutboxesHere();
  forgetPerson();
  session.set({ user: null, authChecked: true });
  markLoggedOutInThisTab();
}

/** Nobody can sign in as a guest again: what they made would be out of reach for good. */
async function mayLeaveAsGuest(): Promise<boolean> {
  if (!session.get().user?.isGuest) return true;
  const { askLeavingGuest } = await import('../../accounts/guests/guest-leave-ask.tsx');
  const answer = await askLeavingGuest({ body: t('logout.guestBody'), leaveLabel: t('logout.guestConfirm') });
  if (answer === 'keep') guestSave.save('sign-out');
  return answer === 'leave';
}

/** Nothing that still runs for the open page may store or send it from now on. */
async function leaveApp(): Promise<void> {
  forgetRetry();
  giveUpPages();
  // Whoever had no access asks for the same page as somebody else; nobody else is led to this person's pages.
  const keepsAddress = openProblem.get()?.kind === 'noaccess';
  const address = keepsAddress ? addressAfterLogout(location) : '/app';
  await closeOpenFile({ discard: true }).catch(() => {});
  openOverlays.set(new Map());
  place.set(NOWHERE);
  allWorkspaces.set([]);
  activeWorkspace.set(null);
  if (address) replaceAddress(address, {});
}
