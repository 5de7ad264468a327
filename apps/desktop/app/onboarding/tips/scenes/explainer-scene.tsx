// Something is explained in a video.
import { Film, Image, Play } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { frameWord } from '../../scenes/frame-words.ts';
import type { TipSceneProps } from '../tip.ts';
import { explainerScene } from './loops.ts';
import { HeartMini } from './pictures.tsx';
import { Check, TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/** Nothing else is pressed. */
const HINTS = { moves: { 'type-1': '' } };

/**
 * Picks the film chip, types a request and brings up a finished video. The result looks busy
 * between 'working' and 'develop', which lie 900 apart in the loop (200 and 1100); the check
 * follows at 'done', another 650 later.
 */
export function ExplainerScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const loop = useMemo(explainerScene, []);
  const moment = useTipClock(loop, props);
  // phase also goes to typedSlice, here without a number of steps, because explainerScene types in
  // the usual TIP_TYPE_STEPS.
  const { phase, R, still } = moment;
  // In a still scene 'develop' holds along with 'working', so the busy look is off and the picture
  // with its check is on.
  const has = (id: string): boolean => still || R(id);
  return (
    <TipStage id="explainer" loop={loop} moment={moment} playing={props.playing} hints={HINTS}>
      <div className="tsc-area tsc-make" data-on>
        <div className="tsc-kinds">
          <Image aria-hidden="true" />
          <span data-aim="chip" data-picked={has('chip') || undefined}>
            <Film aria-hidden="true" />
            {frameWord(t, 'toolDialogs.pending.kind.video')}
          </span>
        </div>
        <div className="tsc-result" data-working={(has('working') && !has('develop')) || undefined}>
          <span data-on={has('develop') || undefined}>
            <HeartMini />
            <Play className="tsc-play" aria-hidden="true" />
          </span>
          <Check on={has('done')} />
        </div>
        <p className="tsc-field" data-on={has('chip') || undefined}>
          {typedSlice(t('tipScenes.explainer.typed'), phase, loop, locale)}
        </p>
      </div>
    </TipStage>
  );
}
