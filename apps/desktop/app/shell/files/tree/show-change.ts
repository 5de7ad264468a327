// Shows at once what a file operation has done: the workspace has done it, and reading a large one again takes a while.
import { isHtmlName, isInside, leafOf, parentOf, segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import type { WorkspaceFolders } from '../../../drive/model/folders-cache.ts';
import { insertNodeInTree, removeNodeFromTree } from '../../../drive/model/tree-edits.ts';
import { changeTree, folderTree } from './folder-tree.ts';
import { entryOf } from './load-tree.ts';

export function showRemoved(path: string): void {
  if (isOnScreen(path)) changeTree((tree) => without(tree, tidyPath(path)));
}

/** By whomever it was moved. */
export function showMoved(oldPath: string, newPath: string): void {
  const from = tidyPath(oldPath);
  if (!isOnScreen(from) || !nodeAt(folderTree.get(), from)) return;
  changeTree((tree) => {
    const node = movedTo(nodeAt(tree, from)!, newPath);
    const top = parentOf(newPath).includes('/') ? undefined : tree.folders.find(({ path }) => path === from);
    if (!top) return withNode(without(tree, from), node);
    // With another name, it is still for the same people.
    const renamed = { ...top, path: newPath, name: node.name, slug: node.name, tree: node.children ?? [] };
    // One that had this name before has gone, whether that was told already or not.
    const others = tree.folders.filter(({ path }) => path !== newPath);
    return { folders: others.map((folder) => (folder === top ? renamed : folder)) };
  });
}

/** A new folder or page, or a copy of an item of the tree. */
export function showCreated(path: string, likePath?: string): void {
  if (!isOnScreen(path)) return;
  changeTree((tree) => {
    const like = likePath === undefined ? null : nodeAt(tree, tidyPath(likePath));
    const fresh: TreeNode = isHtmlName(path)
      ? { name: '', type: 'file', size: 0 }
      : { name: '', type: 'folder', children: [] };
    const node = like ?? { ...fresh, createdAt: Date.now(), updatedAt: Date.now() };
    return withNode(tree, movedTo(node, path));
  });
}

/** Does the path belong to the workspace whose tree is loaded? */
function isOnScreen(path: string): boolean {
  const workspace = activeWorkspace.get();
  return (
    workspace !== null &&
    segmentsOf(path)[0] === workspace.slug &&
    folderTree.get().workspaceId === workspace.id
  );
}

function nodeAt({ folders, workspaceRootFiles }: WorkspaceFolders, path: string): TreeNode | null {
  const top = folders.find((folder) => isInside(path, folder.path));
  if (!top) return workspaceRootFiles.find((file) => file.path === path) ?? null;
  const { name, createdAt, updatedAt, permissions } = top;
  const effectiveRole = top.effectiveRole ?? undefined;
  const facts = { createdAt, updatedAt, permissions, effectiveRole };
  let node: TreeNode = { ...facts, name, type: 'folder', path: top.path };
  if (!top.isUnread) node.children = top.tree;
  for (const segment of segmentsOf(path.slice(top.path.length))) {
    const next = node.children?.find((child) => child.name === segment);
    if (!next) return null;
    node = next;
  }
  return node;
}

function without({ folders, workspaceRootFiles }: WorkspaceFolders, path: string): WorkspaceFolders {
  return {
    workspaceRootFiles: workspaceRootFiles.filter((file) => file.path !== path),
    folders: folders.flatMap((folder) => {
      if (folder.path === path) return [];
      return isInside(path, folder.path) ? { ...folder, tree: removeNodeFromTree(folder.tree, path) } : folder;
    }),
  };
}

function withNode(tree: WorkspaceFolders, node: TreeNode): WorkspaceFolders {
  const parent = parentOf(node.path!);
  if (parent.includes('/')) {
    const folders = tree.folders.map((folder) =>
      isInside(parent, folder.path)
        ? { ...folder, tree: [...insertNodeInTree(folder.tree, parent, folder.path, node)] }
        : folder,
    );
    return { ...tree, folders };
  }
  if (node.type === 'file') {
    return {
      ...tree,
      workspaceRootFiles: insertNodeInTree(tree.workspaceRootFiles, parent, parent, node) as TreeNode[],
    };
  }
  const isThere = tree.folders.some(({ path }) => path === node.path);
  return isThere ? tree : { ...tree, folders: [...tree.folders, entryOf(node, parent)] };
}

/** The node and all below it at another place. */
function movedTo(node: TreeNode, path: string): TreeNode {
  const children = node.children?.map((child) => movedTo(child, `${path}/${child.name}`));
  return { ...node, path, name: leafOf(path), ...(children ? { children } : {}) };
}
