// What ambassadors say that they have done. Staff look at each, and count it or don't.
import type { ReactNode } from 'react';
import type { ActivityRow } from '#shared/service/partners/ambassadors.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { apiErr } from '../../../core/service/api-err.ts';
import { ask } from '../../../core/service/ask.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { StaffRow } from '../../../core/staff/staff-row.tsx';
import { normalizeProfileUrl } from '../../form/normalize-profile-url.ts';
import { fmtDate } from '../../kit/fmt-date.ts';
import { StaffList, useStaffList } from '../list/staff-list.tsx';
import { orReadAnew, staffRequest } from '../list/staff-requests.ts';
import { TYPE_LABEL } from './activity-types.ts';
import { Badge } from './badge.tsx';

/**
 * Lists what ambassadors report and lets staff verify or reject it from the row. The two buttons
 * are there only while an activity is SUBMITTED, and both go through one action that posts the
 * decision and then reads the list again. Facts puts together the words of a row, with a link
 * where there is a usable address.
 */
const STATUSES = ['SUBMITTED', 'VERIFIED', 'REJECTED'];

export function ActivitiesPanel(): ReactNode {
  const list = useStaffList('ambassador activities', (query, signal) =>
    ask('GET /sys-admin/ambassadors/activities', {}, { ...staffRequest, query, signal }),
  );
  // One action serves the whole panel, so while a decision runs the buttons of all rows are
  // disabled, not just those of the row that was pressed.
  const decide = useAction(
    'staff: look at an activity',
    async (activity: string, action: 'verify' | 'reject') => {
      const route = 'POST /sys-admin/ambassadors/activities/:activity/:action';
      // Awaited before the list is read again on the next line: read at the same time, the list
      // could still bring the activity back as SUBMITTED.
      await orReadAnew(ask(route, { activity, action }, staffRequest), list.again);
      void list.again();
    },
    apiErr,
    { inNotice: true },
  );
  return (
    <StaffList {...list} what="activities" statuses={STATUSES}>
      {(activity) => (
        <StaffRow
          title={activity.title}
          facts={<Facts {...activity} />}
          badge={<Badge status={activity.status} />}
          end={
            activity.status === 'SUBMITTED' && (
              <>
                <Button disabled={decide.isBusy} onClick={() => void decide.run(activity.id, 'verify')}>
                  Verify
                </Button>
                <Button disabled={decide.isBusy} onClick={() => void decide.run(activity.id, 'reject')}>
                  Reject
                </Button>
              </>
            )
          }
        />
      )}
    </StaffList>
  );
}

function Facts({ type, ambassadorName, createdAt, url }: ActivityRow): ReactNode {
  // Without a url, or when normalizing yields nothing, there is no link, and the dot before it is
  // left out as well.
  const address = url && normalizeProfileUrl(url);
  return (
    <>
      {TYPE_LABEL[type]} · {ambassadorName} · {fmtDate(createdAt)}
      {address && (
        <>
          {' · '}
          <a href={address} target="_blank" rel="noopener noreferrer">
            Look at it
          </a>
        </>
      )}
    </>
  );
}
