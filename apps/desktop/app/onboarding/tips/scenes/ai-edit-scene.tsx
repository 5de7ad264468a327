// One part of a page is changed by asking, then several are picked at once.
import { SquareDashedMousePointer } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TipSceneProps } from '../tip.ts';
import { aiEditScene } from './loops.ts';
import { Lines, TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/**
 * Draws a heading that is picked and rewritten, then two parts that are boxed together with a
 * tool. The loop supplies the beats, the clock tells the current phase, and the markup turns both
 * into data attributes for the styles and into typed text. The number here has to equal the steps
 * of the typing run in aiEditScene, also 6, as the text is sliced by it.
 */
const STEPS = 6;
/**
 * The keys are beats of the loop, the values are data-aim names in the markup below. Renaming
 * either means changing it here too.
 */
const HINTS = { moves: { drag: 'drag-end', 'press-multi': 'multi' } };

export function AiEditScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  // aiEditScene builds a new object at each call. The memo lets the clock and the stage work from
  // the same one across renders.
  const loop = useMemo(aiEditScene, []);
  const moment = useTipClock(loop, props);
  const { phase, R, still } = moment;
  const has = (id: string): boolean => still || R(id);
  // Ends the drag and picks both parts together. In the loop 'boxed' comes 600 after 'drag' (2390
  // and 1790).
  const isBoxed = has('boxed');
  return (
    <TipStage
      id="ai-edit"
      loop={loop}
      moment={moment}
      playing={props.playing}
      hints={HINTS}
      isMoving={has('drag') && !isBoxed}
    >
      <div className="tsc-area tsc-page tsc-parts" data-on>
        <h3 data-aim="head" data-picked={(has('press-head') && !has('aim-tool')) || undefined}>
          {t(has('changed') ? 'tipScenes.aiEdit.after' : 'tipScenes.aiEdit.before')}
        </h3>
        <span className="tsc-tool" data-aim="tool" data-picked={has('press-tool') || undefined}>
          <SquareDashedMousePointer aria-hidden="true" />
        </span>
        <p className="tsc-popup" data-on={(has('popup') && !has('changed')) || undefined}>
          <AiMark size={12} state={has('run') ? 'working' : 'idle'} />
          {typedSlice(t('tipScenes.aiEdit.typed'), phase, loop, locale, STEPS)}
        </p>
        <div>
          {[1, 2].map((part) => (
            <div key={part} data-picked={isBoxed || undefined}>
              <Lines count={3} />
            </div>
          ))}
          <i className="tsc-marquee" data-on={has('drag') && !has('press-multi') ? '' : undefined} />
          <i className="tsc-corner" data-aim="drag" />
          <i className="tsc-corner" data-aim="drag-end" />
          <i className="tsc-corner" data-aim="multi" />
        </div>
        <p className="tsc-popup" data-second data-on={has('popup-2') || undefined}>
          <AiMark size={12} />
          {t('tipScenes.aiEdit.both')}
        </p>
      </div>
    </TipStage>
  );
}
