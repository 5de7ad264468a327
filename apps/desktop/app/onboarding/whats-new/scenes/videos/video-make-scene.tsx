// A request becomes a video: what it is about, how long, whose voice, and then it is made.
import { type ReactNode, useMemo, useRef } from 'react';
import { VIDEO_LENGTH_QID, VIDEO_VOICE_QID, videoQuestionsFor } from '#shared/service/video-questions.ts';
import { KIND_ICON } from '../../../../core/kinds/kind-tiles.tsx';
import { kindLabelKey } from '../../../../core/kinds/kinds.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { RequestBox } from '../../../../create/composer/request-box.tsx';
import { VideoRunCard } from '../../../../generation/cards/video-run-card.tsx';
import '../../../../generation/intake/intake.css';
import { SceneFrame } from '../../../scenes/frame.tsx';
import { SceneHand } from '../../../scenes/hand.tsx';
import { phaseReached, STILL } from '../../../scenes/loop.ts';
import { useTyping } from '../../../scenes/typing.ts';
import { type NewsSceneProps, stepsFor, usePlayedScene } from '../scene.ts';
import { Canvas, show, useCanvasScale } from './canvas.tsx';
import { videoMakeSceneLoop } from './loops.ts';
import { makeLive, makeRow } from './made-up.ts';

/**
 * Takes a request through three layers that lie in one canvas: the request box, the questions and
 * the card of the run. The loop depends on the translated request, and its phase drives the typed
 * text, the visible layer, the chosen answers and the made-up video. The program's own controls
 * are used with handlers that do nothing, so only the clock moves the scene on. The send button
 * lies inside such a control, so it is aimed at by its test id.
 */
const AIMS = { send: '[data-testid="request-send"]' };
const MOVES = { build: '' };
/**
 * They don't depend on language or phase, so they are worked out once. Their labels are translated
 * while drawing.
 */
const QUESTIONS = videoQuestionsFor({ withMaterial: false });
/** What the hand picks. */
const PICKS: Readonly<Record<string, string>> = { [VIDEO_LENGTH_QID]: 'length', [VIDEO_VOICE_QID]: 'voice' };
/**
 * Just the first options of each question, to keep the canvas from overflowing; the hand picks the
 * first, so at least one has to stay.
 */
const OPTIONS_SHOWN = 3;
/**
 * JSX takes a name as a component only if it begins with a capital.
 */
const Film = KIND_ICON.explainer;

export function VideoMakeScene(props: NewsSceneProps): ReactNode {
  const { t, locale } = useTranslation();
  const request = t('whatsNew.videoMake.request');
  // The request differs in length from language to language, so this loop can't be a constant like
  // those of the other videos. A script written in whole words gets a single typing step.
  const loop = useMemo(() => videoMakeSceneLoop(stepsFor(request, locale)), [request, locale]);
  const canvas = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const scale = useCanvasScale(canvas);
  // Kept as one object until the scale changes; a new one at each beat would look like new hints.
  const hints = useMemo(() => ({ aims: AIMS, moves: MOVES, scale }), [scale]);
  const { phase, frame, has, hand } = usePlayedScene(loop, props, hints);
  // The part of the request that is typed by now. While it is empty, the box can't send.
  const { shown } = useTyping(loop, phase, request, locale);
  const isStill = phase === STILL;
  // Unlike `has`, this doesn't count the still picture as the end. `makeLive` and `makeRow` get
  // `isStill` beside it and decide for themselves.
  const reached = (beat: string) => phaseReached(loop, phase, beat);
  // The latest layer is asked first, since "asked" stays reached after "build". In the still
  // picture this gives "run", so the finished video is what is seen.
  const layer = has('build') ? 'run' : has('asked') ? 'questions' : 'request';
  // The first two layers stay in the page and are only faded, but the card is there from "build"
  // on. It has no title until "draw-1", the beat at which `makeLive` begins to tell one too.
  return (
    <SceneFrame id="video-make" {...frame}>
      <Canvas canvasRef={canvas} scale={scale}>
        <div className="wn-vs-layer" style={show(layer === 'request', isStill)}>
          <RequestBox
            field={field}
            value={shown}
            kind={has('chip') ? 'explainer' : null}
            placeholder={t('kinds.explainer.prompt')}
            isBusy={false}
            canSend={shown !== ''}
            onWrite={noop}
            onClearKind={noop}
            onSend={noop}
          />
          <span data-aim="chip" style={{ opacity: has('chip') ? 0 : 1 }}>
            <Chip onClick={noop}>
              <Film size={15} aria-hidden="true" /> {t(kindLabelKey('explainer'))}
            </Chip>
          </span>
        </div>
        <div className="wn-vs-layer" style={show(layer === 'questions', isStill)}>
          {QUESTIONS.filter(({ id }) => id in PICKS).map(({ id, label, labelKey, options }) => {
            // The filter above lets through only ids that are in `PICKS`, so this is never
            // undefined. The word does two jobs: "length" is the hand's aim on the first option,
            // and "press-length" the beat at which that option is chosen.
            const pick = PICKS[id]!;
            return (
              <div key={id} className="iq-question">
                <strong>{labelKey ? t(labelKey) : label}</strong>
                <div className="iq-chips">
                  {options.slice(0, OPTIONS_SHOWN).map((option, at) => (
                    <span key={option.id} data-aim={at === 0 ? pick : undefined}>
                      <Chip isChosen={at === 0 && has(`press-${pick}`)} onClick={noop}>
                        {option.labelKey ? t(option.labelKey) : option.label}
                      </Chip>
                    </span>
                  ))}
                </div>
              </div>
            );
          })}
          <span data-aim="build">
            <Button look="primary">{t('intake.build')}</Button>
          </span>
        </div>
        <div className="wn-vs-layer" data-run="" style={show(layer === 'run', isStill)}>
          {layer === 'run' && (
            <VideoRunCard
              request={request}
              title={has('draw-1') ? t('whatsNew.videoMake.topic') : null}
              row={{ id: 'news', ...makeRow(reached, isStill) }}
              jobId={null}
              narration
              startedAt={null}
              ended={has('done')}
              stopping={false}
              onStop={noop}
              onRetry={noop}
              live={makeLive(reached, isStill, t('whatsNew.videoMake.topic'))}
            />
          )}
        </div>
      </Canvas>
      <SceneHand hand={hand} />
    </SceneFrame>
  );
}

/**
 * Stands in for every handler. The canvas is inert, so nobody can set one off.
 */
function noop(): void {}
