// Finds out at the start who the person is and which workspaces they have. What this device knows of the last time
// stands until the service has answered, and nothing waits for an answer that it doesn't need.
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { apiFetch, credentialHeaders } from '../../core/service/api-client.ts';
import { mayBeSignedIn } from '../../core/session/auth-token.ts';
import { type ProbeAnswer, probeSession } from '../../core/session/session-probe.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces, type WorkspaceSummary } from '../workspaces/active-workspace.ts';
import { forgetLastSession, keepUser, keepWorkspace, keptUser, keptWorkspace } from './last-session.ts';
import { type CurrentUser, session } from './session.ts';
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
  const asked = askWhoItIs();
  const workspaces = await readWorkspaces();
  if (takeWorkspaces(workspaces)) return 'in';
  const { kind } = await asked;
  if (kind === 'account') return takeWorkspaces(await readWorkspaces()) ? 'in' : 'unreachable';
  if (kind === 'unreachable') return kind;
  forgetLastSession();
  allWorkspaces.set([]);
  activeWorkspace.set(null);
  return kind;
}

async function askWhoItIs(): Promise<ProbeAnswer> {
  let notice: { dismiss(): void } | undefined;
  const answer = await probeSession({
    fetchMe: (signal) =>
      fetch(`${apiBase()}/auth/me`, { signal, credentials: 'include', headers: credentialHeaders() }),
    // Without a connection there is nothing to wait for: the next one is another start.
    delays: navigator.onLine === false ? [] : undefined,
    onSlow() {
      notice = showToast(translateStandalone('boot.slow'), { kind: 'loading' });
    },
  });
  notice?.dismiss();
  if (answer.kind === 'unreachable') {
    session.update((before) => ({ ...before, authChecked: true }));
    return answer;
  }
  const user = answer.kind === 'account' ? (answer.account as unknown as CurrentUser) : null;
  if (user) keepUser(user);
  session.set({ user, authChecked: true });
  return answer;
}

async function readWorkspaces(): Promise<WorkspaceSummary[] | null> {
  try {
    return await apiFetch<WorkspaceSummary[]>('GET', '/workspaces', undefined, { silent: true });
  } catch {
    return null;
  }
}

/** False when there are none to work in. */
function takeWorkspaces(workspaces: WorkspaceSummary[] | null): boolean {
  const workspace = workspaces && workspaceToStartIn(workspaces);
  if (!workspace) return false;
  allWorkspaces.set(workspaces);
  // Whoever reads the folders of a workspace begins anew with each record.
  if (JSON.stringify(activeWorkspace.get()) !== JSON.stringify(workspace)) activeWorkspace.set(workspace);
  keepWorkspace(workspace);
  return true;
}
