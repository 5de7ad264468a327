// What goes on around the signed-in person as long as the window is open.
import { saveBeforeHandoff } from '../../core/account/before-handoff.ts';
import { resumeTextSize } from '../../core/account/text-size.ts';
import { publishViewerFace } from '../../core/account/viewer-face.ts';
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';
import { setRegisteredTest } from '../../core/analytics/registered.ts';
import { isLocalContext, shellShown } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { LAST_PERSON_KEY } from '../../core/session/last-person.ts';
import { session } from '../../core/session/session.ts';
import { GUEST_LIMIT_EVENT } from '../../core/window-events.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { setDraftOwner } from '../../drive/files/drafts/page-draft.ts';
import { installAddressedSettings } from '../workspaces/addressed-settings.ts';
import { installLocalWorkspace } from '../workspaces/local-workspace.ts';
import { switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { installWorkspaceList } from '../workspaces/workspace-list.ts';
import { installAccountSettings } from './addressed-settings.ts';
import { followSafety } from './follow-safety.ts';
import { takePagesMoved } from './guests/pages-moved.ts';
import { askToSignUp } from './guests/sign-up-ask.ts';
import { installInvitationGate } from './invitation-gate.ts';
import { keptUser, lastPersonId, USER_CACHE_KEY } from './last-session.ts';
import { installSignInAgain } from './sign-in-again.ts';
import { catchUpWithMainWindow } from './start-session.ts';

/** Works until the function that it answers is called. */
export function installPeople(): () => void {
  // One signal takes all window listeners away at the end; what the other installers answer is
  // collected in `ends`.
  const stop = new AbortController();
  const on = (name: string, hear: (event: never) => void) =>
    window.addEventListener(name, hear as EventListener, { signal: stop.signal });

  resumeTextSize();
  saveBeforeHandoff(async () => (await import('../open-page/saving/flush-save.ts')).flushPendingSave());
  // Reads the session at each call, so a guest who becomes an account counts as registered without
  // a new test being set.
  setRegisteredTest(() => {
    const { user } = session.get();
    return user !== null && !user.isGuest;
  });
  // No action is handed over, so nothing is held to run after the sign-up.
  on(GUEST_LIMIT_EVENT, () => askToSignUp('gen-limit', { mandatory: true }));
  on('storage', followOtherWindows);
  const ends = [
    installInvitationGate(),
    installSignInAgain(),
    installWorkspaceList(),
    installAddressedSettings(),
    installLocalWorkspace((id) => {
      // An id that isn't among the known workspaces is passed over.
      const workspace = allWorkspaces.get().find((known) => known.id === id);
      if (workspace) void switchToWorkspace(workspace);
    }),
    shellShown(catchUpWithMainWindow),
    session.subscribe(() => setDraftOwner(session.get().user?.id ?? null)),
    session.subscribe(() => publishViewerFace(session.get().user)),
    followArrival(),
    greetArrival(),
    installAccountSettings(),
    followSafety(),
  ];
  // Covers the person who is in the session already; the subscriptions above follow later changes.
  setDraftOwner(session.get().user?.id ?? null);
  publishViewerFace(session.get().user);
  return () => {
    stop.abort();
    for (const end of ends) end();
    saveBeforeHandoff(null);
  };
}

/** A link may have brought the person here for something. The address is soon another one: it is read now. */
function followArrival(): () => void {
  const query = addressQuery();
  const asked = { remix: query.get('remix'), folder: query.get('folder') };
  // An empty folder still counts as asked for, an empty remix doesn't: `?folder=` gives '' and
  // goes on, `?remix=` alone stops here.
  if (!asked.remix && asked.folder === null) return () => {};
  const end = session.subscribe(async () => {
    const { user, authChecked } = session.get();
    if (!user || !authChecked) return;
    // Ended before the first `await`; otherwise a session change during the import would follow
    // the same link a second time.
    end();
    const { followArrivalLinks } = await import('../workspaces/arrival-links.ts');
    await followArrivalLinks(asked);
  });
  return end;
}

/** Tells what has just happened on another page: an address was confirmed, or a guest has logged in. */
function greetArrival(): () => void {
  // Has to be read before the edit below takes the parameter out of the address.
  const isConfirmed = addressQuery().get('emailVerified') === 'true';
  editQuery((params) => {
    // Looked up before the deletion, after which it would always be false. `v` doesn't count by
    // itself: `?v=2` alone answers false.
    const isNamed = params.has('emailVerified');
    params.delete('emailVerified');
    params.delete('v');
    return isNamed;
  });
  // Taking the mark also removes it, so a reload doesn't tell the news again. When an address was
  // confirmed, that news goes first and the mark stays in the session store for a later start.
  const news = isConfirmed ? 'account.emailConfirmed' : takePagesMoved() ? 'account.pagesMoved' : null;
  if (!news) return () => {};
  const end = session.subscribe(() => {
    // Session changes before the sign-in check is done are let pass; the first one after it shows
    // the toast and ends the subscription.
    if (!session.get().authChecked) return;
    end();
    showToast(translateStandalone(news), { kind: 'success' });
  });
  return end;
}

/** All windows of a browser share one sign-in: none goes on showing what belongs to somebody who has left. */
async function followOtherWindows({ key }: StorageEvent): Promise<void> {
  const { user } = session.get();
  // Browsers send `storage` to the other windows, not to the one that wrote. This key matters to
  // guests only, as their id stays the same when they become an account.
  if (user?.isGuest && key === USER_CACHE_KEY) await followAccount(user.id);
  if (!user || key !== LAST_PERSON_KEY || isLocalContext()) return;
  const last = lastPersonId();
  // With "a" signed in here, no last person logs this window out too, "b" reloads it, and "a"
  // changes nothing.
  if (last === null) {
    const { handleLogout } = await import('./sign-out.ts');
    await handleLogout({ elsewhere: true });
  } else if (last !== user.id) location.reload();
}

/** The guest has made an account in another window. */
async function followAccount(guestId: string): Promise<void> {
  const account = keptUser();
  // Goes on only when the kept user has the guest's own id and is no guest any more; no kept user
  // or another id ends it here.
  if (account?.id !== guestId || account.isGuest) return;
  const { onRegistered } = await import('./guests/became-account.ts');
  onRegistered(account);
}
