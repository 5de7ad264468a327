// Brings the application to the place that its address names: at the start, and whenever the person moves back or
// forward through the history.
import { pushAddress, replaceAddress } from '../address/address-bar.ts';
import {
  decodeSegment,
  itemOfAddress,
  placeUrlInWorkspace,
  wsDrivePath,
  wsMainPagePath,
  wsUrlToken,
} from '../address/workspace-address.ts';
import { type DriveDest, isDriveDest, resolveWsSurface } from '../address/workspace-view.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath, openingPath, stopOpening } from '../open-page/open-file-path.ts';
import { activeWorkspace, type WorkspaceSummary } from '../workspaces/active-workspace.ts';
import { followAddressedWorkspace } from '../workspaces/switch-workspace.ts';
import { closeLeftOverlays } from './open-overlays.ts';
import { NOWHERE, type Place, place } from './place.ts';

/** At the start, before anything is known of the person: a page that the address names shows its shape at once. */
export function showWhatComes(): void {
  const item = itemOfAddress(location.pathname);
  if (item) openingPath.set(`${decodeSegment(item.wsToken)}/${item.below}`);
}

/** Settles when the place is on screen. Without an active workspace nothing happens. */
export async function showAddressedPlace(): Promise<void> {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  if (/^\/(?:app\/?)?$/.test(location.pathname)) landInWorkspace(workspace);
  const { pathname, search } = location;
  const item = itemOfAddress(pathname);
  if (item) {
    const filePath = `${workspace.slug}/${item.below}`;
    // The address may differ in its slide or in an overlay only.
    if (openFile.get()?.filePath !== filePath) await handleOpenFilePath(filePath, { keepAddress: true });
    return;
  }
  const surface = resolveWsSurface(pathname, search);
  const at = new URLSearchParams(search).get('at');
  await leavePageFor({
    mainPageOpen: surface?.hub ?? false,
    createOverlayOpen: surface?.createOverlay ?? false,
    driveDest: surface ? (surface.drive ?? null) : 'files',
    driveFolderPath: surface?.drive === 'files' && at ? `${workspace.slug}/${at}` : null,
  });
}

/** Shows a destination of the drive; with "files" also the folder to show there. */
export async function showDrive(dest: DriveDest, folderPath: string | null = null): Promise<void> {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  const folder = folderPath === workspace.slug ? null : folderPath;
  await leavePageFor({ driveDest: dest, driveFolderPath: folder, selectedFolderPath: folder });
  pushAddress(wsDrivePath(workspace, dest, folder));
}

/** Follows Back and Forward until the function that it answers is called. */
export function installHistory(): () => void {
  const follow = async () => {
    closeLeftOverlays();
    await followAddressedWorkspace();
    await showAddressedPlace();
  };
  window.addEventListener('popstate', follow);
  return () => window.removeEventListener('popstate', follow);
}

/** What was typed is saved, and the next place comes on screen. The address is the caller's to write. */
export async function leavePageFor(next: Partial<Place>): Promise<void> {
  stopOpening();
  await closeOpenFile();
  place.set({ ...NOWHERE, ...next });
}

/** `/app` and `/` name no workspace: it becomes the address of a place in the active one. */
function landInWorkspace(workspace: WorkspaceSummary): void {
  const { search, hash } = location;
  const params = new URLSearchParams(search);
  const keepsQuery = params.has('onboarding') || isDriveDest(params.get('view'));
  const address = keepsQuery
    ? placeUrlInWorkspace(wsUrlToken(workspace.slug), search, hash)
    : wsMainPagePath(workspace) + hash;
  replaceAddress(address);
}
