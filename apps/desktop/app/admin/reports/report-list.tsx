// What the staff's lists of reports have in common: they are asked for again by themselves, and what is new waits above them.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { type Answer, useAnswer } from '../../core/service/use-answer.ts';
import { type HeldRows, useHeldRows } from '../kit/held-rows.ts';
import { api } from '../requests/api.ts';
import '../../core/staff/staff.css';
import './reports.css';

const AGAIN_MS = 20_000;

export interface ReportList<Row> extends HeldRows<Row>, Pick<Answer<unknown>, 'failure'> {
  /** Shows the list as it is now on the service, also what a change has taken off it. */
  load(): Promise<void>;
}

/** `url` answers its rows as `items`. */
export function useReportList<Row extends { publicId: string }>(url: string): ReportList<Row> {
  const list = useAnswer(
    'reports',
    url,
    (signal) => api<{ items?: Row[] }>('GET', url, undefined, signal),
    apiErr,
    { againMs: () => AGAIN_MS },
  );
  const held = useHeldRows<Row>(url, list.answer && (list.answer.items ?? NONE), idOf);
  const load = async (): Promise<void> => {
    await list.again();
    held.takeIn();
  };
  return { ...held, failure: list.failure, load };
}

const NONE: readonly never[] = [];
const idOf = ({ publicId }: { publicId: string }): string => publicId;

export interface ReportListFrameProps<Row> {
  list: ReportList<Row>;
  /** Says that there is nothing. */
  empty: string;
  children(rows: readonly Row[]): ReactNode;
}

export function ReportListFrame<Row>({ list, empty, children }: ReportListFrameProps<Row>): ReactNode {
  const { rows, waiting, takeIn, failure, load } = list;
  return (
    <>
      <Unread failure={failure} again={load} />
      {waiting > 0 && (
        <Button look="outline" onClick={takeIn}>
          {waiting} new
        </Button>
      )}
      {!rows && !failure && <Skeleton h={320} r={10} />}
      {rows?.length === 0 && <EmptyNote title={empty} />}
      {rows && rows.length > 0 && children(rows)}
    </>
  );
}

export interface FilterProps {
  name: string;
  value: string;
  /** By their values; the empty one is everything. */
  options: Readonly<Record<string, string>>;
  onChange(value: string): void;
}

export function Filter({ name, value, options, onChange }: FilterProps): ReactNode {
  return (
    <label className="ds-choice">
      {name}
      <select aria-label={name} value={value} onChange={({ target }) => onChange(target.value)}>
        <option value="">All</option>
        {Object.entries(options).map(([one, label]) => (
          <option key={one} value={one}>
            {label}
          </option>
        ))}
      </select>
    </label>
  );
}
