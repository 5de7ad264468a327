// Finds out at the start who the person is and which workspaces they have. What this device knows of the last time
// stands until the service has answered, and nothing waits for an answer that it doesn't need.
import { markRealAuth } from '../../core/account/prior-session.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { fetchRoute } from '../../core/service/ask.ts';
import { getAuthToken, loggedOutInThisTab, mayBeSignedIn } from '../../core/session/auth-token.ts';
import { type CurrentUser, session, signOutBeganAt } from '../../core/session/session.ts';
import { type ProbeAnswer, probeSession } from '../../core/session/session-probe.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces, refreshWorkspaces } from '../../core/workspace/active-workspace.ts';
import { readWorkspaces, takeWorkspaces } from '../workspaces/workspace-list.ts';
import { mayBecomeGuest, mintNewcomersGuest } from './guests/guest-account.ts';
import { forgetLastSession, isAnotherPerson, keepUser, keptUser, keptWorkspace } from './last-session.ts';
import { startAfresh } from './sign-in.ts';
import { finishSignOut } from './unfinished-sign-out.ts';
import { workspaceToStartIn } from './workspace-to-start-in.ts';

export type SessionStart = 'in' | 'signed-out' | 'unreachable';

/** Goes on where the person was, as far as this device knows and the address allows. */
export function resumeLastSession(): void {
  if (!mayBeSignedIn()) return;
  const workspace = keptWorkspace();
  session.set({ user: keptUser(), authChecked: false });
  if (workspace) activeWorkspace.set(workspaceToStartIn([workspace], { namedOnly: true }));
}

export async function startSession(): Promise<SessionStart> {
  if (!(await finishSignOut())) return 'unreachable';
  // A public page marks the tab of every visitor whom the service doesn't know. They may still become a guest.
  if (!getAuthToken() && loggedOutInThisTab() && !mayBecomeGuest()) return nobody();
  const asked = askWhoItIs();
  if (takeWorkspaces(await readWorkspaces())) return 'in';
  const { kind } = await asked;
  if (kind === 'account' || (kind === 'signed-out' && (await mintNewcomersGuest()))) {
    return takeWorkspaces(await readWorkspaces()) ? 'in' : 'unreachable';
  }
  return kind === 'unreachable' ? kind : nobody();
}

/** The view of the local workspace waits out of sight while people come and go in the main window. */
export async function catchUpWithMainWindow(): Promise<void> {
  await askWhoItIs();
  refreshWorkspaces();
}

function nobody(): SessionStart {
  forgetLastSession();
  allWorkspaces.set([]);
  activeWorkspace.set(null);
  session.set({ user: null, authChecked: true });
  return 'signed-out';
}

async function askWhoItIs(): Promise<ProbeAnswer> {
  let notice: { dismiss(): void } | undefined;
  const answer = await probeSession({
    fetchMe: (signal) => fetchRoute('GET /auth/me', {}, { signal }),
    // Without a connection there is nothing to wait for: the next one is another start.
    delays: navigator.onLine === false ? [] : undefined,
    onSlow() {
      notice = showToast(translateStandalone('boot.slow'), { kind: 'loading' });
    },
  });
  notice?.dismiss();
  if (signOutBeganAt.get()) return answer;
  if (answer.kind === 'unreachable') {
    session.update((before) => ({ ...before, authChecked: true }));
    return answer;
  }
  const user = answer.kind === 'account' ? (answer.account as unknown as CurrentUser) : null;
  if (user && isAnotherPerson(user.id)) {
    await startAfresh(user);
    return new Promise(() => {});
  }
  if (user) keepUser(user);
  if (user && !user.isGuest) markRealAuth(user.email);
  session.set({ user, authChecked: true });
  return answer;
}
