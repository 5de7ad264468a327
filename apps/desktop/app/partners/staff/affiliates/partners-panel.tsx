// Whoever was accepted, with what they have brought and earned.
import type { ReactNode } from 'react';
import type { AffiliatePartnerRow } from '#shared/service/partners/affiliates.ts';
import { ask } from '../../../core/service/ask.ts';
import { StaffRow } from '../../../core/staff/staff-row.tsx';
import { moneyWords } from '../contractors/money-words.ts';
import { StaffList, useStaffList } from '../list/staff-list.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { PartnerActions } from '../section/partner-actions.tsx';
import type { PanelProps } from '../section/staff-section.tsx';
import { PartnerStatusBadge } from './badges.tsx';

/**
 * Lists partners with their figures and lets staff act on one from its row. PartnerActions gets
 * the whole row, sends its action through act and reports back through onDone. Then the list is
 * read anew and the section is told.
 */
const STATUSES = ['APPROVED', 'ELIGIBLE', 'SUSPENDED', 'REVOKED'];

export function PartnersPanel({ onChanged }: PanelProps): ReactNode {
  const list = useStaffList('partners', (query, signal) =>
    ask('GET /sys-admin/affiliates/partners', {}, { ...staffRequest, query, signal }),
  );
  return (
    <StaffList {...list} what="partners" statuses={STATUSES}>
      {(partner) => (
        <StaffRow
          title={partner.name}
          facts={factsOf(partner)}
          badge={<PartnerStatusBadge status={partner.status} />}
          end={
            <PartnerActions
              {...partner}
              act={(action) => {
                // The action is whatever PartnerActions passes in, so this panel needn't know
                // which ones there are.
                const route = 'POST /sys-admin/affiliates/partners/:partner/:action';
                // The promise is handed back, so that PartnerActions can wait for the answer and
                // learn of a failure.
                return ask(route, { partner: partner.id, action }, staffRequest);
              }}
              onDone={() => {
                // The row isn't changed by hand: its new status comes with the next answer.
                void list.again();
                onChanged();
              }}
            />
          }
        />
      )}
    </StaffList>
  );
}

/**
 * Nothing is filtered out, so a partner who has brought nobody still shows '0 sign-ups'.
 */
function factsOf({ programKind, referralCode, signUps, earned, paidOut }: AffiliatePartnerRow): string {
  return [
    programKind === 'DISTRIBUTOR' ? 'Distributor' : 'Affiliate',
    referralCode,
    `${signUps} sign-ups`,
    `${moneyWords(earned)} earned`,
    `${moneyWords(paidOut)} paid out`,
  ].join(' · ');
}
