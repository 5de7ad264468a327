// Finds out at the start who the person is and which workspaces they have.
import { isLocalContext } from '../../core/host/host.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { apiFetch, credentialHeaders } from '../../core/service/api-client.ts';
import { probeSession } from '../../core/session/session-probe.ts';
import { activeWorkspace, allWorkspaces, type WorkspaceSummary } from '../workspaces/active-workspace.ts';
import { type CurrentUser, session } from './session.ts';

export const LAST_WORKSPACE_KEY = 'veskarune_last_ws_id';

export type SessionStart = 'in' | 'signed-out' | 'unreachable';

export async function startSession(): Promise<SessionStart> {
  const [answer, workspaces] = await Promise.all([
    probeSession({
      fetchMe: (signal) =>
        fetch(`${apiBase()}/auth/me`, { signal, credentials: 'include', headers: credentialHeaders() }),
    }),
    apiFetch<WorkspaceSummary[]>('GET', '/workspaces', undefined, { silent: true }).catch(() => []),
  ]);
  const user = answer.kind === 'account' ? (answer.account as unknown as CurrentUser) : null;
  session.set({ user, authChecked: true });
  if (answer.kind === 'unreachable') return 'unreachable';
  allWorkspaces.set(workspaces);
  activeWorkspace.set(workspaceToStartIn(workspaces));
  return activeWorkspace.get() ? 'in' : 'signed-out';
}

/** The one that the address names, else the last one that the person worked in, else the first. */
function workspaceToStartIn(workspaces: WorkspaceSummary[]): WorkspaceSummary | null {
  if (isLocalContext()) return workspaces.find((workspace) => workspace.id === 'local') ?? null;
  const token = /^\/app\/([^/]+)/.exec(location.pathname)?.[1] ?? '';
  const last = lastWorkspaceId();
  return (
    workspaces.find(({ slug, publicId }) => encodeURIComponent(slug) === token || publicId === token) ??
    workspaces.find(({ id }) => id === last) ??
    workspaces[0] ??
    null
  );
}

function lastWorkspaceId(): string | null {
  try {
    return localStorage.getItem(LAST_WORKSPACE_KEY);
  } catch {
    return null;
  }
}
