// Invites people to the workspace that is open.
import type { ReactNode } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { InviteToWorkspaceOverlay } from '../../publishing/share/invite-to-workspace.tsx';
import { workspaceRights } from '../../workspaces/rights.ts';

/**
 * Connects the invite overlay to the workspace it was opened for, passing its id, the name to show
 * and the roles that may be given.
 */
export function InviteScreen({ about: workspace, onClose }: OverlayProps<WorkspaceSummary>): ReactNode {
  useReturnToWriting();
  const name = useShownWorkspaceName(workspace.name);
  // Roles come from the person's rights in this very workspace, so the choice can differ from one
  // to the next.
  const roles = workspaceRights(workspace).rolesToGive;
  return <InviteToWorkspaceOverlay workspaceId={workspace.id} name={name} roles={roles} onClose={onClose} />;
}
