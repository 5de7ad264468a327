// A picture is described, and drawn.
import { Film, Image } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { frameWord } from '../../scenes/frame-words.ts';
import type { TipSceneProps } from '../tip.ts';
import { imagesScene } from './loops.ts';
import { Landscape } from './pictures.tsx';
import { Check, TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/** Nothing else is pressed. */
const HINTS = { moves: { 'type-1': '' } };

/**
 * Picks the image row, types a description and brings up a landscape. 'done' does two things at
 * once: it sets the check and lets the kite into the picture, 600 after 'develop' (1800 and 1200).
 */
export function ImagesScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  // One loop for as long as the scene is mounted; the clock and the stage must follow the same
  // beats.
  const loop = useMemo(imagesScene, []);
  const moment = useTipClock(loop, props);
  const { phase, R, still } = moment;
  // The conditions below pair a beat with the absence of a later one. As a still scene has them
  // all, such passing states are off in it and the end result stays.
  const has = (id: string): boolean => still || R(id);
  return (
    <TipStage id="images" loop={loop} moment={moment} playing={props.playing} hints={HINTS}>
      <div className="tsc-area tsc-make" data-on>
        <div className="tsc-kinds">
          <span data-aim="row" data-picked={has('press-row') || undefined}>
            <Image aria-hidden="true" />
            {frameWord(t, 'toolDialogs.pending.kind.image')}
          </span>
          <Film aria-hidden="true" />
        </div>
        <div className="tsc-result" data-working={(has('working') && !has('develop')) || undefined}>
          <span data-on={has('develop') || undefined}>
            <Landscape kite={has('done')} />
          </span>
          <Check on={has('done')} />
        </div>
        <p className="tsc-field" data-on={has('prompt') || undefined}>
          {typedSlice(t('tipScenes.images.typed'), phase, loop, locale)}
        </p>
      </div>
    </TipStage>
  );
}
