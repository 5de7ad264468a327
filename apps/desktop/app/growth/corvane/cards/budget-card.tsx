/*
 * Shows what has been spent in the month against the cap, as a sentence, a meter and a sum for
 * each network. The card is only a frame: Spent draws the content from a budget alone, so it can
 * also be used outside a card.
 */
import type { ReactNode } from 'react';
import type { AdNetwork, BudgetCard, CorvaneBudget } from '#shared/service/growth/corvane.ts';
import { Meter } from '../../../core/kit/figures/figures.tsx';
import { money } from '../formats.ts';
import { Card, NETWORK_NAMES } from './card.tsx';

export function BudgetCardView({ card, index }: { card: BudgetCard; index: number }): ReactNode {
  return (
    <Card title="Budget" index={index}>
      <Spent budget={card.budget} />
    </Card>
  );
}

/** What this month has cost, beside its cap. */
export function Spent({ budget }: { budget: CorvaneBudget }): ReactNode {
  // Spending 30 of 120 fills a quarter of the meter. A cap of 0 shows it full, which also avoids
  // dividing by zero. The rows follow the keys of NETWORK_NAMES and not those of the budget, so
  // their order is fixed.
  const { spent, monthlyCap, currency, byNetwork } = budget;
  return (
    <>
      <p>
        <strong className="cv-large">{money(spent, currency)}</strong> of {money(monthlyCap, currency)} this
        month
      </p>
      <Meter share={monthlyCap > 0 ? spent / monthlyCap : 1} label="Spent of the monthly cap" />
      <dl className="cv-facts">
        {(Object.keys(NETWORK_NAMES) as AdNetwork[]).map((network) => (
          <div key={network}>
            <dt>{NETWORK_NAMES[network]}</dt>
            <dd>{money(byNetwork[network], currency)}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}
