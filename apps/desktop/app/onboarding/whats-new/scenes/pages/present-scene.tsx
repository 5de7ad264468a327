// Slides go to the whole screen, and the speaker draws on one of them.
import { MonitorPlay, Pencil } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { listOf, type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { presentSceneLoop } from './loops.ts';
import { Bars, Landscape } from './miniature.tsx';

/**
 * Shows a deck that fills the screen, turns to its second slide and is drawn on. The clock's phase
 * is the only thing that changes: each attribute asks whether its beat has come, and the
 * stylesheet is left to do the motion. The timeline is built once, outside the component, so every
 * render hands on the same object.
 */
const LOOP = presentSceneLoop();
/**
 * At "draw" the hand's move is tied to the element whose `data-aim` is "drawing", the span around
 * the pen stroke.
 */
const HINTS = { moves: { draw: 'drawing' } };
const HEIGHTS = [35, 50, 95, 60, 45];

export function PresentScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const { frame, has, hand } = usePlayedScene(LOOP, props, HINTS);
  // One translated text holds both titles, as in "Plan|Results". Without the "|" the second is
  // undefined, and its slide has an empty title.
  const [first, second] = listOf(t('whatsNew.present.slides'));
  // Stays true from this beat to the end and in the still picture, so exactly one slide is on at a
  // time.
  const isSecond = has('next-slide');
  // React would write a false `data-` value out as "false", and a selector that asks only for the
  // attribute would still match. `|| undefined` leaves the attribute out.
  return (
    <SceneFrame id="present" {...frame}>
      <div className="wn-pr" data-full={has('full') || undefined}>
        <div className="wn-pr-bar">
          <span className="wn-button" data-aim="present">
            <MonitorPlay size="1.15em" /> {t('deck.present')}
          </span>
        </div>
        <div className="wn-pr-slides">
          <section data-on={!isSecond || undefined}>
            <Landscape />
            <strong>{first}</strong>
          </section>
          <section data-on={isSecond || undefined}>
            <strong>{second}</strong>
            <Bars heights={HEIGHTS} isShown={isSecond} />
            <span className="wn-pr-drawing" data-aim="drawing">
              <svg viewBox="0 0 64 106" aria-hidden="true">
                <path
                  d="M34 4C14 2 4 26 4 54s12 49 29 48 28-24 27-51S50 5 27 8"
                  pathLength={1}
                  data-drawn={has('draw') || undefined}
                />
              </svg>
            </span>
          </section>
        </div>
        <span className="wn-pr-pen" data-aim="pen" data-on={has('pen-on') || undefined}>
          <Pencil size="1.2em" />
        </span>
      </div>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}
