// How many files of a folder on this computer the list can't show. Without a word, a folder that holds only such files would look
// empty, and be deleted.
import { type ReactNode, useEffect, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { fetchDriveListing } from '../model/drive-listing.ts';

/** Looks when it opens. */
export function UnshownFiles({ folder }: { folder: string }): ReactNode {
  const { t } = useTranslation();
  const [count, setCount] = useState(0);
  useEffect(() => {
    const workspaceId = activeWorkspace.get()?.id;
    if (!workspaceId || !isLocalContext()) return;
    const stop = new AbortController();
    const first = { scope: 'children', sort: 'name', dir: 'asc', offset: 0, limit: 1 };
    fetchDriveListing({ workspaceId, path: folder, ...first }, stop.signal).then(
      (listing) => setCount(Number(listing?.unshown) || 0),
      () => {},
    );
    return () => stop.abort();
  }, [folder]);
  return count > 0 && <p className="db-unshown">{t('drive.unshownFiles', { count: String(count) })}</p>;
}
