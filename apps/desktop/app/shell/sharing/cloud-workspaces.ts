// The person's workspaces on the service, as the view of this computer knows them.
import { isLocalWorkspace } from '../../core/session/local-identity.ts';
import { useStore } from '../../core/store.ts';
import { allWorkspaces, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';

export function useCloudWorkspaces(): WorkspaceSummary[] {
  return useStore(allWorkspaces).filter((workspace) => !isLocalWorkspace(workspace));
}
