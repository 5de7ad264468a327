// What the shown folder holds. A very large workspace has no room for it in its own list: it is read when the person is there, also by
// an address or before that list has come.
import { useEffect, useState } from 'react';
import { useStore } from '../../../core/store.ts';
import { unreadAt } from '../../../drive/model/unread-folders.ts';
import { folderTree, readWhenUnread } from './folder-tree.ts';

export interface ListOf {
  /** Nobody knows yet what the folder holds. */
  isReading: boolean;
  /** It couldn't be read. */
  retry?: () => void;
}

export function useListOf(path: string | null): ListOf {
  const unread = useStore(folderTree, (tree) =>
    path !== null && tree.driveFoldersLoadedWs === tree.workspaceId ? unreadAt(tree, path) : null,
  );
  const [tries, setTries] = useState(0);
  /** The folder that was still unread when its reading had ended. */
  const [failed, setFailed] = useState<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try is one more reading.
  useEffect(() => {
    setFailed(null);
    if (path !== null) void readWhenUnread(path).then(() => setFailed(unread));
  }, [path, unread, tries]);
  if (unread === null) return { isReading: false };
  return failed === unread
    ? { isReading: false, retry: () => setTries((count) => count + 1) }
    : { isReading: true };
}
