// A word that a video says is changed, and heard.
import { Volume2 } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TipSceneProps } from '../tip.ts';
import { videoEditScene } from './loops.ts';
import { HeartMini, Landscape, WaterCycleWide } from './pictures.tsx';
import { TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/**
 * Passed to `typedSlice`, which spreads the new word over six beats instead of its default.
 */
const STEPS = 6;
/**
 * The order matters. The first tile is the picked one at the start, and the second is both the
 * pointer's aim and the one picked later, so these two must stay the same pictures as in `Shown`.
 */
const TILES = [WaterCycleWide, HeartMini, Landscape];

export function VideoEditScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const loop = useMemo(videoEditScene, []);
  const moment = useTipClock(loop, props);
  const { phase, R, still } = moment;
  // When still, `type-1` and `typed` both count as reached: the new word stands there in full, no
  // longer marked.
  const has = (id: string): boolean => still || R(id);
  // The translation holds the whole sentence with the word to change between bars, so each
  // language can put it where it belongs. `We |like| rain` gives `We `, `like` and ` rain`. A part
  // that is absent becomes empty, and anything after a third bar is dropped.
  const [before = '', old = '', after = ''] = t('tipScenes.videoEdit.line').split('|');
  const isPicked = has('press-tile');
  // The large picture changes at the same beat as the picked tile.
  const Shown = isPicked ? HeartMini : WaterCycleWide;
  return (
    <TipStage id="video-edit" loop={loop} moment={moment} playing={props.playing}>
      <div className="tsc-area tsc-studio" data-on>
        <div className="tsc-screen">
          <Shown />
        </div>
        <div className="tsc-tiles">
          {TILES.map((Tile, at) => (
            <span
              key={Tile.name}
              data-aim={at === 1 ? 'tile' : undefined}
              data-picked={at === (isPicked ? 1 : 0) || undefined}
            >
              <Tile />
            </span>
          ))}
        </div>
        <p data-aim="line">
          {before}
          <mark data-on={(has('select-word') && !has('typed')) || undefined}>
            {has('type-1') ? typedSlice(t('tipScenes.videoEdit.typed'), phase, loop, locale, STEPS) : old}
          </mark>
          {after}
        </p>
        <span className="tsc-hear" data-aim="hear" data-on={has('press-hear') || undefined}>
          <Volume2 aria-hidden="true" />
          <i data-on={(has('press-hear') && !has('voiced')) || undefined} />
        </span>
      </div>
    </TipStage>
  );
}
