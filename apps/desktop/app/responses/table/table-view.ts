// How the person looks at the table of answers: its page, order and groups. It outlives the change to another tab.
import { createContext, useContext } from 'react';
import type { FilterField } from '../filters/fields.ts';

export interface TableView {
  page: number;
  /** What the page belongs to: with another filter, the list begins anew. */
  pageOf: string;
  pageSize: number;
  /** Null for the time of the answers. */
  sortBy: string | null;
  sortDir: 'asc' | 'desc';
  groupBy: string | null;
  /** The columns by their ids, once the person has moved one. */
  order: readonly string[];
}

export const PAGE_SIZES = [25, 50, 100];

export const FIRST_VIEW: TableView = {
  page: 0,
  pageOf: '',
  pageSize: 50,
  sortBy: null,
  sortDir: 'desc',
  groupBy: null,
  order: [],
};

export interface TableSharing {
  view: TableView;
  changeView(change: Partial<TableView>): void;
  /** Begins a condition on a column. */
  filterBy(field: FilterField): void;
}

export const TableContext = createContext<TableSharing | null>(null);

export function useTableView(): TableSharing {
  const shared = useContext(TableContext);
  if (!shared) throw new Error('The table of answers stands outside of its screen.');
  return shared;
}
