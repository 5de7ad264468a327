// What people ask support, and the comments that they report.
import type { ReactNode } from 'react';
import type { SupportRow } from '#shared/service/admin/reports.ts';
import { TICKET_CATEGORIES } from '#shared/service/support.ts';
import { Filter } from '../kit/filter.tsx';
import { Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { enumCodec, useUrlState } from '../requests/url-state.ts';
import { useReportList } from './report-list.tsx';
import { ReportTable } from './report-table.tsx';
import { commentDeepLink } from './row-links.ts';
import { ago } from './short-age.ts';

/**
 * Shows the support list as a table with two filters, whose choices are kept in the address. The
 * server is asked for one list without them: `wanted` compares each row in the browser, so a new
 * choice needs no new request. The labels of both filters are also what the cells show.
 */
const STATUSES: Readonly<Record<SupportRow['status'], string>> = {
  open: 'Open',
  waiting: 'Waiting for the person',
  resolved: 'Resolved',
  closed: 'Closed',
};
const TONES: Readonly<Record<SupportRow['status'], Tone>> = {
  open: 'warn',
  waiting: 'info',
  resolved: 'good',
  closed: 'muted',
};
/**
 * Runs while the module loads, which works because `nameOf` is a hoisted function declaration.
 * 'comment' is added by hand so that rows about reported comments get a label and a filter, too.
 */
const CATEGORIES = Object.fromEntries([...TICKET_CATEGORIES, 'comment'].map((one) => [one, nameOf(one)]));

const statusCodec = enumCodec(['', ...Object.keys(STATUSES)], '');
const categoryCodec = enumCodec(['', ...Object.keys(CATEGORIES)], '');

export function SysAdminSupport(): ReactNode {
  const [status, setStatus] = useUrlState('status', statusCodec);
  const [category, setCategory] = useUrlState('category', categoryCodec);
  const list = useReportList<SupportRow>('/api/v1/sys-admin/support');
  return (
    <ReportTable
      title="Support"
      list={list}
      wanted={(row) => (!status || row.status === status) && (!category || row.category === category)}
      filters={
        <>
          <Filter label="Status" options={STATUSES} chosen={status} onChoose={setStatus} />
          <Filter label="About" options={CATEGORIES} chosen={category} onChoose={setCategory} />
        </>
      }
      columns={['Subject', 'Status', 'About', 'From', 'Age']}
      empty="Nobody has asked anything here."
    >
      {(row) => {
        const comment = commentDeepLink(row);
        // A row about a comment has no support page to fall back to: without a link of its own its
        // subject stays plain text. With `publicId` T-7, another category leads to /support/T-7.
        const link = comment ?? (row.category === 'comment' ? null : `/support/${row.publicId}`);
        return (
          <>
            <td data-words="" dir="auto">
              {link ? <a href={link}>{row.subject || '—'}</a> : row.subject || '—'}
            </td>
            <td>
              <Pill tone={TONES[row.status]}>{STATUSES[row.status]}</Pill>
            </td>
            <td>{CATEGORIES[row.category] ?? row.category}</td>
            <td>{row.from ?? '—'}</td>
            <td>{ago(row.createdAt)}</td>
          </>
        );
      }}
    </ReportTable>
  );
}

/**
 * 'comment' becomes 'Comment'. The category needs at least one character, as `category[0]` is
 * taken to be there.
 */
function nameOf(category: string): string {
  return category[0]!.toUpperCase() + category.slice(1);
}
