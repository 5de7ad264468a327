// A list of the staff's: which records it has, and which page of them, stands in the address. Its rows are the service's own pages.
//
//   const list = useStaffList('jobs', (query, signal) => ask('GET /…', {}, { ...staffRequest, query, signal }));
//   <StaffList {...list} statuses={JOB_STATUSES} what="jobs">{(job) => <StaffRow … />}</StaffList>
import { type ReactNode, useEffect } from 'react';
import { LIST_PAGE, type ListPage, type ListQuery } from '#shared/service/partners/staff-lists.ts';
import { Filter } from '../../../admin/kit/filter.tsx';
import { isSignedOut } from '../../../admin/requests/admin-fetch.ts';
import { type UrlCodec, useUrlState } from '../../../admin/requests/url-state.ts';
import { namedOptions } from '../../../core/kit/controls/choice.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { Pager } from '../../../core/kit/table/pager.tsx';
import { apiErr } from '../../../core/service/api-err.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { type Answer, useAnswer } from '../../../core/service/use-answer.ts';
import { useSteadyRows } from '../../../core/staff/steady-rows.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { statusText } from '../../kit/status-badge.tsx';
import '../../../core/staff/staff.css';

export interface StaffListState<Row> extends Answer<ListPage<Row>> {
  /** Names what the list shows: with another filter or page it is another one. */
  question: string;
  status: string;
  page: number;
  setStatus(status: string): void;
  setPage(page: number): void;
}

/** Colleagues decide at the same time, and nobody is to be paid by two of them: what is open is read anew by itself. */
export const followed = { againMs: () => 15_000 };

/** `about` holds whatever else the question depends on. */
export function useStaffList<Row>(
  what: string,
  askFor: (query: ListQuery, signal: AbortSignal) => Promise<ListPage<Row>>,
  about = '',
): StaffListState<Row> {
  const [status, setStatus] = useUrlState('status', textCodec);
  const [page, setPage] = useUrlState('page', pageCodec, { push: true });
  const question = [what, status, page, about].join('\n');
  const query = { ...(status && { status }), page };
  const answer = useAnswer(`staff: ${what}`, question, (signal) => askFor(query, signal), apiErr, followed);
  const { isBusy, reason } = answer;
  useEffect(() => {
    if (!isBusy) isSignedOut.set(statusOf(reason) === 401);
  }, [isBusy, reason]);
  const choose = (next: string): void => {
    setPage(1);
    setStatus(next);
  };
  return { ...answer, question, status, page, setStatus: choose, setPage };
}

export interface StaffListProps<Row> extends StaffListState<Row> {
  /** What the records are called: "jobs". */
  what: string;
  statuses: readonly string[];
  /** Beside the filter. */
  aside?: ReactNode;
  children(row: Row): ReactNode;
}

export function StaffList<Row extends { id: string }>(props: StaffListProps<Row>): ReactNode {
  const { what, statuses, aside, children, question, answer, failure, again } = props;
  const { status, page, setStatus, setPage } = props;
  const { t } = useTranslation();
  const pages = Math.ceil((answer?.total ?? 0) / LIST_PAGE);
  return (
    <div className="pst-list">
      <div className="pst-bar">
        <Filter
          label="Status"
          options={namedOptions(statuses, statusText)}
          chosen={status}
          onChoose={setStatus}
        />
        {answer && <small>{answer.total.toLocaleString('en')} in all</small>}
        {aside}
      </div>
      {!answer && <Unread failure={failure} again={again} />}
      {!answer && !failure && <Skeleton h={320} r={10} />}
      {answer?.items.length === 0 && <EmptyNote title={`There are no ${what} here.`} />}
      {answer && answer.items.length > 0 && (
        <Rows key={question} what={what} items={answer.items}>
          {children}
        </Rows>
      )}
      {answer && <Unread failure={failure} again={again} />}
      {(pages > 1 || page > 1) && (
        <Pager page={page - 1} pages={pages} onPage={(next) => setPage(next + 1)} t={t} />
      )}
    </div>
  );
}

interface RowsProps<Row> {
  what: string;
  items: readonly Row[];
  children(row: Row): ReactNode;
}

function Rows<Row extends { id: string }>({ what, items, children }: RowsProps<Row>): ReactNode {
  const { rows, isThere, whileWithin } = useSteadyRows(items, ({ id }) => id);
  return (
    <ul className="pst-rows" aria-label={what} {...whileWithin}>
      {rows.map((row) => (
        <li key={row.id} inert={!isThere(row)}>
          {children(row)}
        </li>
      ))}
    </ul>
  );
}

/** Any text; nothing needs no place in the address. */
export const textCodec: UrlCodec<string> = { read: (text) => text ?? '', write: (text) => text || null };

const pageCodec: UrlCodec<number> = {
  read: (text) => Math.max(1, Math.trunc(Number(text)) || 1),
  write: (page) => (page > 1 ? String(page) : null),
};
