/*
 * Draws the card where both ad networks get connected, one row each, handing the same handlers and
 * ownership to the two rows. The title and the paragraph turn on both connections together, while
 * each row goes by its own.
 */
import type { ReactNode } from 'react';
import type { CorvaneConnections } from '#shared/service/growth/corvane.ts';
import type { CorvaneHandlers } from '../session.ts';
import { Card } from './card.tsx';
import { ConnectRow } from './connect-row.tsx';

export interface ConnectCardViewProps {
  index: number;
  connections: CorvaneConnections;
  handlers: CorvaneHandlers;
  isOwner: boolean;
}

export function ConnectCardView({ index, connections, handlers, isOwner }: ConnectCardViewProps): ReactNode {
  const { google, meta } = connections;
  // One network at 'none' or 'choose' is enough to keep the invitation, even when the other is
  // connected.
  const isWhole = google.status === 'connected' && meta.status === 'connected';
  return (
    <Card title={isWhole ? 'Your ad accounts' : 'Connect your ad accounts'} index={index}>
      <p>
        {isWhole
          ? 'Corvane reads them every 15 minutes and applies its changes within seconds, inside your cap.'
          : 'Sign in once and approve. Corvane reads the accounts and makes its changes itself, always inside your cap. Nothing to install.'}
      </p>
      <ConnectRow network="google" connection={google} handlers={handlers} isOwner={isOwner} />
      <ConnectRow network="meta" connection={meta} handlers={handlers} isOwner={isOwner} />
    </Card>
  );
}
