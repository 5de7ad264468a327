/*
 * Shows one action the agent proposes, with its reason, network and status, and two buttons to do
 * it or take it back. A press changes nothing in the card itself: it sends a message through the
 * handlers, and the status follows from the card that is passed in.
 */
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
  // Proposed and undone actions can both be done, so an action taken back can be done again. Only
  // an applied one can be undone. The buttons check this in onClick, because aria-disabled alone
  // lets a click through.
  const isDone = status === 'applied';
  // The title tells the agent which action is meant, as in "Undo: " and then the title.
  const say = (words: string) => void handlers.onSay(`${words}: ${title}`);
  return (
    <Card title={title} status={STATUS[status]} index={index}>
      <p dir="auto">{reason}</p>
      <footer>
        <small>{NETWORK_NAMES[network]}</small>
        {/* Both keep their places: a second press on one is no press on the other. */}
        <span className="cv-acts">
          <Button look="outline" aria-disabled={isDone} onClick={() => !isDone && say('Do it')}>
            Do it
          </Button>
          <Button look="outline" aria-disabled={!isDone} onClick={() => isDone && say('Undo')}>
            Undo
          </Button>
        </span>
      </footer>
    </Card>
  );
}
