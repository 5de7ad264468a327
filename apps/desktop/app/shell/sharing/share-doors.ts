// The ways to let others at a page or a folder: by name, by a link, or by the address of what is published.
import { isWorkspaceHome, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { openPrivateShare, privateSharing } from '../../private-share/sheet/open-sheet.ts';
import { giveOfferFor, requestGiveToClass } from '../../publishing/give-to-class.ts';
import { accessibleFolders } from '../files/tree/accessible-folders.ts';
import { openFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import { rootFolderOf, siteNameOf } from './folder-facts.ts';
import { openPublishOverlay, publishOneFile } from './publish-doors.ts';

export interface SharedItem {
  path: string;
  name: string;
}

export interface ShareFolderInfo extends SharedItem {
  id?: string;
  wsId?: string;
  wsSlug: string;
  wsKind?: string;
}

export interface ShareLinkRequest extends SharedItem {
  /** Otherwise its name tells. */
  isFolder?: boolean;
  /** The two doors for students, when the page can be given to a class. */
  onGiveToClass?(): void;
  onStudentLink?(): void;
}

export interface SharePublishedRequest {
  folderPath: string;
  folderName: string;
  /** A file's name inside the folder. */
  filePath?: string;
  /** The folder has changes that aren't published yet. */
  isDirty: boolean;
}

export const shareDialog = namedOverlay<SharedItem>('share');
export const shareFolderInfo = namedOverlay<ShareFolderInfo>('shareFolder');
export const shareLink = namedOverlay<ShareLinkRequest>('shareLink');
export const sharePublishedOverlay = namedOverlay<SharePublishedRequest>('sharePublished');
export const workspaceProfileUrlOpen = namedOverlay('workspaceProfileUrl');

/** Shares what is in front of the person: the open page, else the selected folder. */
export function onShare(): void {
  const page = openFile.get();
  const folder = place.get().selectedFolderPath;
  if (isLocalContext()) {
    if (page && privateSharing.get() !== 'no-service') openPrivateShare(page.filePath);
  } else if (page) openShareForFile(page.filePath, page.fileName);
  else if (folder) openShareForFolder(folder);
}

export function openShareForFile(path: string, name: string): void {
  withRealAccount('share', (placeNow) => shareDialog.open({ path: placeNow(path), name }));
}

export function openShareForFolder(path: string): void {
  const [slug = ''] = segmentsOf(path);
  const { flat } = accessibleFolders();
  const record = flat.find((folder) => folder.path === path);
  // Another folder of the workspace tells whose it is, but its id would share that other folder.
  const workspace = (record ?? flat.find((folder) => folder.workspace?.slug === slug))?.workspace;
  const info = {
    path,
    name: leafOf(path) || 'folder',
    id: record?.id,
    wsId: workspace?.id,
    wsSlug: workspace?.slug ?? slug,
    wsKind: allWorkspaces.get().find(({ id }) => id === workspace?.id)?.kind,
  };
  withRealAccount('share', (placeNow) => {
    const wsSlug = info.wsSlug && placeNow(info.wsSlug);
    shareFolderInfo.open({ ...info, path: placeNow(path), wsSlug });
  });
}

/** Shares a file of the drive by a link. */
export async function onShareFile(path: string, name: string): Promise<void> {
  const offer = await giveOfferFor(path);
  const forStudents = offer && {
    onGiveToClass: () => requestGiveToClass({ filePath: path, title: offer.title, source: 'share' }),
    onStudentLink: () => void publishOneFile(path, 'unlisted'),
  };
  shareLink.open({ path, name, ...forStudents });
}

/** Sends people the public address of the open page, whichever folder is looked into beside it; else of the selected folder. */
export function openSharePublished(): void {
  if (!activeWorkspace.get()) return;
  const page = openFile.get()?.filePath;
  const selected = place.get().selectedFolderPath;
  withRealAccount('share', (placeNow) => {
    if (page && isWorkspaceHome(placeNow(page))) workspaceProfileUrlOpen.open(true);
    else if (page) showPublished(parentOf(placeNow(page)), leafOf(page));
    else if (selected) showPublished(placeNow(selected));
  });
}

/** What was about to be sent isn't on the web yet, or not as it is now. */
export function onPublishNow(): void {
  const shown = sharePublishedOverlay.get();
  if (!shown) return;
  const { folderPath, folderName, filePath } = shown;
  sharePublishedOverlay.close();
  withRealAccount('publish', (placeNow) => openPublishOverlay(placeNow(folderPath), { folderName, filePath }));
}

function showPublished(folderPath: string, filePath?: string): void {
  const root = rootFolderOf(folderPath);
  // Who may not publish is told of nothing that only publishing would mend.
  const isDirty = root?.path === folderPath && root.dirty && root.permissions?.publish !== false;
  sharePublishedOverlay.open({ folderPath, folderName: siteNameOf(folderPath), filePath, isDirty });
}
