// Vyr reads the answers, says what stands in them, and makes a page of it.
import { Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { listOf, type NewsSceneProps, usePlayedScene } from '../scene.ts';
import { analyzeSceneLoop } from './loops.ts';
import { Bars, Lines } from './miniature.tsx';

/**
 * Plays an analysis in two halves: a panel where a preset is chosen and findings appear line by
 * line, and a page that is made of them. The loop is built once, as nothing in it depends on the
 * language. The beats drive both halves, and the data-aim names "preset", "run" and "create" are
 * the places in the panel that the hand can be sent to.
 */
const LOOP = analyzeSceneLoop();
/**
 * One height for each bar on the page that is made.
 */
const HEIGHTS = [40, 65, 90, 55];

export function AnalyzeScene(props: NewsSceneProps): ReactNode {
  const { t } = useTranslation();
  const { frame, has, hand } = usePlayedScene(LOOP, props);
  // Only the first preset is a target and lights up at "press-preset"; the other two are there to
  // be seen.
  const presets = [t('analysis.preset.summary'), t('analysis.preset.hard'), t('analysis.preset.next')];
  // The working line gives way as the first finding comes. In the still picture both beats count
  // as reached, so it is off there and the findings show.
  const isThinking = has('thinking') && !has('line-1');
  // The button for making pages lights up with the third finding. The made page comes in two
  // steps: "build" marks the whole scene, and "built" brings up the bars.
  return (
    <SceneFrame id="analyze" {...frame}>
      <div className="wn-an" data-made={has('build') || undefined}>
        <div className="wn-page wn-an-panel">
          <div className="wn-an-presets">
            {presets.map((preset, at) => (
              <span
                key={preset}
                data-aim={at === 0 ? 'preset' : undefined}
                data-on={(at === 0 && has('press-preset')) || undefined}
              >
                {preset}
              </span>
            ))}
          </div>
          <span className="wn-button" data-aim="run">
            {t('analysis.start')}
          </span>
          <div className="wn-an-found">
            <small data-on={isThinking || undefined}>
              <Sparkles size="1.1em" /> {t('analysis.working')}
            </small>
            <ul>
              {listOf(t('whatsNew.analyze.lines')).map((line, at) => (
                <li key={line} data-on={has(`line-${at + 1}`) || undefined}>
                  {line}
                </li>
              ))}
            </ul>
          </div>
          <span className="wn-button" data-quiet="" data-aim="create" data-on={has('line-3') || undefined}>
            {t('analysis.makePages')}
          </span>
        </div>
        <div className="wn-page wn-an-made">
          <strong>{t('whatsNew.analyze.made')}</strong>
          <Bars heights={HEIGHTS} isShown={has('built')} />
          <Lines count={3} />
        </div>
      </div>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}
