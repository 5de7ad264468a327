// The head of a column of students: where it stands in the place that the list remembers.
import type { ReactNode } from 'react';
import { SortHead as KitSortHead } from '../../core/kit/table/sort-head.tsx';
import { type ListPlace, sortedBy } from './list-place.ts';

export interface SortHeadProps {
  id: string;
  label: ReactNode;
  /** Says more under the pointer than that one can sort by it. */
  tip?: string;
  isNumeric?: boolean;
  isStudent?: boolean;
  /** Marks the column of a question, which a printed report leaves out. */
  isQuestion?: boolean;
  place: ListPlace;
  onSort(change: Partial<ListPlace>): void;
}

export function SortHead(props: SortHeadProps): ReactNode {
  const { id, isNumeric = false, isStudent, isQuestion, place, onSort, ...shown } = props;
  const isActive = place.sort === id || (place.sort === null && isStudent === true);
  return (
    <KitSortHead
      {...shown}
      isNumeric={isNumeric}
      sorted={isActive ? place.dir : null}
      data-student={isStudent || undefined}
      data-lx-qcol={isQuestion ? '' : undefined}
      onSort={() => onSort(sortedBy({ ...place, sort: isActive ? id : place.sort }, id, isNumeric))}
    />
  );
}
