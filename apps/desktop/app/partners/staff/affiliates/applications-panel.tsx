// Who would like to be a partner.
import type { ReactNode } from 'react';
import { useUrlState } from '../../../admin/requests/url-state.ts';
import { ask } from '../../../core/service/ask.ts';
import { StaffRow } from '../../../core/staff/staff-row.tsx';
import { countryName } from '../../kit/countries.ts';
import { fmtDate } from '../../kit/fmt-date.ts';
import { StaffList, textCodec, useStaffList } from '../list/staff-list.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import type { PanelProps } from '../section/staff-section.tsx';
import { AppStatusBadge } from './badges.tsx';
import { kindWords } from './kind-words.ts';
import { OpenedApplication } from './opened-application.tsx';

/**
 * Lists affiliate applications for staff and shows the opened one together with the list. The id
 * of the opened one is kept in the URL state under 'open', and the marked row, the board's
 * data-open and the pane all follow that one value. The pane is keyed by the id, so another
 * application starts with a new pane.
 */
const STATUSES = ['PENDING', 'CHANGES_REQUESTED', 'APPROVED', 'DECLINED', 'REVOKED'];

export function ApplicationsPanel({ onChanged }: PanelProps): ReactNode {
  // Empty text means that nothing is open: the pane isn't rendered, and || undefined keeps
  // data-open off the element.
  const [open, setOpen] = useUrlState('open', textCodec, { push: true });
  const list = useStaffList('affiliate applications', (query, signal) =>
    ask('GET /sys-admin/affiliates/applications', {}, { ...staffRequest, query, signal }),
  );
  return (
    <div className="pst-board" data-open={open || undefined}>
      <StaffList {...list} what="applications" statuses={STATUSES}>
        {({ id, name, status, country, createdAt, ...kind }) => (
          <StaffRow
            title={name}
            facts={[kindWords(kind), countryName(country), fmtDate(createdAt)].join(' · ')}
            badge={<AppStatusBadge status={status} />}
            isOpen={id === open}
            onOpen={() => setOpen(id)}
          />
        )}
      </StaffList>
      {open && (
        <OpenedApplication
          key={open}
          application={open}
          onChanged={() => {
            // Not awaited, so the section hears of the change at once, while the list is still
            // being read.
            void list.again();
            onChanged();
          }}
          onClose={() => setOpen('')}
        />
      )}
    </div>
  );
}
