// How many files of a folder the list can't show, because of their names or because they are too many. Without a word, a folder that
// holds only such files would look empty, and be deleted.
import { type ReactNode, useEffect, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { type DriveListing, fetchDriveListing } from '../model/drive-listing.ts';

/** Elsewhere than on this computer, every name can be shown: only a list that is about so long may lack some. */
const LONG = 10_000;

/** Looks when it opens. `listed` says how many files the list has. */
export function UnshownFiles({ folder, listed }: { folder: string; listed: number }): ReactNode {
  const { t, locale } = useTranslation();
  const [listing, setListing] = useState<DriveListing | null>(null);
  const isAsked = isLocalContext() || listed >= LONG;
  useEffect(() => {
    const workspaceId = activeWorkspace.get()?.id;
    if (!workspaceId || !isAsked) return;
    const stop = new AbortController();
    const first = { scope: 'children', sort: 'name', dir: 'asc', offset: 0, limit: 1 };
    fetchDriveListing({ workspaceId, path: folder, ...first }, stop.signal).then(setListing, () => {});
    return () => stop.abort();
  }, [folder, isAsked]);
  const line = (key: string, counted: unknown): ReactNode => {
    const count = Number(counted) || 0;
    return count > 0 && <p className="db-unshown">{t(key, { count: count.toLocaleString(locale) })}</p>;
  };
  return (
    <>
      {line('drive.beyondList', listing?.beyond)}
      {line(`drive.unshown_${listing?.unshown === 1 ? 'one' : 'other'}`, listing?.unshown)}
    </>
  );
}
