// The top-level folders that are not on the first page.
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { withTree } from '../../../drive/model/unread-folders.ts';
import { folderTree } from './folder-tree.ts';
import { readFolderPage } from './load-tree.ts';

/** Nobody scrolls further: a search finds the others. */
export const MOST_FOLDER_PAGES = 20;

let isPageInFlight = false;
/** How many pages led to a cursor. A tree that is read afresh begins at another one. */
let pagesRead: { nextCursor: string | null; count: number } = { nextCursor: null, count: 0 };

/** Adds the next page, if there is one. The drive's list may call it as often as it likes. Never fails. */
export async function loadMoreFolders(): Promise<void> {
  const workspace = activeWorkspace.get();
  const { workspaceId, nextCursor } = folderTree.get();
  if (!workspace || workspaceId !== workspace.id || nextCursor === null || isPageInFlight) return;
  const count = pagesRead.nextCursor === nextCursor ? pagesRead.count : 0;
  if (count >= MOST_FOLDER_PAGES) return;
  isPageInFlight = true;
  try {
    const page = await readFolderPage(workspace, nextCursor);
    pagesRead = { nextCursor: page.nextCursor, count: count + 1 };
    folderTree.update((tree) => {
      if (tree.workspaceId !== workspace.id) return tree;
      const known = new Set(tree.folders.map(({ path }) => path));
      const trees = new Map(tree.unlisted.map((node) => [node.path, node.children]));
      const added = page.folders
        .filter(({ path }) => !known.has(path))
        .map((folder) => withTree(folder, trees.get(folder.path)));
      const folders = added.length > 0 ? [...tree.folders, ...added] : tree.folders;
      return { ...tree, folders, nextCursor: page.nextCursor };
    });
  } catch {
    // The list stays as long as it is; scrolling on asks again.
  } finally {
    isPageInFlight = false;
  }
}
