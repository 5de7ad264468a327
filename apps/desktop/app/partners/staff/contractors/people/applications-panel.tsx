// Who asks for paid work.
import type { ReactNode } from 'react';
import { useUrlState } from '../../../../admin/requests/url-state.ts';
import { ask } from '../../../../core/service/ask.ts';
import { StaffRow } from '../../../../core/staff/staff-row.tsx';
import { countryName } from '../../../kit/countries.ts';
import { fmtDate } from '../../../kit/fmt-date.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { StaffList, textCodec, useStaffList } from '../../list/staff-list.tsx';
import { staffRequest } from '../../list/staff-requests.ts';
import { OpenedApplication } from './opened-application.tsx';

const STATUSES = ['PENDING', 'CHANGES_REQUESTED', 'APPROVED', 'DECLINED'];

/**
 * The pane is keyed by the application's id, so choosing another one mounts it afresh and nothing
 * held in it carries over. After a change it calls `list.again`, which keeps the row's badge in
 * step.
 */
export function ApplicationsPanel(): ReactNode {
  // The id of the open application lives in the URL state, not in the component. An empty string
  // means that none is open, which is what closing sets.
  const [open, setOpen] = useUrlState('open', textCodec, { push: true });
  const list = useStaffList('applications', (query, signal) =>
    ask('GET /sys-admin/contractors/applications', {}, { ...staffRequest, query, signal }),
  );
  // An undefined value makes React leave the attribute out; an empty string would still render it,
  // and a style that looks for its presence would match.
  return (
    <div className="pst-board" data-open={open || undefined}>
      <StaffList {...list} what="applications" statuses={STATUSES}>
        {({ id, name, status, occupation, country, createdAt, jobTitle }) => (
          <StaffRow
            title={name}
            facts={[occupation, countryName(country), fmtDate(createdAt), jobTitle].filter(Boolean).join(' · ')}
            badge={<StatusPill status={status} />}
            isOpen={id === open}
            onOpen={() => setOpen(id)}
          />
        )}
      </StaffList>
      {open && (
        <OpenedApplication key={open} applicationId={open} onChanged={list.again} onClose={() => setOpen('')} />
      )}
    </div>
  );
}
