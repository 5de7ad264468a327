// The door to inviting people to a workspace.

import { isLocalContext } from '../../core/host/host.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { workspaceRights } from '../../workspaces/rights.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';

const inviteToWorkspace = namedOverlay<WorkspaceSummary>('inviteToWorkspace');

/** Undefined for those who may not invite anybody. */
export function inviteDoor(workspace: WorkspaceSummary): (() => void) | undefined {
  const isThere = inviteToWorkspace.hasScreen() && !isLocalContext() && workspaceRights(workspace).invite;
  return isThere ? () => withRealAccount('invite', () => inviteToWorkspace.open(workspace)) : undefined;
}
