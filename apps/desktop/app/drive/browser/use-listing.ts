// The items of a destination, narrowed and in order. A very large folder is worked out between frames.
import { useCallback } from 'react';
import type { DriveItem } from '../model/drive-item.ts';
import { sorted, useSliced } from '../model/in-slices.ts';
import { itemOrder } from '../model/listings.ts';
import { type DestinationQuery, hasOwnOrder, listingDestination } from './destination-listing.ts';
import { type Filters, filtered } from './filters.ts';
import type { SortChoice } from './sort-choice.ts';

export interface Listing {
  /** Before the filters. */
  listed: DriveItem[];
  ordered: DriveItem[];
  /** Meanwhile the items are those that this place showed last, or none. */
  isWorking: boolean;
}

const NOTHING = { listed: [], ordered: [] };

export function useListing(query: DestinationQuery, filters: Filters, sort: SortChoice): Listing {
  const { dest, folderPath, input, recentPaths, starredPaths } = query;
  const place = `${input.wsSlug}:${dest}:${folderPath ?? ''}`;
  const { value, isStale } = useSliced(
    useCallback(
      function* () {
        const listed = yield* listingDestination({ dest, folderPath, input, recentPaths, starredPaths });
        const narrowed = filtered(listed, filters, input);
        const keepsOrder = hasOwnOrder(dest) && !sort.picked;
        const ordered = keepsOrder ? narrowed : yield* sorted(narrowed, itemOrder(sort.key, sort.direction));
        return { place, listed, ordered };
      },
      [place, dest, folderPath, input, recentPaths, starredPaths, filters, sort],
    ),
  );
  return { ...(value?.place === place ? value : NOTHING), isWorking: isStale };
}
