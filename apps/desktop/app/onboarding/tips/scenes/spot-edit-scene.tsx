// A spot of a picture is painted over, and something else comes there.
import { Brush } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TipSceneProps } from '../tip.ts';
import { spotEditScene } from './loops.ts';
import { Landscape } from './pictures.tsx';
import { TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/**
 * The names have to agree with the scene below: `brush` and `marked` are beats that it asks for,
 * and `stroke-end` is the `data-aim` of its second spot. Renaming one means renaming the other.
 */
const HINTS = { moves: { brush: 'stroke-end', marked: '' } };

export function SpotEditScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  // Built once per mount, so that the clock, the stage and `typedSlice` all read the same loop at
  // each render.
  const loop = useMemo(spotEditScene, []);
  const moment = useTipClock(loop, props);
  const { phase, R, still } = moment;
  // A still scene counts every beat as reached. So it shows the end: the kite is there, the field
  // is filled, and both the stroke and the working state are off, because `changed` ends them.
  const has = (id: string): boolean => still || R(id);
  return (
    <TipStage id="spot-edit" loop={loop} moment={moment} playing={props.playing} hints={HINTS}>
      <div
        className="tsc-area tsc-photo"
        data-on
        data-working={(has('change') && !has('changed')) || undefined}
      >
        <Landscape kite={has('changed')} />
        <svg
          className="tsc-stroke"
          data-on={(has('brush') && !has('changed')) || undefined}
          viewBox="0 0 80 40"
          aria-hidden="true"
        >
          <path d="M12 22c8-10 14-10 18-2s10 6 16-2 12-4 20 2" pathLength={1} />
        </svg>
        <i className="tsc-spot" data-aim="brush" />
        <i className="tsc-spot" data-aim="stroke-end" />
        <p className="tsc-field" data-on={has('marked') || undefined}>
          <Brush aria-hidden="true" />
          {typedSlice(t('tipScenes.spotEdit.typed'), phase, loop, locale)}
        </p>
      </div>
    </TipStage>
  );
}
