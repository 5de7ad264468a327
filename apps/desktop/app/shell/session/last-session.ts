// Who worked on this device last, and where: a start shows it while the service is being asked. Signing out forgets it.
import type { WorkspaceSummary } from '../workspaces/active-workspace.ts';
import type { CurrentUser } from './session.ts';

export const ACTIVE_WORKSPACE_KEY = 'veskarune_active_workspace_v1';
export const USER_CACHE_KEY = 'veskarune_user_cache';

export function keptWorkspace(): WorkspaceSummary | null {
  const workspace = read<WorkspaceSummary>(ACTIVE_WORKSPACE_KEY);
  return workspace?.slug ? workspace : null;
}

export function keepWorkspace(workspace: WorkspaceSummary): void {
  write(ACTIVE_WORKSPACE_KEY, workspace);
}

export function keptUser(): CurrentUser | null {
  return read<CurrentUser>(USER_CACHE_KEY);
}

export function keepUser(user: CurrentUser): void {
  write(USER_CACHE_KEY, user);
}

export function forgetLastSession(): void {
  for (const key of [ACTIVE_WORKSPACE_KEY, USER_CACHE_KEY]) {
    try {
      localStorage.removeItem(key);
    } catch {
      // Then there is nothing to forget.
    }
  }
}

function read<T extends { id: string }>(key: string): T | null {
  try {
    const record = JSON.parse(localStorage.getItem(key) ?? 'null') as T | null;
    return typeof record?.id === 'string' ? record : null;
  } catch {
    return null;
  }
}

function write(key: string, record: object): void {
  try {
    localStorage.setItem(key, JSON.stringify(record));
  } catch {
    // The next start waits for the service.
  }
}
