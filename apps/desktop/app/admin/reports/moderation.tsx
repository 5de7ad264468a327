// Workspaces, pages and comments that somebody, or the service itself, wants looked at.
import type { ReactNode } from 'react';
import type { ModerationRow } from '#shared/service/admin/reports.ts';
import { Filter } from '../kit/filter.tsx';
import { Pill } from '../kit/pieces.tsx';
import { SectionLink } from '../kit/section-link.tsx';
import { enumCodec, useUrlState } from '../requests/url-state.ts';
import { useReportList } from './report-list.tsx';
import { ReportTable } from './report-table.tsx';
import { moderationLink } from './row-links.ts';
import { ago } from './short-age.ts';
import { STATE_NAMES, STATE_TONES } from './ticket-words.ts';

const TYPES: Readonly<Record<ModerationRow['type'], string>> = {
  workspace: 'Workspace',
  page: 'Page',
  comment: 'Comment',
};

/**
 * Shown in place of a slug or path that the row lacks.
 */
const GONE = 'Not there any more';

const typeCodec = enumCodec(['', ...Object.keys(TYPES)], '');
const statusCodec = enumCodec(['', ...Object.keys(STATE_NAMES)], '');

/**
 * Type and status are kept in the address and only choose among the rows of the list; they aren't
 * part of the path given to useReportList. A row has to match both, and an empty choice matches
 * all.
 */
export function SysAdminModeration(): ReactNode {
  const [type, setType] = useUrlState('type', typeCodec);
  const [status, setStatus] = useUrlState('status', statusCodec);
  const list = useReportList<ModerationRow>('/api/v1/sys-admin/moderation');
  return (
    <ReportTable
      title="Moderation"
      list={list}
      wanted={(row) => (!type || row.type === type) && (!status || row.status === status)}
      filters={
        <>
          <Filter label="Type" options={TYPES} chosen={type} onChoose={setType} />
          <Filter label="Status" options={STATE_NAMES} chosen={status} onChoose={setStatus} />
        </>
      }
      columns={['Where', 'Type', 'Why', 'Status', 'Ticket', 'Age']}
      empty="There is nothing to look at."
    >
      {(row) => {
        // Without a link the place stays as plain text, so a row whose page or workspace is gone
        // can still be read and its ticket reached.
        const link = moderationLink(row);
        return (
          <>
            <td data-words="" dir="auto">
              {link ? <a href={link}>{placeOf(row)}</a> : placeOf(row)}
            </td>
            <td>{TYPES[row.type]}</td>
            <td>{row.why || '—'}</td>
            <td>
              <Pill tone={STATE_TONES[row.status]}>{STATE_NAMES[row.status]}</Pill>
            </td>
            <td>
              <SectionLink
                to={`/sys-admin/tickets?ticket=${encodeURIComponent(row.publicId)}`}
                needs="isSupport"
              >
                {row.publicId}
              </SectionLink>
            </td>
            <td>{ago(row.createdAt)}</td>
          </>
        );
      }}
    </ReportTable>
  );
}

/**
 * A workspace is named by its slug, a page by its own path, and a comment by the path of the page
 * it is on. Comment is simply what remains after the other two, so a fourth type has to be handled
 * before the last line.
 */
function placeOf(row: ModerationRow): string {
  if (row.type === 'workspace') return row.slug ?? GONE;
  return (row.type === 'page' ? row.filePath : row.pageFilePath) ?? GONE;
}
