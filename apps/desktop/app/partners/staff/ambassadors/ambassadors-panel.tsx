// Whoever was accepted, with how much they have done.
import type { ReactNode } from 'react';
import { ask } from '../../../core/service/ask.ts';
import { StaffRow } from '../../../core/staff/staff-row.tsx';
import { countryName } from '../../kit/countries.ts';
import { englishDate } from '../../kit/fmt-date.ts';
import { StaffList, useStaffList } from '../list/staff-list.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { PartnerActions } from '../section/partner-actions.tsx';
import { Badge } from './badge.tsx';

/**
 * Lists ambassadors with their country, their start and the number of their verified activities,
 * and lets staff act on one from its row. PartnerActions sends its action through act, and once it
 * reports that it is done, the list is read again. No one else is told, as the panel takes no
 * props.
 */
const STATUSES = ['ACTIVE', 'AT_RISK', 'GRADUATED', 'SUSPENDED', 'REVOKED'];

export function AmbassadorsPanel(): ReactNode {
  const list = useStaffList('ambassadors', (query, signal) =>
    ask('GET /sys-admin/ambassadors/ambassadors', {}, { ...staffRequest, query, signal }),
  );
  return (
    <StaffList {...list} what="ambassadors" statuses={STATUSES}>
      {({ id, name, status, country, since, activityCount }) => (
        <StaffRow
          title={name}
          facts={`${countryName(country)} · since ${englishDate(since)} · ${activityCount} verified`}
          badge={<Badge status={status} />}
          end={
            <PartnerActions
              name={name}
              status={status}
              act={(action) => {
                // The names after the colons must match the keys passed to ask: ambassador takes
                // the row's id, action whatever PartnerActions hands in.
                const route = 'POST /sys-admin/ambassadors/ambassadors/:ambassador/:action';
                return ask(route, { ambassador: id, action }, staffRequest);
              }}
              onDone={list.again}
            />
          }
        />
      )}
    </StaffList>
  );
}
