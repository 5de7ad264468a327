// The folders and pages of the active workspace, as every list, picker and file operation reads them.
import { isInside, isMainPageName, segmentsOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { type FolderEntry, folderRowToImported } from '../../../drive/model/folder-entry.ts';
import { createStore } from '../../store.ts';
import { activeWorkspace } from '../../workspaces/active-workspace.ts';

export interface FolderTree {
  folders: readonly FolderEntry[];
  /** Files that lie in no folder. */
  rootFiles: readonly TreeNode[];
  isLoading: boolean;
  hasFailed: boolean;
}

const EMPTY: FolderTree = { folders: [], rootFiles: [], isLoading: true, hasFailed: false };

export const folderTree = createStore<FolderTree>(EMPTY);

const log = createLogger('folder-tree');
let lastLoad = 0;

/** Reads the workspace's tree again. What is on screen stays until the new one is there. */
export async function loadWorkspaceTreeData(): Promise<void> {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  const load = ++lastLoad;
  folderTree.update((tree) => ({ ...tree, isLoading: true }));
  try {
    const answer = await window.veskarune.importFolder(workspace.slug);
    if (load !== lastLoad) return;
    if (!answer.success || !answer.tree) throw new Error(answer.error ?? 'no tree');
    folderTree.set({ ...sorted(answer.tree, workspace.slug), isLoading: false, hasFailed: false });
  } catch (error) {
    if (load !== lastLoad) return;
    log.warn('[folder-tree] could not be read', String(error).slice(0, 120));
    folderTree.update((tree) => ({ ...tree, isLoading: false, hasFailed: true }));
  }
}

/** Something below this path has changed. The workspace on this computer answers its whole tree at once. */
export function refreshTreeForPath(_path: string): void {
  refreshWorkspaceTree();
}

export function refreshWorkspaceTree(): void {
  void loadWorkspaceTreeData();
}

/** A folder that holds nothing but its main page is that page to the person who made it. */
export function onlyPageOf({ folders }: FolderTree, folderPath: string): string | null {
  const top = folders.find(({ path }) => isInside(folderPath, path));
  let nodes: readonly TreeNode[] = top?.tree ?? [];
  for (const name of segmentsOf(folderPath.slice(top?.path.length ?? 0))) {
    nodes = nodes.find((node) => node.type === 'folder' && node.name === name)?.children ?? [];
  }
  const [page, ...more] = nodes;
  return page?.type === 'file' && isMainPageName(page.name) && more.length === 0
    ? `${folderPath}/${page.name}`
    : null;
}

function sorted(nodes: TreeNode[], slug: string): Pick<FolderTree, 'folders' | 'rootFiles'> {
  const folders = nodes
    .filter((node) => node.type === 'folder')
    .map((node) => ({
      ...folderRowToImported({ ...node, slug: node.name, isOwner: true, owner: null } as never, slug),
      tree: node.children ?? [],
    }));
  return { folders, rootFiles: nodes.filter((node) => node.type === 'file') };
}
