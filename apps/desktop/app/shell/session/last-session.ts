// Who worked on this device last, and where: a start shows it while the service is being asked. Signing out forgets it.

import { forget } from '../../core/host/device-storage.ts';
import { LAST_PERSON_KEY } from '../../core/session/last-person.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { nextWorkspaceColour } from '../../core/workspace/workspace-colour.ts';
import { ACTIVE_WORKSPACE_KEY, toWorkspaceItem } from '../../core/workspace/workspace-item.ts';

export const USER_CACHE_KEY = 'veskarune_user_cache';

/** Whoever has just accepted an invitation has left only the few facts that it told. */
export function keptWorkspace(): WorkspaceSummary | null {
  const workspace = read<WorkspaceSummary>(ACTIVE_WORKSPACE_KEY);
  return workspace?.slug ? toWorkspaceItem(workspace, workspace.color || nextWorkspaceColour([])) : null;
}

export function keepWorkspace(workspace: WorkspaceSummary): void {
  write(ACTIVE_WORKSPACE_KEY, workspace);
}

export function keptUser(): CurrentUser | null {
  return read<CurrentUser>(USER_CACHE_KEY);
}

export function keepUser(user: CurrentUser): void {
  write(USER_CACHE_KEY, user);
  write(LAST_PERSON_KEY, { id: user.id });
}

/** Somebody else has worked on this device last, and not signed out. */
export function isAnotherPerson(id: string): boolean {
  const last = lastPersonId();
  return last !== null && last !== id;
}

/** Null once they have signed out. */
export function lastPersonId(): string | null {
  return read(LAST_PERSON_KEY)?.id ?? null;
}

export function forgetLastSession(): void {
  forget(ACTIVE_WORKSPACE_KEY, USER_CACHE_KEY);
}

export function forgetLastPerson(): void {
  forget(LAST_PERSON_KEY);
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
