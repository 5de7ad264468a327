// The staff's section about affiliates and distributors. It has no entry in the sidebar: its address opens it.
import type { ReactNode } from 'react';
import type { Money } from '#shared/service/partners/sums.ts';
import { fmtMoney } from '../../../admin/kit/numbers.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { ask } from '../../../core/service/ask.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { staffRequest } from '../list/staff-requests.ts';
import { StaffSection } from '../section/staff-section.tsx';
import { Stat } from '../section/stat.tsx';
import { ApplicationsPanel } from './applications-panel.tsx';
import { PartnersPanel } from './partners-panel.tsx';
import { PayoutsPanel } from './payouts-panel.tsx';
import { RetroTool } from './retro-tool.tsx';

const VIEWS = [
  { id: 'applications', label: 'Applications', Panel: ApplicationsPanel },
  { id: 'partners', label: 'Partners', Panel: PartnersPanel },
  { id: 'payouts', label: 'Payouts', Panel: PayoutsPanel },
  { id: 'retro', label: 'Attribute', Panel: RetroTool },
];

export default function SysAdminAffiliates(): ReactNode {
  // Where they can't be read, the lists below say why.
  const { answer: totals, again } = useAnswer(
    'staff: affiliate totals',
    'totals',
    (signal) => ask('GET /sys-admin/affiliates/totals', {}, { ...staffRequest, signal }),
    apiErr,
  );
  return (
    <StaffSection title="Affiliates" views={VIEWS} onChanged={again}>
      <dl className="pst-stats">
        <Stat label="Waiting for you" value={totals?.waiting ?? '…'} colour="var(--ds-warn)" />
        <Stat label="Partners" value={totals?.partners ?? '…'} />
        <Stat label="Owed" value={totals ? sumLines(totals.owed) : '…'} colour="var(--ds-accent-strong)" />
        <Stat label="Paid out" value={totals ? sumLines(totals.paidOut) : '…'} colour="var(--ds-good)" />
      </dl>
    </StaffSection>
  );
}

/** A line for each currency. */
function sumLines(sums: readonly Money[]): ReactNode {
  if (sums.length === 0) return fmtMoney(0);
  return sums.map(({ cents, currency }) => <div key={currency}>{fmtMoney(cents, currency)}</div>);
}
