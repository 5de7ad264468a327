// What stands beside the conversation: what is spent and may be, how far people come, and the ad accounts.
import type { ReactNode } from 'react';
import { CapField } from './cap-field.tsx';
import { Spent } from './cards/budget-card.tsx';
import { Card } from './cards/card.tsx';
import { ConnectCardView } from './cards/connect-card.tsx';
import { Funnel } from './cards/funnel-step.tsx';
import type { CorvaneSession, CorvaneView } from './session.ts';

export interface SidePanelProps {
  session: CorvaneSession;
  record: Exclude<CorvaneView['record'], 'loading' | null>;
  /** In a narrow window it is opened when it is wanted. */
  isOpen: boolean;
}

export function SidePanel({ session, record, isOpen }: SidePanelProps): ReactNode {
  const { budget, business, connections, funnel, isOwner } = record;
  return (
    <aside className="cv-side" aria-label="Budget and accounts" data-open={isOpen || undefined}>
      <h2 className="cv-unseen">Budget and accounts</h2>
      <Card title="Budget" index={0}>
        <Spent budget={budget} />
        {isOwner ? (
          <CapField session={session} currency={business.currency} />
        ) : (
          <p className="cv-note">Only the owner changes the cap and the accounts.</p>
        )}
      </Card>
      <Card title="Funnel" index={1}>
        <Funnel row={funnel} />
      </Card>
      <ConnectCardView index={2} connections={connections} handlers={session} isOwner={isOwner} />
    </aside>
  );
}
