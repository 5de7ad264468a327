// The head of a column that its list can be sorted by.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { ariaSort, SortArrow } from '../table/sort-arrow.tsx';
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
  const { id, label, tip, isNumeric = false, isStudent, isQuestion, place, onSort } = props;
  const { t } = useTranslation();
  const isActive = place.sort === id || (place.sort === null && isStudent === true);
  const state = isActive ? place.dir : null;
  return (
    <th
      scope="col"
      aria-sort={ariaSort(state)}
      data-numeric={isNumeric || undefined}
      data-student={isStudent || undefined}
      data-lx-qcol={isQuestion ? '' : undefined}
    >
      <button
        type="button"
        title={tip ? `${t('publish.sortBy')} ${tip}` : t('publish.sortBy')}
        onClick={() => onSort(sortedBy({ ...place, sort: isActive ? id : place.sort }, id, isNumeric))}
      >
        {isNumeric && <SortArrow sorted={state} />}
        <span dir="auto">{label}</span>
        {!isNumeric && <SortArrow sorted={state} />}
      </button>
    </th>
  );
}
