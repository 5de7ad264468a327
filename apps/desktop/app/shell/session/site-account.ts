// What the public pages do to the person's account. The app isn't running there: nothing can be saved first, and what no file
// holds lies in this device's drafts.
import { markRealAuth } from '../../core/account/prior-session.ts';
import { forgetAskOutboxesHere } from '../../core/asks/forget-outboxes.ts';
import { clearAuthToken, markLoggedOutInThisTab } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { draftsStored, listDrafts, loadDrafts, setDraftOwner } from '../../drive/files/drafts/page-draft.ts';
import type { SiteHost } from '../../marketing/frame/site-host.ts';
import { mayLeaveCopies } from '../../private-share/phone/forget-copies.ts';
import { noteMovedWork } from '../workspaces/former-addresses.ts';
import { forgetPerson } from './forget-person.ts';
import { placeNow, rememberRenames } from './guests/moved-places.ts';
import { passDrafts } from './guests/pass-drafts.ts';
import { passTicketDrafts } from './guests/pass-ticket-drafts.ts';
import { forgetLastSession, keepUser } from './last-session.ts';
import { mayLoseWork } from './lose-work-question.ts';
import { noteSignedIn } from './sign-in.ts';
import { endServiceSession } from './unfinished-sign-out.ts';
import { hasUnsentWords } from './unsent-words.ts';

export const signOutOfSite: SiteHost['signOut'] = async () => {
  if (await leaveAccount()) location.assign('/feed');
};

/** Signs out whom `session` names. False when they would rather stay. */
export async function leaveAccount(): Promise<boolean> {
  const { user } = session.get();
  // Their drafts go with them; those of others on this device don't.
  setDraftOwner(user?.id ?? null);
  await loadDrafts();
  const isUnsaved = listDrafts().length > 0;
  const isUnsent = await hasUnsentWords(user?.id ?? '');
  if (!(await mayLoseWork({ isUnsaved, isUnsent }))) return false;
  if (user && !(await mayLeaveCopies(user.id))) return false;
  await endServiceSession();
  clearAuthToken();
  await forgetAskOutboxesHere();
  forgetPerson();
  markLoggedOutInThisTab();
  await draftsStored();
  return true;
}

export const takeSiteAccount: SiteHost['takeAccount'] = async (guest, user, renames) => {
  noteSignedIn();
  markRealAuth(user.email);
  if (guest && guest !== user.id) {
    forgetLastSession();
    rememberRenames(renames);
    noteMovedWork({ guest, renames });
    await loadDrafts();
    passDrafts(guest, user.id, placeNow);
    await Promise.all([draftsStored(), passTicketDrafts(guest, user.id)]);
  }
  keepUser({ ...user, isGuest: false });
};
