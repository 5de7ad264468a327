// Demos side by side, of which one plays at a time: the next begins when it is over, or the one that the visitor starts.
import { Play } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { trackFeedSection } from '../../core/analytics/feed-sections.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useNearOnce } from '../motion/near-once.ts';
import type { StageDemo } from '../stage/steps.ts';
import { MiniStage } from '../stage/view/mini-stage.tsx';
import { SidePage } from '../stage/view/side-page.tsx';
import type { IdentityCard } from './cards.tsx';

export interface Turns {
  /** The place of the one that plays. */
  now: number;
  /** A card for each. */
  cards: IdentityCard[];
}

/** `audiences` by the demo's id. */
export function useTurns(
  demos: readonly StageDemo[],
  audiences: Readonly<Record<string, readonly string[]>> = {},
): Turns {
  const [now, setNow] = useState(0);
  const cards = demos.map((demo, place) => ({
    key: demo.id,
    audiences: audiences[demo.id],
    free: true,
    player: true,
    media: (
      <Turn
        demo={demo}
        isNow={place === now}
        onPlay={() => setNow(place)}
        onEnd={() => setNow((place + 1) % demos.length)}
      />
    ),
  }));
  return { now, cards };
}

interface TurnProps {
  demo: StageDemo;
  isNow: boolean;
  onPlay(): void;
  onEnd(): void;
}

/** Its window is made once somebody comes near its row: the keyboard finds the next button there. */
function Turn({ demo, isNow, onPlay, onEnd }: TurnProps): ReactNode {
  const { t } = useTranslation();
  const [box, setBox] = useState<HTMLDivElement | null>(null);
  const row = box?.closest('.hi-grid') ?? null;
  const isNear = useNearOnce(row, row?.closest('[data-mk-scroll]') ?? null);
  // Nothing plays by itself then, so each has its own control.
  const isReduced = useReducedMotion();
  // Still or playing, it has one button: whoever is on it stays there as one takes the other's place.
  const hasFocus = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the buttons change with the turn.
  useLayoutEffect(() => {
    if (hasFocus.current) box?.querySelector('button')?.focus({ preventScroll: true });
  }, [isNow]);
  const still = (
    <div className="stg-player">
      <SidePage d={demo} />
      <IconButton
        label={t('feed.stage.play')}
        testId="stage-control"
        onClick={() => {
          trackFeedSection('vyr', 'play', demo.id);
          onPlay();
        }}
      >
        <Play size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
  const player = <MiniStage demo={demo} section="vyr" caption={false} onEnd={isReduced ? undefined : onEnd} />;
  return (
    <div
      ref={setBox}
      className="hi-stage"
      onFocus={() => {
        hasFocus.current = true;
      }}
      onBlur={() => {
        hasFocus.current = false;
      }}
    >
      {isNear && (isNow || isReduced ? player : still)}
    </div>
  );
}
