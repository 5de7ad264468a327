// Where a person is in a sorted list of students. Whatever narrows the list leads back to its first page.
import { useState } from 'react';
import type { ResponsesReading } from '../screen/reading.ts';

export interface ListPlace {
  page: number;
  sort: string | null;
  dir: 'asc' | 'desc';
  search: string;
  needsReview: boolean;
  group: string;
}

export const PAGE_SIZE = 50;
const FIRST: ListPlace = { page: 0, sort: null, dir: 'asc', search: '', needsReview: false, group: '' };

export function useListPlace({
  address,
}: Pick<ResponsesReading, 'address'>): [ListPlace, (change: Partial<ListPlace>) => void] {
  const [{ place, of }, setPlace] = useState({ place: FIRST, of: address });
  const shown = of === address ? place : { ...place, page: 0 };
  return [shown, (change) => setPlace({ place: { ...shown, page: 0, ...change }, of: address })];
}

/** The same column turns round; another one begins with the best scores, or at A. */
export function sortedBy({ sort, dir }: ListPlace, column: string, isNumeric: boolean): Partial<ListPlace> {
  if (sort === column) return { dir: dir === 'asc' ? 'desc' : 'asc' };
  return { sort: column, dir: isNumeric ? 'desc' : 'asc' };
}
