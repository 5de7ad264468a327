// Two write in one page, and one leaves the other a comment.
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TipSceneProps } from '../tip.ts';
import { togetherScene } from './loops.ts';
import { Lines, TipStage } from './pieces.tsx';
import { typedSlice, useTipClock } from './tip-clock.ts';

/**
 * The typed words are spread over this many beats, in place of the default of `typedSlice`. The
 * last of them has to show the whole text.
 */
const STEPS = 5;

export function TogetherScene(props: TipSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  // One loop for the life of the scene, shared by the clock, the stage and the typing.
  const loop = useMemo(togetherScene, []);
  const moment = useTipClock(loop, props);
  const { phase, R, still } = moment;
  // The beats hand over to each other: `select` hides the peer and marks the words, `pill` brings
  // the button, and `card` takes it away and shows the note. When still, all count as reached,
  // which leaves the marked words and the note, without peer or pill.
  const has = (id: string): boolean => still || R(id);
  return (
    <TipStage
      id="together"
      loop={loop}
      moment={moment}
      playing={props.playing}
      peer={{ name: t('tipScenes.peer'), visible: !has('select') }}
    >
      <div className="tsc-area tsc-page" data-on>
        <Lines count={1} />
        <p>
          {`${t('tipScenes.together.before')} `}
          <mark data-aim="words" data-on={has('select') || undefined}>
            {typedSlice(t('tipScenes.together.typed'), phase, loop, locale, STEPS)}
          </mark>
          <span data-peer />
        </p>
        <span className="tsc-pill" data-aim="pill" data-on={(has('pill') && !has('card')) || undefined}>
          {t('tipScenes.together.comment')}
        </span>
        <span className="tsc-note" data-on={has('card') || undefined}>
          <i className="tsc-face">{t('tipScenes.you').slice(0, 1)}</i>
          {t('tipScenes.together.said')}
        </span>
      </div>
    </TipStage>
  );
}
