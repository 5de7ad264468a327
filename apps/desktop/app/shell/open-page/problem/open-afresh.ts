// For whoever may just have been let in: the address can name a workspace that this window doesn't know of yet.

import { allWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { showAddressedPlace } from '../../place/landing.ts';
import { workspaceToStartIn } from '../../session/workspace-to-start-in.ts';
import { followAddressedWorkspace } from '../../workspaces/switch-workspace.ts';
import { readWorkspaces, takeWorkspaces } from '../../workspaces/workspace-list.ts';

/** Opens what the address names, with the rights that the person has now. */
export async function openAddressAfresh(): Promise<void> {
  if (!workspaceToStartIn(allWorkspaces.get(), { namedOnly: true })) takeWorkspaces(await readWorkspaces());
  await followAddressedWorkspace();
  await showAddressedPlace();
}
