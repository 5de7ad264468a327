// The head of a column that its table can be sorted by.
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from '../../words/provider.tsx';
import { ariaSort, SortArrow, type Sorted } from './sort-arrow.tsx';
import './table.css';

export interface SortHeadProps extends Omit<ComponentProps<'th'>, 'onClick' | 'title'> {
  label: ReactNode;
  sorted: Sorted;
  /** Says more under the pointer than that one can sort by it. */
  tip?: string;
  isNumeric?: boolean;
  onSort(): void;
}

export function SortHead(props: SortHeadProps): ReactNode {
  const { label, sorted, tip, isNumeric = false, onSort, ...attributes } = props;
  const { t } = useTranslation();
  const arrow = <SortArrow sorted={sorted} />;
  return (
    <th scope="col" aria-sort={ariaSort(sorted)} data-numeric={isNumeric || undefined} {...attributes}>
      <button
        type="button"
        title={tip ? `${t('publish.sortBy')} ${tip}` : t('publish.sortBy')}
        onClick={onSort}
      >
        {isNumeric && arrow}
        <span dir="auto">{label}</span>
        {!isNumeric && arrow}
      </button>
    </th>
  );
}
