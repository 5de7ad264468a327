// What the companion of this window shows.
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { CompanionView } from './view.ts';
import { isWebOwner, retainWebCompanion } from './web-companion.ts';

/** Null where another mark shows it, and before the first view. Of a look, the seconds that it takes are left out. */
export function useWebLive(host: TeammateHost): CompanionView | null {
  const [view, setView] = useState<CompanionView | null>(null);
  useEffect(() => {
    if (!isWebOwner(host)) return;
    const { companion, release } = retainWebCompanion(host);
    let shown: string | null = null;
    const off = companion.subscribe((next) => {
      const now = drawnOf(next);
      if (now === shown) return;
      const isFirst = shown === null;
      shown = now;
      // A tab in the background draws late: its mark is there for just that time.
      if (isFirst) setView(next);
      else flushSync(() => setView(next));
    });
    return () => {
      off();
      release();
    };
  }, [host]);
  return view;
}

function drawnOf({ icon, title, badge }: CompanionView): string {
  return JSON.stringify([icon, title?.kind === 'looking' ? title.kind : title, badge]);
}
