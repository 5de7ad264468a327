// What the staff's lists of reports have in common: they are asked for again by themselves, and no row moves while somebody is there.
import type { ReactNode } from 'react';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { type PolledFetch, usePolledFetch } from '../requests/polled-fetch.ts';
import '../../core/staff/staff.css';
import './reports.css';

const AGAIN_MS = 20_000;

export type ReportList<Row> = PolledFetch<{ items?: readonly Row[] }>;

/** `url` answers its rows as `items`. */
export function useReportList<Row>(url: string): ReportList<Row> {
  return usePolledFetch(url, AGAIN_MS);
}

export interface ReportRowsProps<Row> {
  list: ReportList<Row>;
  /** Leaves rows out. */
  wanted?(row: Row): boolean;
  /** Says that there is nothing. */
  empty: string;
  /** What is gone can't be pressed any more. */
  children(rows: readonly Row[], isGone: (row: Row) => boolean): ReactNode;
}

/** With what the list is asked by as its `key`. */
export function ReportRows<Row extends { publicId: string }>(props: ReportRowsProps<Row>): ReactNode {
  const { list, wanted = () => true, empty, children } = props;
  const items = list.data?.items ?? [];
  const { rows, isThere, whileWithin } = useSteadyRows(items.filter(wanted), ({ publicId }) => publicId);
  if (!list.data) return list.loading && <Skeleton h={320} r={10} />;
  if (rows.length === 0) return <EmptyNote title={empty} />;
  return <div {...whileWithin}>{children(rows, (row) => !isThere(row))}</div>;
}
