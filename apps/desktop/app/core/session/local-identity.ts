// Who the person is in the cloud, as the main window tells it to the workspace on this computer.

import { LOCAL_WORKSPACE_ID } from '#shared/files/local-key.ts';
import type { CloudWorkspace, SentIdentity } from '#shared/shell/local-identity.ts';

interface Account {
  id?: string;
  displayName?: string | null;
  email?: string | null;
  seenAnnouncements?: unknown[] | null;
}

const MOST_ANNOUNCEMENTS = 500;

export function identityForLocal(
  account: Account | null | undefined,
  workspaces: CloudWorkspace[],
  localName: string,
): SentIdentity {
  // Filters before it cuts, so that entries of another type take no room. The end of the list is
  // kept: of 620 ids the first 120 go.
  const seen = (account?.seenAnnouncements ?? [])
    .filter((id): id is string => typeof id === 'string')
    .slice(-MOST_ANNOUNCEMENTS);
  // An account without an id counts as nobody. Workspaces are copied field by field, so other
  // fields stay behind, and the local one is left out. With no seen announcements the field is
  // missing, not empty.
  return {
    user: account?.id
      ? { id: account.id, displayName: account.displayName ?? null, email: account.email ?? null }
      : null,
    workspaces: workspaces
      .filter((workspace) => !isLocalWorkspace(workspace))
      .map(({ id, name, slug, publicId, kind, color }) => ({ id, name, slug, publicId, kind, color })),
    localName,
    ...(seen.length > 0 ? { seenAnnouncements: seen } : {}),
  };
}

export function isLocalWorkspace(workspace: { id: string }): boolean {
  return workspace.id === LOCAL_WORKSPACE_ID;
}
