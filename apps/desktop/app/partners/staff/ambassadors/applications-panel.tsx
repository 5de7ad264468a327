// Who would like to be an ambassador.
import type { ReactNode } from 'react';
import { useUrlState } from '../../../admin/requests/url-state.ts';
import { ask } from '../../../core/service/ask.ts';
import { StaffRow } from '../../../core/staff/staff-row.tsx';
import { countryName } from '../../kit/countries.ts';
import { fmtDate } from '../../kit/fmt-date.ts';
import { StaffList, textCodec, useStaffList } from '../list/staff-list.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { Badge } from './badge.tsx';
import { OpenedApplication } from './opened-application.tsx';

/**
 * Lists ambassador applications and shows the opened one together with the list. A row writes its
 * id into the URL state 'open', and closing writes an empty text there. The pane is keyed by the
 * id, so no state carries over from one application to the next. After a change in the pane the
 * list is read again.
 */
const STATUSES = ['PENDING', 'CHANGES_REQUESTED', 'APPROVED', 'DECLINED'];

export function ApplicationsPanel(): ReactNode {
  // The empty text is falsy, which hides the pane and, through || undefined, leaves the data-open
  // attribute out.
  const [open, setOpen] = useUrlState('open', textCodec, { push: true });
  const list = useStaffList('ambassador applications', (query, signal) =>
    ask('GET /sys-admin/ambassadors/applications', {}, { ...staffRequest, query, signal }),
  );
  return (
    <div className="pst-board" data-open={open || undefined}>
      <StaffList {...list} what="applications" statuses={STATUSES}>
        {({ id, name, status, country, createdAt }) => (
          <StaffRow
            title={name}
            facts={`${countryName(country)} · ${fmtDate(createdAt)}`}
            badge={<Badge status={status} />}
            isOpen={id === open}
            onOpen={() => setOpen(id)}
          />
        )}
      </StaffList>
      {open && (
        <OpenedApplication key={open} application={open} onChanged={list.again} onClose={() => setOpen('')} />
      )}
    </div>
  );
}
