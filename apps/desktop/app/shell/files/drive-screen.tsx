// The workspace's folders and pages: the drive's browser over the shell's folder tree, with the operations that change
// files.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type CreateKind, DriveBrowser } from '../../drive/browser/drive-browser.tsx';
import type { RowActions } from '../../drive/browser/menu/row-menu.tsx';
import { CopyDialog } from '../../drive/files/move/copy-dialog.tsx';
import { copyDestinationTree } from '../../drive/files/move/destinations.ts';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { contentsIn, onlyPageIn, wholeItemPath, withoutPageFolders } from '../../drive/model/page-folder.ts';
import { driveItemName } from '../../drive/model/page-names.ts';
import { RECENCY_EVENT, readLastOpened, recentlyOpened } from '../../drive/places/last-opened.ts';
import { saveToComputer } from '../../drive/viewer/save-to-computer.ts';
import { requestTemplateRail } from '../../editor/deck/template-rail.ts';
import { useBlankCreate } from '../../generation/blank-create/blank-create.ts';
import type { DriveDest } from '../address/workspace-view.ts';
import { genActive } from '../ai-runs/run-status.ts';
import { onAiEdit } from '../commands/ai-doors.ts';
import { createInDrive, offersAiCreate, offersAiEdit } from '../creating/drive-create.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { session } from '../session/session.ts';
import { sharingDriveProps, sharingRowActions } from '../sharing/drive-doors.ts';
import { useStore } from '../store.ts';
import { activeWorkspace } from '../workspaces/active-workspace.ts';
import { useShownWorkspaceName } from '../workspaces/workspace-name.ts';
import { copyItemAs, copyNameOf } from './copy-item.ts';
import { handleCreateFolder } from './create-folder.ts';
import { handleDeleteItem, handleDeleteMany } from './delete-items.ts';
import { handleEmptyTrash } from './empty-trash.ts';
import { HistoryHost, showFolderHistory } from './history-host.tsx';
import { moveSoon } from './move-item.ts';
import { askForNewItem } from './new-item/ask-for-new-item.ts';
import { pageMade } from './new-page.ts';
import { onRename } from './rename-item.ts';
import { handleRestoreItem } from './restore-item.ts';
import { loadStars, starMany, starredPaths, toggleStar } from './stars.ts';
import {
  folderTree,
  installFolderTree,
  loadFolderTree,
  readWhenUnread,
  treeLoadErrors,
} from './tree/folder-tree.ts';
import { loadMoreFolders } from './tree/more-folders.ts';
import { loadedSharedTrees, onNavigateShared } from './tree/shared-trees.ts';
import { askForUpload, onDropFiles } from './uploads/ask-for-upload.ts';
import { useShares } from './use-shares.ts';

const CREATABLE: readonly CreateKind[] = ['page', 'deck', 'named', 'folder', 'upload'];
const LOCAL_PLACES = ['files', 'recent', 'starred'];
const PLACES = ['files', 'recent', 'starred', 'shared', 'trash'];

