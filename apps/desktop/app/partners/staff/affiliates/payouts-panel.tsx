// What partners are paid, month by month.
import type { ReactNode } from 'react';
import { fmtMoney } from '../../../admin/kit/numbers.ts';
import { ask } from '../../../core/service/ask.ts';
import { StaffRow } from '../../../core/staff/staff-row.tsx';
import { StaffList, useStaffList } from '../list/staff-list.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { PayoutStatusBadge } from './badges.tsx';

/**
 * Lists payouts for staff to read, with the amount as the title, then the partner and the month,
 * and a badge for the status. Nothing can be opened or decided here, so the panel takes no props.
 */
const STATUSES = ['PENDING', 'COMPUTED', 'PAID', 'COMPLETED', 'CLAWED_BACK'];

export function PayoutsPanel(): ReactNode {
  const list = useStaffList('payouts', (query, signal) =>
    ask('GET /sys-admin/affiliates/payouts', {}, { ...staffRequest, query, signal }),
  );
  return (
    <StaffList {...list} what="payouts" statuses={STATUSES}>
      {({ partnerName, month, status, amountCents, currency }) => (
        <StaffRow
          title={fmtMoney(amountCents, currency)}
          facts={`${partnerName} · ${monthWords(month)}`}
          badge={<PayoutStatusBadge status={status} />}
        />
      )}
    </StaffList>
  );
}

/** "November 2026" */
function monthWords(month: string): string {
  // '2026-11' becomes midnight UTC on 1 November. The text has to be made in UTC too: in a zone
  // west of it that moment is still 31 October, and the wrong month would show.
  const day = new Date(`${month}-01T00:00:00Z`);
  return day.toLocaleDateString('en', { month: 'long', year: 'numeric', timeZone: 'UTC' });
}
