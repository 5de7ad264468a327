// Somebody has taken the person out of the workspace that is on screen, or has deleted it. They go on in their own pages, and
// hear why.
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { failedReads } from '../files/tree/folder-tree.ts';
import { onWorkspaceGone } from './switch-workspace.ts';
import { readWorkspaces } from './workspace-list.ts';

/** Works until the function that it answers is called. */
export function followGoneWorkspace(): () => void {
  return failedReads.subscribe(() => void leaveWhenGone());
}

/** To be asked when the workspace could not be read. Without an answer, it counts as there. */
export async function leaveWhenGone(): Promise<void> {
  const here = activeWorkspace.get();
  const workspaces = here && (await readWorkspaces());
  const isGone = workspaces?.length && !workspaces.some(({ id }) => id === here?.id);
  if (here && isGone && activeWorkspace.get()?.id === here.id) await onWorkspaceGone(here);
}
