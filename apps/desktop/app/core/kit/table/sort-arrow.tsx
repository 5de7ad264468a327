// How a column is sorted: an arrow that turns, and a faint mark while it isn't.
import { ArrowUp, ChevronsUpDown } from 'lucide-react';
import type { ReactNode } from 'react';
import './table.css';

export type Sorted = 'asc' | 'desc' | null;

export function SortArrow({ sorted }: { sorted: Sorted }): ReactNode {
  return (
    <span className="ds-sort" data-sorted={sorted ?? undefined} aria-hidden="true">
      {sorted ? <ArrowUp size={14} /> : <ChevronsUpDown size={14} />}
    </span>
  );
}

export function ariaSort(sorted: Sorted): 'ascending' | 'descending' | 'none' {
  return sorted === 'asc' ? 'ascending' : sorted === 'desc' ? 'descending' : 'none';
}
