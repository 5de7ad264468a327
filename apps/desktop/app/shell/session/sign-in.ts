// What happens when a sign-in screen has a token and a person: they are kept, and the app goes on with them.
import { markRealAuth } from '../../core/account/prior-session.ts';
import { carryAddDevice } from '../../core/asks/add-device-stash.ts';
import { carryConnectLink } from '../../core/asks/connect-link.ts';
import { carryInvite } from '../../core/asks/invite-stash.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken, LOGOUT_MARKER, setAuthToken } from '../../core/session/auth-token.ts';
import { type CurrentUser, session, signInAgain, signOutBeganAt } from '../../core/session/session.ts';
import { isSupportedLocale } from '../../core/words/locales.ts';
import { storeLocale } from '../../core/words/translate.ts';
import { refreshWorkspaces } from '../../core/workspace/active-workspace.ts';
import { isAnotherPerson, keepUser } from './last-session.ts';
import { forgetSignOutDue } from './unfinished-sign-out.ts';

export interface StayInApp {
  /** Makes the account's language the app's. */
  applyUserLocale(locale: string | null | undefined): void;
}

const log = createLogger('session');

/** Goes on in this window when `stay` is given, and answers true then; otherwise `next` is loaded in its place. */
export function onAuth(token: string, user: CurrentUser, stay?: StayInApp, next = '/app'): boolean {
  setAuthToken(token);
  noteSignedIn();
  markRealAuth(user.email);
  if (!stay) {
    keepLanguageOf(user);
    location.replace(next);
    return false;
  }
  if (signOutBeganAt.get() || isAnotherPerson(user.id)) {
    stay.applyUserLocale(user.locale);
    void startAfresh(user);
    return false;
  }
  takeUser(user);
  void askAboutMe(token).then((fresh) => {
    if (getAuthToken() !== token) return;
    if (fresh) takeUser(fresh);
    stay.applyUserLocale((fresh ?? user).locale);
  });
  refreshWorkspaces();
  return true;
}

/** The page that loads next starts in the account's language. A guest's account has none that they chose. */
export function keepLanguageOf({ isGuest, locale }: CurrentUser): void {
  if (!isGuest && isSupportedLocale(locale)) storeLocale(locale);
}

/** Somebody else was here last: neither this device nor this window's memory may show anything of theirs. */
export async function startAfresh(user: CurrentUser): Promise<void> {
  const [{ forgetPerson }, { forgetAskOutboxesHere }, { carryRequest }, { carryWords }] = await Promise.all([
    import('./forget-person.ts'),
    import('../../core/asks/forget-outboxes.ts'),
    import('../../create/composer/request-recall.ts'),
    import('../../feed/start/kept-words.ts'),
  ]);
  await forgetAskOutboxesHere();
  // The invitation may be what brought the new person.
  const putBack = [carryRequest(), carryWords(), carryConnectLink(), carryInvite(), carryAddDevice()];
  forgetPerson({ keepDrafts: true });
  for (const put of putBack) put();
  markRealAuth(user.email);
  keepUser(user);
  location.reload();
}

/** This tab no longer counts as signed out. */
export function noteSignedIn(): void {
  forgetSignOutDue();
  try {
    sessionStorage.removeItem(LOGOUT_MARKER);
  } catch {
    // Without storage there is no such mark.
  }
}

/** Who the token belongs to; null without an answer. */
export async function askAboutMe(token: string): Promise<CurrentUser | null> {
  try {
    const response = await fetch(`${apiBase()}/auth/me`, { headers: { Authorization: `Bearer ${token}` } });
    if (!response.ok) throw new Error(`status ${response.status}`);
    const user = (await response.json()) as CurrentUser | null;
    return user?.id ? user : null;
  } catch (error) {
    log.warn('[auth-boot] post-login /auth/me sync failed', error);
    return null;
  }
}

function takeUser(user: CurrentUser): void {
  keepUser(user);
  signInAgain.set(false);
  session.set({ user, authChecked: true });
}
