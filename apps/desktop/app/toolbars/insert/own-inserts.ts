// The menus over a page have what the insert toolbar offers by itself.
import { useEffect, useLayoutEffect, useRef } from 'react';
import { pressSoon } from '../../core/host/lazy-named.ts';
import { type OwnInsert, ownInserts } from '../../editor/menus/own-inserts.ts';
import type { MoreInsert } from './more-menu.tsx';

/** The page's own commands have the others. */
const LABELS = {
  qr: 'insert.label.qr',
  gallery: 'toolbar.pageGallery',
  booking: 'toolbar.bookings',
  liveData: 'toolbar.liveData',
} as const satisfies Partial<Record<MoreInsert, string>>;

type Own = keyof typeof LABELS;

/**
 * Publishes the offered inserts to the menus for as long as the calling component is mounted.
 */
export function useOwnInserts(
  offered: ReadonlySet<MoreInsert>,
  chooseExplainer: (() => void) | undefined,
  pick: (name: Own) => void,
): void {
  // The published entries call through this ref, so they reach the newest callbacks without being
  // published again on each render.
  const latest = useRef({ chooseExplainer, pick });
  useLayoutEffect(() => {
    latest.current = { chooseExplainer, pick };
  });
  // The toolbar builds a new set on each render. A string such as "qr booking" compares by value,
  // so the effect runs only when the offer changes.
  const names = (Object.keys(LABELS) as Own[]).filter((name) => offered.has(name)).join(' ');
  const hasExplainers = chooseExplainer !== undefined;
  useEffect(() => {
    // The menu, or the search, gives the keyboard back first.
    const later = (call: () => void) => () => pressSoon(call);
    // Splitting an empty string would give one empty name.
    const own = names ? (names.split(' ') as Own[]) : [];
    const inserts: OwnInsert[] = own.map((name) => ({
      name,
      label: LABELS[name],
      call: later(() => latest.current.pick(name)),
    }));
    if (hasExplainers)
      inserts.push({
        name: 'explainer',
        label: 'motionInsert.palette',
        call: later(() => latest.current.chooseExplainer?.()),
      });
    ownInserts.set(inserts);
    // Without this the menus would keep entries whose toolbar is gone.
    return () => ownInserts.set([]);
  }, [names, hasExplainers]);
}
