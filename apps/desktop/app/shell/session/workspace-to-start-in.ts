// Which of the person's workspaces a window opens in.
import { isLocalContext } from '../../core/host/host.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { LAST_WORKSPACE_KEY } from '../../core/workspace/workspace-item.ts';
import { findWorkspaceForToken } from '../../drive/places/workspace-token.ts';

/**
 * The one that the address names, else the last one that the person worked in, else the first. With `namedOnly`, an
 * address that names another one gives null.
 */
export function workspaceToStartIn(
  workspaces: readonly WorkspaceSummary[],
  { namedOnly = false }: { namedOnly?: boolean } = {},
): WorkspaceSummary | null {
  if (isLocalContext()) return workspaces.find(({ id }) => id === 'local') ?? null;
  const token = /^\/app\/([^/]+)/.exec(location.pathname)?.[1] ?? '';
  const named = findWorkspaceForToken(token, workspaces);
  if (named || (namedOnly && token)) return named ?? null;
  const last = lastWorkspaceId();
  return workspaces.find(({ id }) => id === last) ?? workspaces[0] ?? null;
}

export function keepLastWorkspaceId(id: string): void {
  try {
    localStorage.setItem(LAST_WORKSPACE_KEY, id);
  } catch {
    // The next start begins in the first one.
  }
}

function lastWorkspaceId(): string | null {
  try {
    return localStorage.getItem(LAST_WORKSPACE_KEY);
  } catch {
    return null;
  }
}
