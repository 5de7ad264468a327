// A video is exported upright for a phone, and lands on a page.
import { type ReactNode, useMemo, useRef } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import {
  EXPORT_SHEET_CSS,
  ExportResult,
  ExportShapeChoice,
} from '../../../../generation/cards/export-sheet.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { STILL } from '../../../scenes/loop.ts';
import { Lines } from '../pages/miniature.tsx';
import { type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { Canvas, show, useCanvasScale } from './canvas.tsx';
import { ExplainerStill } from './explainer-still.tsx';
import { videoShareSceneLoop } from './loops.ts';

/**
 * Exports a video upright and then shows it on a page. Two pieces share the canvas, a sheet and a
 * page, and "doc" swaps them. Inside the sheet the beats lead from the choice of a shape over a
 * progress bar to the finished file. No export runs: the bar is filled by counting beats.
 */
const LOOP = videoShareSceneLoop();
/**
 * The choice is the program's own control, so the hand finds the upright shape by its place as the
 * second button. Another order there would send it to the wrong one.
 */
const AIMS = { portrait: '.ds-segments > button:nth-of-type(2)' };
const MOVES = { 'work-1': '' };
/**
 * Has to equal the number of "work" beats counted below, or the bar would end in the wrong place.
 */
const STEPS = 3;

export function VideoShareScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const canvas = useRef<HTMLDivElement>(null);
  const scale = useCanvasScale(canvas);
  // The hand's hints change only with the measured scale, not at each beat.
  const hints = useMemo(() => ({ aims: AIMS, moves: MOVES, scale }), [scale]);
  const { phase, frame, has, hand } = usePlayedScene(LOOP, props, hints);
  const topic = t('whatsNew.videoMake.topic');
  const isStill = phase === STILL;
  // How many steps have begun, from 0 to 3. At 0 the export button is shown instead of the bar.
  const worked = [1, 2, 3].filter((step) => has(`work-${step}`)).length;
  // Half a step is taken off because the latest one is still going on: the bar stands at 0.5, 1.5
  // and 2.5 of 3, and is never full before "done" puts the result in its place. The picture lands
  // 600 after the page has come. In the still picture all beats count as reached, so the page with
  // its video is seen and the sheet is not.
  return (
    <SceneFrame id="video-share" {...frame}>
      <Canvas canvasRef={canvas} scale={scale}>
        <style>{EXPORT_SHEET_CSS}</style>
        <div className="wn-vs-sheet" style={show(!has('doc'), isStill)}>
          <strong>{topic}</strong>
          {has('done') ? (
            <ExportResult
              name={`${topic} · ${t('motionExport.portrait')}`}
              size=""
              busy={false}
              onDownload={noop}
            />
          ) : (
            <>
              <ExportShapeChoice shape={has('portrait') ? 'portrait' : 'landscape'} onChoose={noop} />
              {worked > 0 ? (
                <progress max={STEPS} value={worked - 0.5} />
              ) : (
                <span data-aim="export">
                  <Button look="primary">{t('motionExport.start')}</Button>
                </span>
              )}
            </>
          )}
        </div>
        <div className="wn-vs-page" style={show(has('doc'), isStill)}>
          <strong>{topic}</strong>
          <Lines count={3} />
          <ExplainerStill title={topic} style={show(has('land'), isStill)} />
          <Lines count={2} />
        </div>
      </Canvas>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}

/**
 * The controls want handlers, but the loop alone changes the shape and brings the result.
 */
function noop(): void {}
