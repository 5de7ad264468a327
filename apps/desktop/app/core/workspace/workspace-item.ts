// The records of workspaces, as the service lists them and as this device keeps the one that was open last.
import type { WorkspaceRow } from '#shared/service/workspace-admin.ts';
import type { WorkspaceSummary } from './active-workspace.ts';

/** On this device: the id of the workspace that the person worked in last. */
export const LAST_WORKSPACE_KEY = 'veskarune_last_ws_id';
/** On this device: what is known of the workspace that the person worked in last. */
export const ACTIVE_WORKSPACE_KEY = 'veskarune_active_workspace_v1';

export function toWorkspaceItem(row: WorkspaceRow, color: string): WorkspaceSummary {
  const { id, name, slug, role, kind, memberCount, avatarUrl, permissions, publicUnpublishedAt } = row;
  return {
    id,
    name,
    slug,
    role,
    color,
    publicId: row.publicId || slug,
    kind: kind ?? 'STANDARD',
    ...(typeof memberCount === 'number' && { memberCount }),
    avatarUrl: avatarUrl ?? null,
    publicUnpublishedAt: (typeof publicUnpublishedAt === 'string' && publicUnpublishedAt) || null,
    ...(permissions && { permissions }),
  };
}
