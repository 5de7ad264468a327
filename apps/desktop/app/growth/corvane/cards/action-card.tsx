import type { ReactNode } from 'react';
import type { ActionCard } from '#shared/service/growth/corvane.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { StatusPill } from '../../../core/kit/figures/status-pill.tsx';
import type { CorvaneHandlers } from '../session.ts';
import { Card, NETWORK_NAMES } from './card.tsx';

export interface ActionCardViewProps {
  card: ActionCard;
  index: number;
  handlers: CorvaneHandlers;
}

const STATUS = {
  proposed: <StatusPill tone="warn">Proposed</StatusPill>,
  applied: <StatusPill tone="good">Done</StatusPill>,
  undone: <StatusPill>Taken back</StatusPill>,
} as const;

/** The agent is told by a message what to do with it. */
export function ActionCardView({ card, index, handlers }: ActionCardViewProps): ReactNode {
  const { title, reason, network, status } = card;
  const say = (words: string) => void handlers.onSay(`${words}: ${title}`);
  return (
    <Card title={title} status={STATUS[status]} index={index}>
      <p dir="auto">{reason}</p>
      <footer>
        <small>{NETWORK_NAMES[network]}</small>
        {status === 'applied' ? (
          <Button look="outline" onClick={() => say('Undo')}>
            Undo
          </Button>
        ) : (
          <Button look="outline" onClick={() => say('Do it')}>
            Do it
          </Button>
        )}
      </footer>
    </Card>
  );
}
