// The workspace's folders and pages: the drive's browser over the shell's folder tree, with the operations that change
// files.
import { type ReactNode, Suspense, useEffect, useMemo, useRef, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { type CreateKind, DriveBrowser } from '../../drive/browser/drive-browser.tsx';
import type { RowActions } from '../../drive/browser/menu/row-menu.tsx';
import { copyDestinationTree } from '../../drive/files/move/destinations.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { contentsIn, onlyPageIn, wholeItemPath, withoutPageFolders } from '../../drive/model/page-folder.ts';
import { driveItemName } from '../../drive/model/page-names.ts';
import { unreadAt } from '../../drive/model/unread-folders.ts';
import { offersAiCreate } from '../creating/drive-create.ts';
import { useExplainerMenu } from '../explainers/explainer-menu.ts';
import { handleOpenFilePath, wishToOpen } from '../open-page/open-file-path.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { sharingDriveProps } from '../sharing/drive-doors.ts';
import { offersGitHubImport } from '../sharing/github-doors.ts';
import { copyItemAs, copyNameOf } from './copy-item.ts';
import { handleCreateFolder } from './create-folder.ts';
import { handleDeleteItem, handleDeleteMany } from './delete-items.ts';
import { handleEmptyTrash } from './empty-trash.ts';
import { FolderCourse } from './folder-course.tsx';
import { followPath } from './follow-item.ts';
import { HistoryHost, showFolderHistory } from './history-host.tsx';
import { mayCreateIn } from './may-create.ts';
import { moveSoon } from './move-item.ts';
import { placesNow } from './moved-meanwhile.ts';
import { onRename } from './rename-item.ts';
import { handleRestoreItem } from './restore-item.ts';
import { loadStars, starMany, starredPaths, toggleStar } from './stars.ts';
import {
  folderTree,
  installFolderTree,
  loadFolderTree,
  readWhenUnread,
  refreshTreeForPath,
  treeLoadErrors,
} from './tree/folder-tree.ts';
import { loadedSharedTrees } from './tree/loaded-shares.ts';
import { useLookingThrough } from './tree/look-through.ts';
import { loadMoreFolders } from './tree/more-folders.ts';
import { isUnshared, onNavigateShared } from './tree/shared-trees.ts';
import { useListOf } from './tree/use-list-of.ts';
import { useShareOf } from './tree/use-share-of.ts';
import { useWayTo } from './tree/use-way-to.ts';
import { onDropFiles } from './uploads/ask-for-upload.ts';
import { useItemDoors } from './use-item-doors.ts';
import { useRecent } from './use-recent.ts';
import { useShares } from './use-shares.ts';
import { useGenLocks } from './writing-guard.ts';

const CopyDialog = lazyNamed(() => import('../../drive/files/move/copy-dialog.tsx'), 'CopyDialog');
const CreateScreen = lazyNamed(() => import('../creating/create-screen.tsx'), 'CreateScreen');
const HubPlace = lazyNamed(() => import('./hub-place.tsx'), 'HubPlace');

/**
 * The order here is the order in which the kinds are handed to the browser; filtering keeps it.
 */
const CREATABLE: readonly CreateKind[] = [
  'ai',
  'page',
  'deck',
  'sheet',
  'template',
  'named',
  'folder',
  'upload',
  'github',
];

/**
 * One array for all renders: a new [] each time would look like a changed list to a hook that
 * compares by reference.
 */
const NO_PATHS: readonly string[] = [];

/**
 * Joins the stores into one `input`, from which the listing, the check for a gone folder and the
 * whole-item paths are worked out, so these agree within a render. Changes to files go out through
 * the handlers below and come back through the stores; apart from the item being copied, the
 * screen keeps no state of its own about files.
 */
export default function DriveScreen(): ReactNode {
  const { t } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const tree = useStore(folderTree);
  const stars = useStore(starredPaths);
  const sharedTrees = useStore(loadedSharedTrees);
  // Failures are noted by workspace id. Without a workspace the empty key is looked up.
  const hasFailed = useStore(treeLoadErrors, (failed) => failed.has(workspace?.id ?? ''));
  const userId = useStore(session, ({ user }) => user?.id);
  const now = useStore(place);
  // Under the composer, the place from which that was opened stays as it was.
  const shown = useRef(now);
  // Set while rendering, not in an effect, so that this same render already uses it. If the
  // composer is open at the first render, there is no earlier place and the current one serves.
  if (!now.createOverlayOpen) shown.current = now;
  const { driveDest, folderHubPath, ...listed } = shown.current;
  // An open folder hub goes before the drive's own folder. It also changes the component below,
  // and since the two are different components, React starts afresh when one replaces the other.
  const driveFolderPath = folderHubPath ?? listed.driveFolderPath;
  const Browser = folderHubPath ? HubPlace : DriveBrowser;
  const dest = driveDest ?? 'files';
  const slug = workspace?.slug ?? '';
  const workspaceName = useShownWorkspaceName(workspace?.name ?? '');
  const recent = useRecent();
  // The flag tells the hook whether the shared list is the one being looked at.
  const shares = useShares(dest === 'shared');
  const [copying, setCopying] = useState<DriveItem | null>(null);
  const doors = useItemDoors();
  const explainerMenu = useExplainerMenu(slug);
  const genLockFor = useGenLocks();

  // Runs once for each time the screen is mounted; what the function returns, if anything, is
  // React's clean-up when the screen goes.
  useEffect(installFolderTree, []);
  useEffect(loadStars, []);
  // null outside the files list, where no folder's contents are asked for.
  const list = useListOf(dest === 'files' ? driveFolderPath : null);
  // Recent and starred are lists of paths that may lie in folders not read yet. Until the way to
  // them is known, the screen counts as loading; the other lists pass the shared empty array.
  const isOnTheWay = useWayTo(dest === 'recent' ? recent : dest === 'starred' ? stars : NO_PATHS);
  const isLookingThrough = useLookingThrough(dest === 'published');
  useEffect(() => {
    // Deletes are shown where the items were, not here.
    if (dest === 'trash') void refreshTreeForPath(`${slug}/${TRASH_FOLDER}`);
  }, [dest, slug]);
  const share = useShareOf(driveFolderPath, shares);

  // The same object stays until one of its parts changes, so a render for another reason doesn't
  // look like a new tree to whatever compares it.
  const input = useMemo(
    () => ({ wsSlug: slug, folders: tree.folders, rootFiles: tree.workspaceRootFiles, sharedTrees }),
    [slug, tree.folders, tree.workspaceRootFiles, sharedTrees],
  );
  // Folders loaded for another workspace count as loading too. Just after a switch the store still
  // holds the earlier ones, and they mustn't pass for this workspace's.
  const isLoading = tree.driveTreeFetching || tree.driveFoldersLoadedWs !== workspace?.id;
  // The rest of a long list of folders comes as the person looks through it.
  const isWhole = !isLoading && !hasFailed && tree.nextCursor === null && !list.isReading && !list.retry;
  // A folder that is missing is called gone only once the list is complete. While nextCursor is
  // set, it may simply be on a later part; after a failure or during a read, its absence proves
  // nothing. The top level, null, can't be gone.
  const isGone = isWhole && dest === 'files' && driveFolderPath !== null && !contentsIn(input)(driveFolderPath);
  useEffect(() => {
    // Runs when the folder turns out to be gone, and again if the path changes while that holds.
    if (isGone) void followGoneFolder(driveFolderPath);
  }, [isGone, driveFolderPath]);
  const open = (path: string): void => void handleOpenFilePath(path, { explicit: true });
  // Both the browser and the copy dialog use this. Nobody is led to the new folder and no notice
  // appears, so a null answer is how they learn that it failed.
  const makeFolder = (parent: string, name: string): Promise<string | null> =>
    handleCreateFolder(parent, name, { quiet: true, stays: true });
  // Just the kinds that depend on something are named here.
  const offered = {
    ai: offersAiCreate(),
    sheet: doors.makesSheets,
    template: hasScreen('templates'),
    github: offersGitHubImport(driveFolderPath ?? slug),
  };
  // A kind that isn't named gives undefined, and ?? turns that into true: 'deck' stays. A false
  // isn't replaced by ??, so 'github' goes when its entry is false.
  const creatable = CREATABLE.filter((kind) => offered[kind as keyof typeof offered] ?? true);
  // The path that a change has to act on. It can be the folder around a page rather than the page,
  // as when that folder is there for the page alone; deleting the page by itself would leave the
  // folder behind.
  const whole = ({ path }: DriveItem): string => wholeItemPath(path, input);
  // The shared actions are spread first, so one of the same name below takes their place.
  const actions: RowActions = {
    ...doors.actions,
    rename: (item) => void onRename(item),
    copy: setCopying,
    history: ({ path }) => showFolderHistory(path),
    trash: (item) => void handleDeleteItem(whole(item)),
  };
  return (
    <>
      <Browser
        {...sharingDriveProps(t)}
        dest={dest}
        folderPath={driveFolderPath}
        aboveListing={dest === 'files' && driveFolderPath && <FolderCourse folderPath={driveFolderPath} />}
        emptyWorkspace={
          <Suspense>
            <CreateScreen onBlankPage={() => doors.make('page', slug)} />
          </Suspense>
        }
        workspaceName={workspaceName}
        tree={input}
        shares={shares}
        recentPaths={recent}
        starredPaths={stars}
        currentUserId={userId}
        isLoading={isLoading || list.isReading || share.isReading || isOnTheWay || isLookingThrough}
        isGone={isGone || (dest === 'shared' && driveFolderPath !== null && isUnshared(driveFolderPath))}
        onRetry={hasFailed ? () => void loadFolderTree() : (list.retry ?? share.retry)}
        explainerMenu={explainerMenu}
        actions={actions}
        creatable={!isGone && mayCreateIn(driveFolderPath ?? slug) ? creatable : []}
        genLockFor={genLockFor}
        onOpen={({ path }) => open(path)}
        onOpenFolder={(path) => void (dest === 'shared' ? onNavigateShared(path) : openFolder(path))}
        onMove={moveSoon}
        onMakeFolder={makeFolder}
        onCreate={(kind, folder) => doors.make(kind, folder || slug)}
        onStar={({ path }) => toggleStar(path)}
        onStarMany={(items) => starMany(items.map(({ path }) => path))}
        onTrashMany={(items) => handleDeleteMany(items.map(whole))}
        onRestore={({ path, trashedPath }) => void handleRestoreItem(path, { trashedPath })}
        onEmptyTrash={() => void handleEmptyTrash(`${slug}/.trash`)}
        onDropFilesInto={(folder, drop) => void onDropFiles(folder || slug, drop)}
        onLoadMore={tree.nextCursor === null ? undefined : loadMoreFolders}
      />
      {copying && (
        <Suspense>
          <CopyDialog
            name={driveItemName(copying, t)}
            copyName={copyNameOf(copying)}
            tree={copyDestinationTree(withoutPageFolders(tree.folders))}
            workspaceSlug={slug}
            workspaceName={workspaceName}
            folder={parentOf(whole(copying))}
            makeFolder={makeFolder}
            onCopy={(folder, name) => void copyItemAs(copying, whole(copying), folder, name)}
            onClose={() => setCopying(null)}
          />
        </Suspense>
      )}
      <HistoryHost />
    </>
  );
}

/** A link or a bookmark may name a folder that has another name or place since. */
async function followGoneFolder(path: string): Promise<void> {
  // The answer is keyed by the path asked about. With no new place for it, nothing happens and the
  // browser goes on showing the folder as gone.
  const now = (await placesNow([path]))[path];
  if (now) followPath(path, now);
}

/** What takes longer to be read has many files, or comes from far away: the person waits for it in the folder. */
const SOON_READ_MS = 150;

/** A folder that is there for one page opens as that page. */
async function openFolder(path: string): Promise<void> {
  // The function tells later whether this is still what the person wants; it is asked after each
  // wait, so that a slow folder doesn't open over something chosen since.
  let isWanted = wishToOpen();
  // A function, because the answer changes while the folder is being read: it is asked before the
  // wait and once more after it.
  const isUnread = () => unreadAt(folderTree.get(), path) !== null;
  const reading = isUnread() ? readWhenUnread(path) : null;
  // Waits for the reading, but at most 150 ms. For a folder that was read before, `reading` is
  // null, which settles the race at once, so there is no delay.
  await Promise.race([reading, new Promise((resolve) => setTimeout(resolve, SOON_READ_MS))]);
  if (!isWanted()) return;
  // Still unread after the wait means slow: the folder is shown first and its contents follow.
  const isLate = isUnread();
  if (isLate) {
    await showDrive('files', path);
    // If the drive hasn't come to this folder, the rest isn't for what the person sees now.
    if (place.get().driveFolderPath !== path) return;
    // Going to the folder was itself a step, so a new wish is taken from here. It ends if the
    // person turns to something else while the reading goes on.
    isWanted = wishToOpen();
    await reading;
    if (!isWanted()) return;
  }
  // The store is read again, since the tree from before the wait lacks what was just read.
  const page = onlyPageIn(contentsIn(folderTree.get())(path))?.path;
  // Read in 40 ms, a one-page folder opens as its page and the folder isn't shown. At 400 ms the
  // folder is shown after 150 and the page follows. A late folder without such a page is on screen
  // already, so it isn't shown a second time.
  if (page) await handleOpenFilePath(page, { explicit: true });
  else if (!isLate) await showDrive('files', path);
}
