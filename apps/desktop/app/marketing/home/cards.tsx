// A grid of cards, each with a picture or a player, whom it is for, and a line about it.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { AudienceChips } from '../stage/view/audiences.tsx';
import './identity.css';

/** The sections, with what the keys of their texts begin with. */
const GROUPS = { steps: 'feed.steps.', work: 'feed.work.', parts: 'feed.parts.' } as const;

export interface IdentityCard {
  key: string;
  media: ReactNode;
  /** Names its texts in place of `key`. */
  words?: string;
  /** The media has a frame of its own. */
  free?: boolean;
  /** For whom it is, by the ids of `AudienceChips`. */
  audiences?: readonly string[];
  /** Visitors can use the media; otherwise it is a picture. */
  player?: boolean;
}

export interface CardsProps {
  group: keyof typeof GROUPS;
  cards: readonly IdentityCard[];
  /** The cards are steps, and this one's turn it is. */
  steps?: number;
  /** The first two stand above the others, and are larger. */
  rows?: boolean;
}

export function Cards({ group, cards, steps, rows }: CardsProps): ReactNode {
  const { t } = useTranslation();
  const isSteps = steps !== undefined;
  return (
    <div
      className="hi-grid"
      data-count={cards.length}
      data-group={group}
      data-steps={mark(isSteps)}
      data-rows={mark(rows)}
    >
      {cards.map(({ key, media, words = key, free, audiences = [], player }, place) => (
        <article
          key={key}
          className="hi-card"
          data-reveal=""
          data-testid={`home-${group}-${key}`}
          data-turn={isSteps ? turnOf(place, steps) : undefined}
        >
          <div
            className="hi-media"
            data-free={mark(free)}
            data-player={mark(player)}
            aria-hidden={!player || undefined}
          >
            {media}
          </div>
          {audiences.length > 0 && <AudienceChips small list={audiences} testId={`home-${group}-${key}-for`} />}
          <h3>
            {isSteps && <span className="hi-number">{place + 1}</span>}
            {t(`${GROUPS[group]}${words}.title`)}
          </h3>
          <p>{t(`${GROUPS[group]}${words}.line`)}</p>
        </article>
      ))}
    </div>
  );
}

function turnOf(place: number, now: number): 'done' | 'now' | 'next' {
  if (place === now) return 'now';
  return place < now ? 'done' : 'next';
}

function mark(isOn: boolean | undefined): '' | undefined {
  return isOn ? '' : undefined;
}
