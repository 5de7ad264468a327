/*
 * Lists ads in a card, each with its headline, text, network, countries and whether it runs or is
 * paused.
 */
import type { ReactNode } from 'react';
import type { AdsCard } from '#shared/service/growth/corvane.ts';
import { StatusPill } from '../../../core/kit/figures/status-pill.tsx';
import { countryList } from '../formats.ts';
import { Card, NETWORK_NAMES } from './card.tsx';

export function AdsCardView({ card, index }: { card: AdsCard; index: number }): ReactNode {
  // The key is made of network and headline, so these two together must differ within a card.
  // Without countries the dot is left out too, and the network's name stands alone.
  return (
    <Card title="Ads" index={index}>
      <ul className="cv-ads">
        {card.ads.map(({ network, headline, text, countries, isRunning }) => (
          <li key={`${network} ${headline}`}>
            <strong dir="auto">{headline}</strong>
            <span dir="auto">{text}</span>
            <small>
              {NETWORK_NAMES[network]}
              {countries.length > 0 && ` · ${countryList(countries)}`}
            </small>
            {isRunning ? <StatusPill tone="good">Running</StatusPill> : <StatusPill>Paused</StatusPill>}
          </li>
        ))}
      </ul>
    </Card>
  );
}
