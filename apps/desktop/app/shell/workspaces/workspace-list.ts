// Reads the workspaces that the person belongs to, at the start and whenever something about them has changed.
import { announceSlugRenames, slugRenamesBetween } from '../../core/account/announcements.ts';
import { ask } from '../../core/service/ask.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
  wsRefreshTrigger,
} from '../../core/workspace/active-workspace.ts';
import { nextWorkspaceColour } from '../../core/workspace/workspace-colour.ts';
import { toWorkspaceItem } from '../../core/workspace/workspace-item.ts';
import { keepWorkspace } from '../session/last-session.ts';
import { workspaceToStartIn } from '../session/workspace-to-start-in.ts';
import { followFormerAddress, noteAddresses } from './former-addresses.ts';

/** Null when they could not be read. */
export async function readWorkspaces(): Promise<WorkspaceSummary[] | null> {
  try {
    const rows = await ask('GET /workspaces', {}, { silent: true });
    const items: WorkspaceSummary[] = [];
    for (const row of rows) items.push(toWorkspaceItem(row, row.color || nextWorkspaceColour(items)));
    return items;
  } catch {
    return null;
  }
}

/** Works in the workspace that the person was in, as long as they still belong to it. False when there is none. */
export function takeWorkspaces(workspaces: readonly WorkspaceSummary[] | null): boolean {
  const here = activeWorkspace.get()?.id;
  if (workspaces) followFormerAddress(workspaces);
  const workspace = workspaces && (workspaces.find(({ id }) => id === here) ?? workspaceToStartIn(workspaces));
  if (!workspace) return false;
  allWorkspaces.set(workspaces);
  noteAddresses(workspaces);
  // Whoever reads the folders of a workspace begins anew with each record.
  if (JSON.stringify(activeWorkspace.get()) !== JSON.stringify(workspace)) activeWorkspace.set(workspace);
  keepWorkspace(workspace);
  return true;
}

/** Reads them and their folders again whenever it is asked for, until the function that it answers is called. */
export function installWorkspaceList(): () => void {
  return wsRefreshTrigger.subscribe(async () => {
    if (!(await followWorkspaces())) return;
    // It comes with the drive's screen, which may not have been opened yet.
    const { refreshWorkspaceTree } = await import('../files/tree/folder-tree.ts');
    refreshWorkspaceTree();
  });
}

/** Once it settles, the open page is where its workspace is now. False when nothing new is known. */
export function followWorkspaces(): Promise<boolean> {
  const reading: Promise<boolean> = readWorkspaces().then((workspaces) => {
    // An older answer may come later, and would give them their old addresses back.
    if (newest !== reading) return newest;
    const known = allWorkspaces.get();
    if (!takeWorkspaces(workspaces)) return false;
    // Somebody else may have given one of them another address: the open page is saved under that one.
    announceSlugRenames(slugRenamesBetween(known, allWorkspaces.get()));
    return true;
  });
  newest = reading;
  return reading;
}

let newest: Promise<boolean>;
