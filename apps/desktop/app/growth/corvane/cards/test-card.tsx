/*
 * Compares the variants of a test by the share of visitors who started. The rates are worked out
 * first, since each bar is drawn against the best of them, while the percentage beside it is the
 * variant's own. Which variant is ahead comes with the card and isn't derived from the rates.
 */
import type { ReactNode } from 'react';
import type { TestCard } from '#shared/service/growth/corvane.ts';
import { Meter } from '../../../core/kit/figures/figures.tsx';
import { StatusPill } from '../../../core/kit/figures/status-pill.tsx';
import { count, pct } from '../formats.ts';
import { Card } from './card.tsx';

/** Variants of one thing, and how many of their visitors started. */
export function TestCardView({ card, index }: { card: TestCard; index: number }): ReactNode {
  const { title, status, variants } = card;
  // Without visitors the rate is 0; 0 / 0 would be NaN and spoil best for all the bars.
  const rates = variants.map(({ visited, started }) => (visited > 0 ? started / visited : 0));
  // Rates of 0.2 and 0.4 give bars of 0.5 and 1. An empty list gives -Infinity, but then no row
  // reads it.
  const best = Math.max(...rates);
  const isDecided = status === 'decided';
  return (
    <Card
      title={title}
      status={
        <StatusPill tone={isDecided ? 'good' : undefined}>{isDecided ? 'Decided' : 'Running'}</StatusPill>
      }
      index={index}
    >
      <ul className="cv-funnel">
        {variants.map(({ name, visited, started, isAhead }, at) => (
          <li className="cv-step" key={name}>
            <span dir="auto">
              {name} {isAhead && <StatusPill tone="good">{isDecided ? 'Better' : 'Ahead'}</StatusPill>}
            </span>
            <span className="cv-figure">
              {pct(started, visited) ?? '–'} <small>of {count(visited)}</small>
            </span>
            <Meter share={best > 0 ? rates[at]! / best : 0} tone={isAhead ? undefined : 'muted'} />
          </li>
        ))}
      </ul>
    </Card>
  );
}
