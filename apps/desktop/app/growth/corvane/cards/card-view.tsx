// What an answer shows beside its words, each kind in its own way.
import type { ReactNode } from 'react';
import type { CorvaneCard, CorvaneConnections } from '#shared/service/growth/corvane.ts';
import type { CorvaneHandlers } from '../session.ts';
import { ActionCardView } from './action-card.tsx';
import { AdsCardView } from './ads-card.tsx';
import { BudgetCardView } from './budget-card.tsx';
import { ConnectCardView } from './connect-card.tsx';
import { NumbersCardView } from './numbers-card.tsx';
import { PageCardView } from './page-card.tsx';
import { TestCardView } from './test-card.tsx';

/**
 * One set of props for all kinds of card. CardView hands each kind only the part that it uses.
 */
export interface CardViewProps {
  card: CorvaneCard;
  /** Its place in the answer. */
  index: number;
  handlers: CorvaneHandlers;
  /**
   * Like isOwner, this is used by the connect card alone.
   */
  connections: CorvaneConnections;
  isOwner: boolean;
}

export function CardView({ card, index, handlers, connections, isOwner }: CardViewProps): ReactNode {
  // The type also narrows `card`, so each view gets its own kind without a cast. A new kind needs
  // a case here to be seen.
  switch (card.type) {
    case 'action':
      return <ActionCardView card={card} index={index} handlers={handlers} />;
    case 'numbers':
      return <NumbersCardView card={card} index={index} />;
    case 'budget':
      return <BudgetCardView card={card} index={index} />;
    case 'ads':
      return <AdsCardView card={card} index={index} />;
    case 'page':
      return <PageCardView card={card} index={index} handlers={handlers} />;
    case 'test':
      return <TestCardView card={card} index={index} />;
    case 'connect':
      // The card itself isn't passed on: what this view shows comes from the connections handed
      // in, not from what the answer held.
      return <ConnectCardView index={index} connections={connections} handlers={handlers} isOwner={isOwner} />;
    // A card of a type not listed above shows nothing, and the rest of the answer is still drawn.
    default:
      return null;
  }
}
