// The workspace's folders and pages: the drive's browser over the shell's folder tree.
import { type ReactNode, useEffect, useMemo } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { type CreateKind, DriveBrowser } from '../../drive/browser/drive-browser.tsx';
import { contentsIn, onlyPageIn } from '../../drive/model/page-folder.ts';
import { useBlankCreate } from '../../generation/blank-create/blank-create.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { useStore } from '../store.ts';
import { activeWorkspace } from '../workspaces/active-workspace.ts';
import { loadStars, starredPaths, toggleStar } from './stars.ts';
import { folderTree, installFolderTree, loadFolderTree } from './tree/folder-tree.ts';

const CREATABLE: readonly CreateKind[] = ['page'];
const NO_TREES = new Map();

export default function DriveScreen(): ReactNode {
  const { t, locale } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const tree = useStore(folderTree);
  const stars = useStore(starredPaths);
  const { driveDest, driveFolderPath } = useStore(place);
  const { create, host } = useBlankCreate();
  const open = (path: string) => void handleOpenFilePath(path, { explicit: true });
  host.current = { t, locale, createFolder, openFile: open };

  useEffect(loadStars, []);
  useEffect(installFolderTree, []);

  const slug = workspace?.slug ?? '';
  const input = useMemo(
    () => ({ wsSlug: slug, folders: tree.folders, rootFiles: tree.workspaceRootFiles, sharedTrees: NO_TREES }),
    [slug, tree],
  );
  return (
    <DriveBrowser
      dest={driveDest ?? 'files'}
      folderPath={driveFolderPath}
      workspaceName={workspace?.name ?? ''}
      tree={input}
      isLoading={tree.driveTreeFetching}
      actions={{}}
      creatable={CREATABLE}
      onOpen={({ path }) => (isHtmlName(path) ? open(path) : openAsItIs(path))}
      onOpenFolder={(path) => {
        const page = onlyPageIn(contentsIn(input)(path))?.path;
        if (page) open(page);
        else void showDrive('files', path);
      }}
      onMove={(source, folder) => void moveItem(source, folder, t)}
      onCreate={(_kind, folder) => void create('document', folder || slug)}
      onStar={(item) => toggleStar(item.path)}
      starredPaths={stars}
    />
  );
}

/** The browser knows how to show pictures, sounds and texts. */
function openAsItIs(path: string): void {
  window.open(apiResourceUrl(mediaRawUrl(path)), '_blank', 'noopener');
}

async function createFolder(parentPath: string, name: string): Promise<string | null> {
  const answer = await window.veskarune.createFolder(parentPath, name, { ensureUnique: true });
  return (answer.success && answer.folderPath) || null;
}

async function moveItem(source: string, folder: string, t: Translate): Promise<void> {
  const answer = await window.veskarune
    .moveItem(source, folder)
    .catch(() => ({ success: false, error: undefined }));
  if (!answer.success) {
    showToast(answer.error ?? t('fileOps.moveFailed'), { kind: 'error', code: 'move_failed' });
  }
  await loadFolderTree();
}