export default function DriveScreen(): ReactNode {
  const { t, locale } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const tree = useStore(folderTree);
  const stars = useStore(starredPaths);
  const sharedTrees = useStore(loadedSharedTrees);
  const hasFailed = useStore(treeLoadErrors, (failed) => failed.has(workspace?.id ?? ''));
  const userId = useStore(session, ({ user }) => user?.id);
  const { driveDest, driveFolderPath } = useStore(place);
  const dest = driveDest ?? 'files';
  const slug = workspace?.slug ?? '';
  const workspaceName = useShownWorkspaceName(workspace?.name ?? '');
  const recent = useRecent();
  const shares = useShares(dest === 'shared' && !driveFolderPath);
  const [copying, setCopying] = useState<DriveItem | null>(null);
  const { create, host } = useBlankCreate();

  useEffect(installFolderTree, []);
  useEffect(loadStars, []);
  useEffect(() => {
    if (driveFolderPath && dest === 'files') void readWhenUnread(driveFolderPath);
  }, [driveFolderPath, dest]);

  const input = useMemo(
    () => ({ wsSlug: slug, folders: tree.folders, rootFiles: tree.workspaceRootFiles, sharedTrees }),
    [slug, tree.folders, tree.workspaceRootFiles, sharedTrees],
  );
  const open = (path: string): void => void handleOpenFilePath(path, { explicit: true });
  const makeFolder = (parent: string, name: string): Promise<string | null> =>
    handleCreateFolder(parent, name, { quiet: true });
  host.current = {
    t,
    locale,
    createFolder: makeFolder,
    openFile(path) {
      pageMade(path);
      open(path);
    },
    offerTemplates: requestTemplateRail,
  };
  const whole = ({ path }: DriveItem): string => wholeItemPath(path, input);
  const make = (kind: CreateKind, folder: string): void => {
    if (kind === 'folder') askForNewItem({ type: 'folder', targetFolder: folder || slug });
    else if (kind === 'named') askForNewItem({ type: 'file', targetFolder: folder || slug });
    else if (kind === 'ai') createInDrive('ai', folder || slug);
    else if (kind === 'upload') askForUpload(folder || slug);
    else guardCreate(() => void create(kind === 'deck' ? 'deck' : 'document', folder || slug), 'drive');
  };

  const actions: RowActions = {
    ...sharingRowActions(),
    preview: ({ path }) => void handleOpenFilePath(path, { forcePreviewMode: true }),
    ...(offersAiEdit() && { ai: (item: DriveItem) => void onAiEdit(item) }),
    rename: (item) => void onRename(item),
    copy: setCopying,
    'new-page-in': ({ path }) => make('page', path),
    'new-folder-in': ({ path }) => make('folder', path),
    'upload-in': ({ path }) => make('upload', path),
    download: ({ path }) => saveToComputer(path),
    history: ({ path }) => showFolderHistory(path),
    trash: (item) => void handleDeleteItem(whole(item)),
  };
  return (
    <>
      <DriveBrowser
        {...sharingDriveProps(t)}
        dest={dest}
        folderPath={driveFolderPath}
        workspaceName={workspaceName}
        tree={input}
        shares={shares}
        recentPaths={recent}
        starredPaths={stars}
        currentUserId={userId}
        isLoading={tree.driveTreeFetching || tree.driveFoldersLoadedWs !== workspace?.id}
        onRetry={hasFailed ? () => void loadFolderTree() : undefined}
        places={isLocalContext() ? LOCAL_PLACES : PLACES}
        onPlace={(next) => void showDrive(next as DriveDest)}
        actions={actions}
        creatable={offersAiCreate() ? ['ai', ...CREATABLE] : CREATABLE}
        genLockFor={(path) => genActive(path) || null}
        onOpen={({ path }) => open(path)}
        onOpenFolder={(path) => void (dest === 'shared' ? onNavigateShared(path) : openFolder(path))}
        onMove={moveSoon}
        onMakeFolder={makeFolder}
        onCreate={make}
        onStar={({ path }) => toggleStar(path)}
        onStarMany={(items) => starMany(items.map(({ path }) => path))}
        onTrashMany={(items) => handleDeleteMany(items.map(whole))}
        onRestore={({ path, trashedPath }) => void handleRestoreItem(path, { trashedPath })}
        onEmptyTrash={() => void handleEmptyTrash(`${slug}/.trash`)}
        onDropFilesInto={(folder, drop) => void onDropFiles(folder || slug, drop)}
        onLoadMore={tree.nextCursor === null ? undefined : loadMoreFolders}
      />
      {copying && (
        <CopyDialog
          name={driveItemName(copying, t)}
          copyName={copyNameOf(driveItemName(copying, t))}
          tree={copyDestinationTree(withoutPageFolders(tree.folders))}
          workspaceSlug={slug}
          workspaceName={workspaceName}
          folder={parentOf(whole(copying))}
          makeFolder={makeFolder}
          onCopy={(folder, name) => void copyItemAs(copying, whole(copying), folder, name)}
          onClose={() => setCopying(null)}
        />
      )}
      <HistoryHost />
    </>
  );
}

/** A folder that is there for one page opens as that page. */
async function openFolder(path: string): Promise<void> {
  await readWhenUnread(path);
  const page = onlyPageIn(contentsIn(folderTree.get())(path))?.path;
  if (page) await handleOpenFilePath(page, { explicit: true });
  else await showDrive('files', path);
}

/** The pages opened last, most recent first. */
function useRecent(): readonly string[] {
  const [paths, setPaths] = useState(() => recentlyOpened(readLastOpened()));
  useEffect(() => {
    const follow = (): void => setPaths(recentlyOpened(readLastOpened()));
    window.addEventListener(RECENCY_EVENT, follow);
    return () => window.removeEventListener(RECENCY_EVENT, follow);
  }, []);
  return paths;
}
