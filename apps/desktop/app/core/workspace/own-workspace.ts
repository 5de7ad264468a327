// Where something belongs that nobody has chosen a place for.
import type { WorkspaceRow } from '#shared/service/workspace-admin.ts';

/** Where nobody else sees it, else the first workspace in which the person may make something. Null when they may nowhere. */
export function ownWorkspace<One extends Pick<WorkspaceRow, 'kind' | 'role'>>(
  workspaces: readonly One[],
): One | null {
  const open = workspaces.filter(({ kind, role }) => role !== 'VIEWER' && kind !== 'LOCAL');
  return open.find(({ kind, role }) => kind === 'PERSONAL' && role === 'OWNER') ?? open[0] ?? null;
}
