// What the drive and its viewer offer of sharing, publishing, exporting and sending elsewhere. A door is there only when
// its screen is, and when this workspace can answer it.
import { isHtmlName, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { loadWhenOnline } from '../../core/host/lazy-named.ts';
import { type Translate, translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import type { DriveBrowserProps } from '../../drive/browser/drive-browser.tsx';
import type { RowActions } from '../../drive/browser/menu/row-menu.tsx';
import { searchAccessibleFolders } from '../../drive/model/accessible-folders.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { folderListedAs } from '../../drive/model/page-folder.ts';
import { openPrivateShare, privateShare } from '../../private-share/sheet/open-sheet.ts';
import { onTransferMany, takesItems } from '../files/transfer-doors.ts';
import { responsesOverlay } from '../responses/responses-view.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import { handleExportZip } from './folder-export.ts';
import { resolveOwningWorkspaceId } from './folder-facts.ts';
import { publishFolder, publishOneFile, publishOverlay } from './publish-doors.ts';
import { onShareFile, openShareForFolder, shareFolderInfo, shareLink } from './share-doors.ts';

/** For the menu of an item. `isPrivate`: pages of this computer can be sent to people, sealed. */
export function sharingRowActions(isPrivate: boolean): RowActions {
  // Read once for each call, and the actions below are set by it. A local workspace and one on the
  // service never get both kinds of sharing.
  const isOnService = !isLocalContext();
  // Zipping needs no screen of its own and shows how far it is in notices, so it is offered in
  // both kinds of workspace.
  const actions: RowActions = { zip: ({ path, name }) => void handleExportZip(path, name) };
  if (responsesOverlay.hasScreen()) actions.responses = (item) => void showAnswers(item);
  // One action serves files and folders, and which screen it needs shows only at the click. So
  // both screens must be there before it is offered.
  if (isOnService && shareLink.hasScreen() && shareFolderInfo.hasScreen()) actions.share = share;
  if (!isOnService && isPrivate && privateShare.hasScreen()) {
    // Opens the sheet directly with the path as it is. The account step that `shareFile` goes
    // through is left out here.
    actions.share = ({ path }) => openPrivateShare(path);
    // Narrows sharing by item: `ws/Plans` as a folder and `Plan.html` pass, a picture doesn't. It
    // is set for local workspaces only.
    actions.hasShare = ({ type, path }) => type === 'folder' || isHtmlName(path);
  }
  if (isOnService && publishOverlay.hasScreen()) actions.publish = publish;
  if (isOnService) actions.unpub = (item) => void unpublish(item);
  if (isOnService)
    actions['xws-copy'] = (item) => {
      // Where the item stands for a folder, that folder's path and name are taken together, so
      // that the copy doesn't mix the two. Otherwise the item itself goes.
      const { path, name } = folderListedAs(item) ?? item;
      withRealAccount('share', (placeNow) => onTransferMany([{ path: placeNow(path), name }], 'copy'));
    };
  return actions;
}

/** For the drive's browser. */
export function sharingDriveProps(t: Translate): Partial<DriveBrowserProps> {
  // An empty object leaves all of these props unset in a local workspace.
  if (isLocalContext()) return {};
  const here = activeWorkspace.get()?.id;
  return {
    // The module is loaded at the click. When nothing could be loaded, the click does nothing
    // instead of failing.
    onViewLive: async (item) => (await loadWhenOnline(() => import('./published-link.ts')))?.onViewLive(item),
    onPublishAgain: publishOverlay.hasScreen() ? publish : undefined,
    canTransferToWorkspace: true,
    transferWorkspaces: allWorkspaces
      .get()
      .filter((workspace) => workspace.id === here || takesItems(workspace))
      .map(({ slug, name }) => ({ slug, name: shownWorkspaceName(name, t) })),
    onTransferMany,
    // The search runs over all the writable folders that the person can reach, and is cut to one
    // workspace afterwards. The slash in the prefix matters: for `team`, `team/Plans` stays and
    // `team-two/Plans` goes.
    async onSearchTransferFolders(q, signal, slug) {
      const found = await searchAccessibleFolders({ q, writable: true, signal });
      return found.filter(({ path }) => path.startsWith(`${slug}/`)).map(({ path, name }) => ({ path, name }));
    },
  };
}

/** For the viewer of a file. `may` says what the person's rights allow. */
export function sharingViewerOperations(
  path: string,
  may: (action: 'share' | 'publish') => boolean,
): { share?(): void; publish?(): void } {
  if (isLocalContext()) return {};
  // The first segment is the workspace. `ws/Plan.html` has two and can't be published from the
  // viewer; `ws/Site/Plan.html` has three and can, if the rights allow it.
  const isInFolder = segmentsOf(path).length > 2;
  return {
    share: shareLink.hasScreen() && may('share') ? () => shareFile(path, leafOf(path)) : undefined,
    publish:
      publishOverlay.hasScreen() && isInFolder && may('publish') ? () => publishOneFile(path) : undefined,
  };
}

function share({ type, path, name }: DriveItem): void {
  if (type === 'folder') openShareForFolder(path);
  else shareFile(path, name);
}

/**
 * Used by the row menu and the viewer. The path goes through `placeNow` inside the callback, so it
 * is worked out when the sharing really begins and not at the click.
 */
function shareFile(path: string, name: string): void {
  withRealAccount('share', (placeNow) => void onShareFile(placeNow(path), name));
}

function publish({ type, path }: DriveItem): void {
  if (type === 'folder') publishFolder(path);
  else publishOneFile(path);
}

async function unpublish({ type, path }: DriveItem): Promise<void> {
  const isFolder = type === 'folder';
  // What is taken back is named by a folder and perhaps a file in it. `ws/Site/a.html` gives the
  // folder `ws/Site` and the file `a.html`; the folder `ws/Site` gives itself and null.
  const folderPath = isFolder ? path : parentOf(path);
  const workspaceId = resolveOwningWorkspaceId(path);
  const doors = await loadWhenOnline(() => import('../../publishing/publish/take-back.ts'));
  const item = { workspaceId, folderPath, file: isFolder ? null : leafOf(path) };
  // The person is asked first, and only a yes takes the item back. Without the loaded module the
  // question yields undefined, so nothing happens.
  if (await doors?.askToTakeBack(item, translateStandalone)) await doors?.takeBack(item, translateStandalone);
}

async function showAnswers({ type, path, name }: DriveItem): Promise<void> {
  const doors = await loadWhenOnline(() => import('../responses/open-responses.ts'));
  // A folder is opened with its name, a file by its path alone. If the module didn't load, this
  // awaits undefined and ends quietly.
  await (type === 'folder' ? doors?.openResponsesForFolder(path, name) : doors?.openResponsesFromTree(path));
}
