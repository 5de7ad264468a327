// What the shown folder holds that somebody else shares. Whoever came by its address hasn't looked into it yet.
import { useEffect, useState } from 'react';
import { isInside } from '#shared/files/drive-path.ts';
import { useStore } from '../../../core/store.ts';
import type { SharedFolderRecord } from '../../../drive/model/shared-listings.ts';
import { loadedSharedTrees } from './loaded-shares.ts';
import { readShareOf } from './shared-trees.ts';
import type { ListOf } from './use-list-of.ts';

export function useShareOf(path: string | null, shares: readonly SharedFolderRecord[]): ListOf {
  const trees = useStore(loadedSharedTrees);
  const holder = shares.find((share) => isInside(path ?? '', share.path ?? ''))?.path;
  const unread = holder && !trees.has(holder) ? holder : null;
  const [tries, setTries] = useState(0);
  /** The share that was still unread when its reading had ended. */
  const [failed, setFailed] = useState<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try is one more reading.
  useEffect(() => {
    setFailed(null);
    if (unread && path) void readShareOf(path).then(() => setFailed(unread));
  }, [unread, path, tries]);
  if (unread === null) return { isReading: false };
  return failed === unread
    ? { isReading: false, retry: () => setTries((count) => count + 1) }
    : { isReading: true };
}
