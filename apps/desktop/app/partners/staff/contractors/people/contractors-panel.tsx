// Whoever works for us, and their next jobs.
import { type ReactNode, useState } from 'react';
import type { ContractorRow } from '#shared/service/partners/contractor-staff.ts';
import { pushAddress } from '../../../../core/address/address-bar.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { showConfirmOverlay, showToast } from '../../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../../core/service/api-err.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { StaffRow } from '../../../../core/staff/staff-row.tsx';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { StaffList, useStaffList } from '../../list/staff-list.tsx';
import { orReadAnew, staffRequest } from '../../list/staff-requests.ts';
import { AssignToContractor } from '../jobs/assign-to-contractor.tsx';
import { moneyWords } from '../money-words.ts';

/**
 * Lists contractors and lets staff assign, revoke and reinstate. Each change ends by reading the
 * list anew, since the buttons take their state from the row's status and not from anything
 * remembered here.
 */
export function ContractorsPanel(): ReactNode {
  const list = useStaffList('contractors', (query, signal) =>
    ask('GET /sys-admin/contractors/contractors', {}, { ...staffRequest, query, signal }),
  );
  // The row as it was when "Assign jobs" was pressed; a reread of the list doesn't replace it
  // while the dialog is open.
  const [assigned, setAssigned] = useState<ContractorRow | null>(null);
  // Both directions share this action, so a revocation under way also marks "Reinstate" as
  // disabled, in every row.
  const acting = useAction(
    'staff: revoke or reinstate a contractor',
    async (contractor: string, action: 'revoke' | 'reinstate') => {
      // `as const` keeps the type a union of the two exact routes; a plain string would lose which
      // ones are meant. Only the action is put in here, while `:contractor` is filled from the
      // parameters of `ask`.
      const route = `POST /sys-admin/contractors/contractors/:contractor/${action}` as const;
      // The success notice and the second reading are reached only if this doesn't throw.
      await orReadAnew(ask(route, { contractor }, { ...staffRequest, body: {} }), list.again);
      showToast(action === 'revoke' ? 'Revoked.' : 'Reinstated.', { kind: 'success' });
      void list.again();
    },
    apiErr,
    { inNotice: true },
  );
  // Revoking goes through here to be confirmed, whereas reinstating runs at once. Declining the
  // question sends nothing. Only the id goes on to the action; the name serves the title.
  const confirmRevoke = async ({ id, displayName }: ContractorRow): Promise<void> => {
    const question = { title: `Revoke ${displayName}?`, confirmLabel: 'Revoke', danger: true };
    if (await showConfirmOverlay('They keep their history but get no new work.', question))
      void acting.run(id, 'revoke');
  };
  // `aria-disabled` only announces the state: the button can still be focused and pressed. That is
  // why the handlers of "Assign jobs", "Revoke" and "Reinstate" test the status themselves before
  // they do anything.
  return (
    <>
      <StaffList {...list} what="contractors" statuses={['ACTIVE', 'REVOKED']}>
        {(contractor) => (
          <StaffRow
            title={contractor.displayName}
            facts={factsOf(contractor)}
            badge={<StatusPill status={contractor.status} />}
            end={
              <>
                <Button
                  onClick={() => pushAddress(`${location.pathname}?view=tasks&contractor=${contractor.id}`)}
                >
                  Tasks
                </Button>
                <Button
                  aria-disabled={contractor.status !== 'ACTIVE'}
                  onClick={() => contractor.status === 'ACTIVE' && setAssigned(contractor)}
                >
                  Assign jobs
                </Button>
                {/* Both keep their places: "Reinstate" doesn't ask, and a colleague may have revoked them meanwhile. */}
                <Button
                  aria-disabled={acting.isBusy || contractor.status !== 'ACTIVE'}
                  onClick={() =>
                    !acting.isBusy && contractor.status === 'ACTIVE' && void confirmRevoke(contractor)
                  }
                >
                  Revoke
                </Button>
                <Button
                  aria-disabled={acting.isBusy || contractor.status !== 'REVOKED'}
                  onClick={() => contractor.status === 'REVOKED' && void acting.run(contractor.id, 'reinstate')}
                >
                  Reinstate
                </Button>
              </>
            }
          />
        )}
      </StaffList>
      {assigned && (
        <AssignToContractor
          key={assigned.id}
          contractor={assigned}
          onClose={() => setAssigned(null)}
          onAssigned={() => {
            // Closes the dialog first and rereads without waiting, so that the row's task counts
            // and sums catch up by themselves.
            setAssigned(null);
            void list.again();
          }}
        />
      )}
    </>
  );
}

/**
 * With `doneCount` 3 and `taskCount` 5 the row says "3 of 5 tasks done". Nothing is filtered out
 * here: a contractor who is owed nothing still shows a zero amount. Each sum may name several
 * currencies.
 */
function factsOf({ contactEmail, taskCount, doneCount, owed, paid }: ContractorRow): string {
  return [
    contactEmail,
    `${doneCount} of ${taskCount} tasks done`,
    `${moneyWords(owed)} to pay`,
    `${moneyWords(paid)} paid`,
  ].join(' · ');
}
