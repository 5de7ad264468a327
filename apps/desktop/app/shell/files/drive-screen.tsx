// The workspace's folders and pages: the drive's browser over the shell's folder tree.
import { type ReactNode, useEffect, useMemo } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { type CreateKind, DriveBrowser } from '../../drive/browser/drive-browser.tsx';
import { useBlankCreate } from '../../generation/blank-create/blank-create.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { useStore } from '../store.ts';
import { activeWorkspace } from '../workspaces/active-workspace.ts';
import { folderTree, loadWorkspaceTreeData, onlyPageOf } from './tree/folder-tree.ts';

const CREATABLE: readonly CreateKind[] = ['page'];
const NO_TREES = new Map();

export default function DriveScreen(): ReactNode {
  const { t, locale } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const tree = useStore(folderTree);
  const { driveDest, driveFolderPath } = useStore(place);
  const { create, host } = useBlankCreate();
  const open = (path: string) => void handleOpenFilePath(path, { explicit: true });
  host.current = { t, locale, createFolder, openFile: open };

  // biome-ignore lint/correctness/useExhaustiveDependencies: each place shows what it holds now.
  useEffect(() => void loadWorkspaceTreeData(), [workspace, driveDest, driveFolderPath]);

  const slug = workspace?.slug ?? '';
  const input = useMemo(
    () => ({ wsSlug: slug, folders: tree.folders, rootFiles: tree.rootFiles, sharedTrees: NO_TREES }),
    [slug, tree],
  );
  return (
    <DriveBrowser
      dest={driveDest ?? 'files'}
      folderPath={driveFolderPath}
      workspaceName={workspace?.name ?? ''}
      tree={input}
      isLoading={tree.isLoading}
      actions={{}}
      creatable={CREATABLE}
      onOpen={(item) => open(item.path)}
      onOpenFolder={(path) => {
        const page = onlyPageOf(tree, path);
        if (page) open(page);
        else void showDrive('files', path);
      }}
      onMove={(source, folder) => void moveItem(source, folder)}
      onCreate={(_kind, folder) => void create('document', folder || slug)}
      onStar={() => {}}
    />
  );
}

async function createFolder(parentPath: string, name: string): Promise<string | null> {
  const answer = await window.veskarune.createFolder(parentPath, name, { ensureUnique: true });
  return (answer.success && answer.folderPath) || null;
}

async function moveItem(source: string, folder: string): Promise<void> {
  await window.veskarune.moveItem(source, folder);
  await loadWorkspaceTreeData();
}
