// A search by names, and the list of what is published, go through all of the workspace. The list of a very large one has no room for
// every folder: those that nobody has looked into yet are read before such a list passes for the whole.
import { useEffect, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { useStore } from '../../../core/store.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { unreadAt } from '../../../drive/model/unread-folders.ts';
import { type FolderTree, folderTree, loadFolderTree, readAlone, treeLoadErrors } from './folder-tree.ts';

let looking: Promise<void> | null = null;

/** Never fails: a folder that can't be read stays out of the lists. */
export function lookThroughAll(): Promise<void> {
  looking ??= lookThrough().finally(() => {
    looking = null;
  });
  return looking;
}

/** Answers true as long as folders are being read for a list that is shown. */
export function useLookingThrough(isShown: boolean): boolean {
  const isMissing = useStore(folderTree, (tree) => isShown && missingIn(tree).length > 0);
  const [hasEnded, setEnded] = useState(false);
  useEffect(() => {
    if (!isMissing) return;
    setEnded(false);
    void lookThroughAll().then(() => setEnded(true));
  }, [isMissing]);
  return isMissing && !hasEnded;
}

/** The folders with what lies in them. A page that was opened by its address may come before any list of them. Rejects when there is none. */
export async function allFolders(): Promise<{ path: string; tree: readonly TreeNode[] }[]> {
  const workspace = activeWorkspace.get();
  const hasFailed = () => treeLoadErrors.get().has(workspace?.id ?? '');
  if (folderTree.get().driveFoldersLoadedWs !== workspace?.id || hasFailed()) await loadFolderTree();
  if (hasFailed()) throw new Error('the workspace could not be read');
  await lookThroughAll();
  const { folders, workspaceRootFiles } = folderTree.get();
  return [...folders, { path: workspace?.slug ?? '', tree: workspaceRootFiles }];
}

async function lookThrough(): Promise<void> {
  await whenListed();
  const { workspaceId } = folderTree.get();
  const read = new Set<string>();
  while (folderTree.get().workspaceId === workspaceId) {
    // A list of the folder around it most often has room for its neighbours, too.
    const toRead = missingIn(folderTree.get()).flatMap((path) => [parentOf(path), path]);
    const next = toRead.find((path) => path.includes('/') && !read.has(path));
    if (next === undefined) return;
    read.add(next);
    await readAlone(next).catch(() => {});
  }
}

/** Folders that nobody has looked into. */
function missingIn(tree: FolderTree): string[] {
  return isListed(tree) ? [...tree.unread].filter((path) => unreadAt(tree, path) !== null) : [];
}

/** Before the workspace's own list is there, nobody knows what that lacks. */
function isListed({ workspaceId, driveFoldersLoadedWs }: FolderTree): boolean {
  return workspaceId === driveFoldersLoadedWs;
}

async function whenListed(): Promise<void> {
  if (isListed(folderTree.get())) return;
  const { promise, resolve } = Promise.withResolvers<void>();
  const leave = folderTree.subscribe(() => {
    if (isListed(folderTree.get())) resolve();
  });
  await promise.finally(leave);
}
