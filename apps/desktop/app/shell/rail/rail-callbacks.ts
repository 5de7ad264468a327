// Where the rail and the folder tree lead.
import { parentOf } from '#shared/files/drive-path.ts';
import { pushAddress } from '../../core/address/address-bar.ts';
import { wsMainPagePath } from '../../core/address/workspace-address.ts';
import type { DriveDest } from '../../core/address/workspace-view.ts';
import { CHAT_NEW_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { wholeItemPath } from '../../drive/model/page-folder.ts';
import { folderTree } from '../files/tree/folder-tree.ts';
import { loadedSharedTrees } from '../files/tree/loaded-shares.ts';
import { openFile } from '../open-page/open-file.ts';
import { leavePageFor, openFolderHub, showDrive, workspaceFor } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { openWorkspaceResponses } from '../responses/responses-view.ts';
import { openScreen } from '../teammate/teammate-route.ts';
import { switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { showSidebar } from './sidebar-state.ts';

/** Shows the workspace's main page. What was typed in the open page is saved first. */
export async function onGoHome(): Promise<void> {
  if (!(await leavePageFor({ mainPageOpen: true }))) return;
  const workspace = workspaceFor(onGoHome);
  if (workspace) pushAddress(wsMainPagePath(workspace));
}

/** Goes to a destination of the drive. From an open page, "files" is the folder that holds it. */
export async function onGoDest(wanted: DriveDest | 'teammate'): Promise<void> {
  if (wanted === 'teammate') return openScreen();
  // The answers are what the data place shows.
  const dest = wanted === 'responses' ? 'data' : wanted;
  const isThere = place.get().driveDest === dest;
  const page = openFile.get()?.filePath ?? '';
  if (dest === 'chat' && isThere) sendWindowEvent(CHAT_NEW_EVENT);
  else if (dest === 'data' && isThere) openWorkspaceResponses();
  else if (dest === 'files' && page.includes('/'))
    await showDrive(
      'files',
      parentOf(wholeItemPath(page, { ...folderTree.get(), sharedTrees: loadedSharedTrees.get() })),
    );
  else await showDrive(dest);
}

/** Goes to another workspace, or to a folder in it. */
export async function onGoElsewhere(path: string): Promise<void> {
  const workspace = allWorkspaces.get().find(({ slug }) => slug === path.split('/')[0]);
  if (!workspace) return;
  await switchToWorkspace(workspace);
  const isThere = activeWorkspace.get()?.id === workspace.id;
  if (isThere && path.includes('/')) await showDrive('files', path);
}

/** Shows a folder's own screen, with the sidebar beside it. */
export async function onOpenFolder(folderPath: string): Promise<void> {
  if (!folderPath) return;
  showSidebar('drive', true);
  await openFolderHub(folderPath);
}
