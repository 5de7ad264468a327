// The order in which workspaces are offered to choose from.
import type { WorkspaceSummary } from '../core/workspace/active-workspace.ts';

type Named = Pick<WorkspaceSummary, 'id' | 'name'>;

const byName = new Intl.Collator(undefined, { sensitivity: 'base' });

/** The one that the person works in comes first, the others by name. */
export function orderWorkspacesForPicker<Workspace extends Named>(
  workspaces: readonly Workspace[],
  activeWorkspaceId: string | null | undefined,
): Workspace[] {
  const isActive = ({ id }: Workspace) => Number(id === activeWorkspaceId);
  return [...workspaces].sort((a, b) => isActive(b) - isActive(a) || byName.compare(a.name, b.name));
}
