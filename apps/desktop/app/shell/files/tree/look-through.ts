// A search by names, and the list of what is published, go through all of the workspace. The list of a very large one has no room for
// every folder: those that nobody has looked into yet are read before such a list passes for the whole.
import { useEffect, useState } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { MAX_DEPTH } from '#shared/files/local-key.ts';
import { useStore } from '../../../core/store.ts';
import { unreadAt } from '../../../drive/model/unread-folders.ts';
import { type FolderTree, folderTree, readAlone } from './folder-tree.ts';

let looking: Promise<void> | null = null;

/** Never fails: a folder that can't be read stays out of the lists. */
export function lookThroughAll(): Promise<void> {
  looking ??= lookThrough().finally(() => {
    looking = null;
  });
  return looking;
}

/** Answers true as long as folders are being read for a list that is shown. */
export function useAllLookedThrough(isShown: boolean): boolean {
  const isMissing = useStore(folderTree, (tree) => isShown && missingIn(tree).length > 0);
  const [hasEnded, setEnded] = useState(false);
  useEffect(() => {
    if (!isMissing) return;
    setEnded(false);
    void lookThroughAll().then(() => setEnded(true));
  }, [isMissing]);
  return isMissing && !hasEnded;
}

async function lookThrough(): Promise<void> {
  const { workspaceId } = folderTree.get();
  const read = new Set<string>();
  // Most often, a list of the top-level folder has room for all that is in it.
  for (let depth = 2; depth <= MAX_DEPTH + 1; depth++) {
    const missing = missingIn(folderTree.get());
    if (missing.length === 0) return;
    for (const folder of new Set(missing.map((path) => segmentsOf(path).slice(0, depth).join('/')))) {
      if (folderTree.get().workspaceId !== workspaceId) return;
      if (!read.has(folder)) await readAlone(folder).catch(() => {});
      read.add(folder);
    }
  }
}

/** Folders that nobody has looked into. Before the workspace's own list is there, nobody knows what that lacks. */
function missingIn(tree: FolderTree): string[] {
  if (tree.workspaceId !== tree.driveFoldersLoadedWs) return [];
  return [...tree.unread].filter((path) => unreadAt(tree, path) !== null);
}
