// How many files of a folder the list doesn't show: because of their names, because they are too many, or because they only serve pages.
// Without a word, a folder that holds only such files would look empty, and be deleted.
import { type ReactNode, useEffect, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { fetchDriveListing } from '../model/drive-listing.ts';
import { visibleChildren } from '../model/visible-files.ts';

/** Elsewhere than on this computer, every name can be shown: only a list that is about so long may lack some. */
const LONG = 10_000;

interface UnshownFilesProps {
  folder: string;
  /** How many files the list has. */
  listed: number;
  /** Somebody else shares the folder: its workspace isn't the one that is open. */
  isShared?: boolean;
  /** The list has also those that belong to pages. */
  showAll?: boolean;
  /** How many of those there are where nothing else is. */
  forPages?: number;
}

/** Looks when it opens. */
export function UnshownFiles({
  folder,
  listed,
  isShared = false,
  showAll = false,
  forPages = 0,
}: UnshownFilesProps): ReactNode {
  const { t, locale } = useTranslation();
  const [listing, setListing] = useState<{ beyond?: unknown; unshown?: unknown } | null>(null);
  const isAsked = (isLocalContext() && !isShared) || listed >= LONG;
  useEffect(() => {
    const workspaceId = activeWorkspace.get()?.id;
    if (!workspaceId || !isAsked) return;
    const stop = new AbortController();
    if (isShared) {
      const whole = ask('GET /dirs/*', { rest: folder }, { query: { whole: 1 }, signal: stop.signal });
      whole.then(
        ({ tree }) => setListing({ beyond: visibleChildren(tree, showAll).length - listed }),
        () => {},
      );
      return () => stop.abort();
    }
    const first = { scope: 'children', sort: 'name', dir: 'asc', offset: 0, limit: 1 };
    fetchDriveListing({ workspaceId, path: folder, ...first }, stop.signal).then(
      (answer) => answer && setListing({ beyond: answer.beyond, unshown: answer.unshown }),
      () => {},
    );
    return () => stop.abort();
  }, [folder, isAsked, isShared, showAll, listed]);
  const line = (key: string, counted: unknown): ReactNode => {
    const count = Number(counted) || 0;
    return count > 0 && <p className="db-unshown">{t(key, { count: count.toLocaleString(locale) })}</p>;
  };
  return (
    <>
      {line('drive.forPages', forPages)}
      {line('drive.beyondList', listing?.beyond)}
      {line(`drive.unshown_${listing?.unshown === 1 ? 'one' : 'other'}`, listing?.unshown)}
    </>
  );
}
