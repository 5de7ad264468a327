/*
 * Shows the funnel of a set of figures and, under it, what the ads cost, written in the currency
 * that the card itself brings.
 */
import type { ReactNode } from 'react';
import type { NumbersCard } from '#shared/service/growth/corvane.ts';
import { money } from '../formats.ts';
import { Card } from './card.tsx';
import { Funnel } from './funnel-step.tsx';

export function NumbersCardView({ card, index }: { card: NumbersCard; index: number }): ReactNode {
  const { title, funnel, spent, currency } = card;
  return (
    <Card title={title} index={index}>
      <Funnel row={funnel} />
      <p>
        <strong>{money(spent, currency)}</strong> spent on ads
      </p>
    </Card>
  );
}
