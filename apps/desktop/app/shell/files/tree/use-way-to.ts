// Lists of items from all over the workspace: what was opened last, what has a star. In a very large one, the folders that hold them may
// be unread. One level of each is enough: all that is in them could take minutes.
import { useEffect, useState } from 'react';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { useStore } from '../../../core/store.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { nodeFromListing } from '../../../drive/model/drive-item.ts';
import { fetchDriveListing } from '../../../drive/model/drive-listing.ts';
import { unreadAt } from '../../../drive/model/unread-folders.ts';
import { type FolderTree, folderTree, keepListOf } from './folder-tree.ts';

/** As many as a list of them shows. */
const MOST = 60;
/** As many as the workspace's own list has. */
const MOST_IN_FOLDER = 20_000;

/** Answers true as long as some of the first `most` items may be missing in the tree because nobody has looked there. */
export function useWayTo(paths: readonly string[], most = MOST): boolean {
  const isMissing = useStore(folderTree, (tree) => foldersToRead(tree, paths, most).length > 0);
  const [looked, setLooked] = useState<readonly string[] | null>(null);
  useEffect(() => {
    if (isMissing) void readWayTo(paths, most).then(() => setLooked(paths));
  }, [isMissing, paths, most]);
  return isMissing && looked !== paths;
}

/** Never fails: an item on whose way a folder can't be read stays out of the lists. */
export async function readWayTo(paths: readonly string[], most = MOST): Promise<void> {
  const tried = new Set<string>();
  for (;;) {
    const next = foldersToRead(folderTree.get(), paths, most).filter((folder) => !tried.has(folder));
    if (next.length === 0) return;
    for (const folder of next) tried.add(folder);
    await Promise.all(next.map((folder) => readLevel(folder).catch(() => {})));
  }
}

function foldersToRead(tree: FolderTree, paths: readonly string[], most: number): string[] {
  const slug = activeWorkspace.get()?.slug;
  if (!slug || tree.unread.size === 0 || tree.driveFoldersLoadedWs !== tree.workspaceId) return [];
  const own = paths.filter((path) => isInside(path, slug)).slice(0, most);
  return [...new Set(own.map(parentOf))].flatMap((folder) => unreadAt(tree, folder) ?? []);
}

async function readLevel(path: string): Promise<void> {
  const { id: workspaceId } = activeWorkspace.get()!;
  const order = { scope: 'children', sort: 'name', dir: 'asc', offset: 0, limit: MOST_IN_FOLDER };
  const listing = await fetchDriveListing({ workspaceId, path, ...order });
  if (listing) keepListOf(path, listing.items.map(nodeFromListing));
}
