// A page that was made while its maker waited at the empty create view is shown there, with a card that leads into it. Whoever is
// somewhere else, or has begun another request, hears of it by a notice.
import { useEffect, useState } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { recallStreamRequest } from '../../create/composer/request-recall.ts';

export interface ArrivedPage {
  path: string;
  html: string;
}

let show: ((page: ArrivedPage) => void) | null = null;

/** False when nobody waits for it: then it has to be offered in another way. */
export async function showArrived(path: string): Promise<boolean> {
  const isWaitedFor = () => show !== null && recallStreamRequest() === null;
  if (!isWaitedFor() || !isHtmlName(path)) return false;
  const read = await window.veskarune.readFile(path).catch(() => null);
  if (!read?.content || !isWaitedFor()) return false;
  const { standingAt } = await import('../../drive/history/version-view.tsx');
  show?.({ path, html: standingAt(path, read.content) });
  return true;
}

/** For the create view. */
export function useArrivedPage(): ArrivedPage | null {
  const [page, setPage] = useState<ArrivedPage | null>(null);
  useEffect(() => {
    show = setPage;
    return () => {
      if (show === setPage) show = null;
    };
  }, []);
  return page;
}
