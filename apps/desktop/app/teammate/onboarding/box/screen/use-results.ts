// The result that the screen shows, and who plays it.

import { type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FirstBoxHit } from '#shared/teammate/records/understood.ts';
import type { BoxDeck } from '../deck.ts';
import type { BoxStage } from '../stage/box-stage.ts';
import type { StageOptions } from '../stage/stage-parts.ts';
import { buildHero, type HeroContent } from './build-hero.ts';
import type { BoxMine } from './feed.ts';
import { ResultPlayer } from './result-player.ts';

export interface Results {
  /** Null until there is a stage. */
  player: RefObject<ResultPlayer | null>;
  content: HeroContent | null;
  /** Rises with each one. */
  shown: number;
  /** All of it has been told. */
  isTold: boolean;
  /** From the opening of the box to this result. */
  seconds: number | null;
}

export interface ResultSources {
  mine: BoxMine;
  thumb: StageOptions['thumb'];
  /** As they are when a result is asked for. */
  known: RefObject<{ deck: BoxDeck; openedAt: number | null }>;
}

export function useResults(stage: BoxStage | null, { mine, thumb, known }: ResultSources): Results {
  const [{ content, shown }, setResult] = useState({ content: null as HeroContent | null, shown: 0 });
  const [isTold, setTold] = useState(false);
  const [seconds, setSeconds] = useState<number | null>(null);
  const player = useRef<ResultPlayer | null>(null);

  useEffect(() => {
    if (!stage) return;
    player.current = new ResultPlayer(stage, {
      build: (id: string, top: FirstBoxHit | null) =>
        buildHero(id, top, { deck: known.current.deck, thumb, mine }),
      async show(next) {
        flushSync(() => setResult((before) => ({ content: next, shown: before.shown + 1 })));
        await new Promise(requestAnimationFrame);
      },
      showAfter: setTold,
      landed() {
        const { openedAt } = known.current;
        const taken = openedAt === null ? null : (Date.now() - openedAt) / 1000;
        setSeconds(taken);
        return taken;
      },
    });
    return () => {
      player.current = null;
    };
  }, [stage, thumb, mine, known]);

  return { player, content, shown, isTold, seconds };
}
