// The folders that others share with the person, with what lies in them once that was looked at.
import { isInside, leafOf, tidyPath } from '#shared/files/drive-path.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { pruneSharedTrees } from '../../../drive/files/trash/shared-trees.ts';
import {
  type AccessibleFolder,
  accessibleShares,
  hasReadShares,
} from '../../../drive/model/accessible-folders.ts';
import type { SharedFolderRecord } from '../../../drive/model/shared-listings.ts';
import { showDrive } from '../../place/landing.ts';
import { place, setPlace } from '../../place/place.ts';
import { keepShare, loadedSharedTrees, readShare } from './loaded-shares.ts';

export const SHARED_WARM_MAX = 12;

const log = createLogger('shared-tree');
const sharedWarmAttempted = new Set<string>();

/** What others share with the person directly. */
export function directShares(): AccessibleFolder[] {
  return accessibleShares().flat.filter(
    (folder) =>
      folder.isDirectShare || (folder.accessSource === 'folder_member' && !folder.viewerIsWorkspaceMember),
  );
}

/** Whether a place is closed to the person by now. Who came by a link has looked into a folder that isn't listed, or not yet. */
export function isUnshared(path: string): boolean {
  const open = [...directShares().map((share) => share.path), ...loadedSharedTrees.get().keys()];
  return hasReadShares() && !open.some((root) => isInside(path, root));
}

/**
 * Looks into the shared folders, so that their sizes show. One after another, at most twelve, each once; `isWanted`
 * says whether the person still looks at the list.
 */
export async function warmSharedTrees(
  shares: readonly SharedFolderRecord[],
  isWanted: () => boolean,
): Promise<void> {
  const paths = shares
    .filter(({ resourceKind }) => resourceKind !== 'file')
    .map(sharePath)
    .filter((path) => path && !path.startsWith('/'))
    .filter((path) => !loadedSharedTrees.get().has(path) && !sharedWarmAttempted.has(path));
  for (const path of new Set(paths.slice(0, SHARED_WARM_MAX))) {
    if (!isWanted()) return;
    sharedWarmAttempted.add(path);
    try {
      const tree = await readShare(path);
      if (tree && !loadedSharedTrees.get().has(path)) keepShare(path, tree);
    } catch (error) {
      if (log.isEnabled('debug')) log.debug('[shared-tree] size warm failed', String(error).slice(0, 120));
    }
  }
}

/** The person looks at `shown`, which may lie deep in the shared folder. */
export async function onOpenSharedFolder(path: string, folder: string, shown = path): Promise<void> {
  try {
    const tree = await readShare(path, shown);
    if (tree) return keepShare(path, tree);
    showToast(t('sharing.folderUnavailable', { folder }), { kind: 'info' });
    dropTree(path);
  } catch {
    showToast(t('sharing.folderOpenFailed', { folder }), { kind: 'error' });
  }
  await accessibleShares().refresh({ force: true });
}

/** The drive's list still needs what a folder holds while it shows that folder. */
export function onCollapseSharedFolder(path: string): void {
  if (!isInside(place.get().driveFolderPath ?? '', path)) dropTree(path);
}

/** From the drive: a shared folder, or the list of shares when no path is given. */
export async function onNavigateShared(path?: string | null): Promise<void> {
  if (path) await readShareOf(path);
  await showDrive('shared', path);
}

/** Reads the shared folder that is, or holds, a path. */
export async function readShareOf(path: string): Promise<void> {
  const root = directShares().find((share) => isInside(path, share.path))?.path ?? path;
  await onOpenSharedFolder(root, leafOf(root), path);
}

/** A shared folder, or something around it or in it, has another name. `folderPath` is the folder as it is called now. */
export async function followSharedRename(oldPath: string, newPath: string, folderPath: string): Promise<void> {
  await accessibleShares()
    .refresh({ force: true })
    .catch((error) => log.warn('[rename] shares refresh failed', String(error).slice(0, 120)));
  for (const root of [...loadedSharedTrees.get().keys()]) {
    const hasMoved = isInside(root, oldPath);
    if (!hasMoved && !isInside(oldPath, root)) continue;
    const newRoot = hasMoved ? newPath + root.slice(oldPath.length) : root;
    try {
      const tree = await readShare(newRoot, folderPath);
      dropTree(root);
      if (tree) keepShare(newRoot, tree);
    } catch (error) {
      dropTree(root);
      log.warn('[rename] shared tree reload failed', String(error).slice(0, 120));
    }
  }
  const { driveDest, driveFolderPath } = place.get();
  const before = isInside(folderPath, newPath) ? oldPath + folderPath.slice(newPath.length) : folderPath;
  if (driveDest === 'shared' && driveFolderPath === before) setPlace({ driveFolderPath: folderPath });
}

export function dropFromSharedTrees(path: string): void {
  loadedSharedTrees.update((trees) => pruneSharedTrees(trees, path));
}

function dropTree(path: string): void {
  loadedSharedTrees.update((trees) => new Map([...trees].filter(([root]) => root !== path)));
}

function sharePath(share: SharedFolderRecord): string {
  const local = share.defaultLocalPath?.replace(/^~\//, '').replace(/^veskarune\//, '');
  const slug = share.workspace?.slug ?? share.wsSlug;
  return (
    share.s3Path || share.path || local?.replace(/\/$/, '') || (slug ? tidyPath(`${slug}/${share.slug}`) : '')
  );
}
