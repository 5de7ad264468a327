// How the items of the drive are shown: as a list, as cards or as a map, in which order, and whether hidden files are among
// them.

import { type RefObject, useState } from 'react';
import type { SortKey } from '../../model/listings.ts';
import { flip, keepSort, readSort, type SortChoice } from '../sort-choice.ts';
import { keepView, readView, type ViewMode } from './view-switch.tsx';

export interface Arrangement {
  view: ViewMode;
  mapAllowed: boolean;
  sort: SortChoice;
  showAll: boolean;
  onView(view: ViewMode): void;
  onSort(key: SortKey): void;
  onShowAll(showAll: boolean): void;
}

/** Another order is read from its beginning: `scroller` holds the items. */
export function useArrangement(mapAllowed: boolean, scroller: RefObject<HTMLElement | null>): Arrangement {
  const [sort, setSort] = useState(readSort);
  const [chosenView, setView] = useState<ViewMode>(readView);
  const [showAll, setShowAll] = useState(false);
  return {
    view: chosenView === 'map' && !mapAllowed ? 'list' : chosenView,
    mapAllowed,
    sort,
    showAll,
    onView(mode) {
      setView(mode);
      keepView(mode);
    },
    onSort(key) {
      const next = flip(sort, key);
      setSort(next);
      keepSort(next);
      scroller.current?.scrollTo({ top: 0 });
    },
    onShowAll: setShowAll,
  };
}
