// Animated scenes, with a slider over their beats: each beat has to be a good picture.
import { type ReactNode, useCallback, useId, useMemo, useRef, useState } from 'react';
import { isRtlLocale } from '../core/words/locales.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { useNearOnce } from '../marketing/motion/near-once.ts';
import { SceneHold, useSceneClock } from '../onboarding/scenes/clock.ts';
import { SceneFrame } from '../onboarding/scenes/frame.tsx';
import { phaseReached, pushTyping, type SceneBeat, type SceneLoop, STILL } from '../onboarding/scenes/loop.ts';
import { boxWithin, useMeasure } from '../onboarding/scenes/measure.ts';
import { Cursor, TapDot } from '../onboarding/scenes/pointer.tsx';
import { graphemes, typeSteps, useTyping } from '../onboarding/scenes/typing.ts';
import { INTRO_STANDS } from './intro-scenes.tsx';
import { NEWS_SCENES } from './news-scenes.tsx';
import './scene-pieces.css';

/**
 * The name is the React key as well as the label, so it has to be unique across this entry and
 * both lists spread in after it.
 */
const SCENES: [name: string, Scene: () => ReactNode][] = [
  ['What all scenes are made of', SampleScene],
  ...NEWS_SCENES,
  ...INTRO_STANDS,
];

export function ScenePieces(): ReactNode {
  return SCENES.map(([name, Scene]) => (
    <SceneStand key={name} name={name}>
      <Scene />
    </SceneStand>
  ));
}

/**
 * The slider and the scene meet in `hold`: the slider sets `beat`, which goes down to the scene,
 * and the scene's loop comes back up through `onLoop`, to tell how many beats there are and what
 * they are called.
 */
function SceneStand({ name, children }: { name: string; children: ReactNode }): ReactNode {
  const [loop, setLoop] = useState<SceneLoop | null>(null);
  // They stand still until somebody plays them: there are many on this page.
  const [beat, setBeat] = useState<number | null>(Number.MAX_SAFE_INTEGER);
  // `onLoop` and `hold` keep their identity between drawings, so storing a loop doesn't by itself
  // hand the scene a new value. `hold` changes when `beat` does.
  const onLoop = useCallback((now: SceneLoop) => setLoop(now), []);
  const hold = useMemo(() => ({ beat, onLoop }), [beat, onLoop]);
  const sliderId = useId();
  // One more than the last index, on purpose: -1 is playing, 0 up to length - 1 are the beats, and
  // the length itself is the still picture. The huge starting value is clamped to that end, finds
  // no phase there, and so reads as STILL.
  const last = loop?.phases.length ?? 0;
  // Each measures itself, on a page of thousands of pieces.
  const [stand, setStand] = useState<HTMLElement | null>(null);
  // The element is kept in state and not in a ref, because setting it draws again and gives this
  // hook the real element. The scene is mounted once `isNear` is true; until then there is no loop
  // and the slider ends at 0.
  const isNear = useNearOnce(stand, null);
  return (
    <figure ref={setStand} className="kit-scene">
      {isNear && <SceneHold value={hold}>{children}</SceneHold>}
      <figcaption>
        <label htmlFor={sliderId}>{name}</label>
        <input
          id={sliderId}
          type="range"
          min={-1}
          max={last}
          value={Math.min(beat ?? -1, last)}
          onChange={({ target }) => setBeat(target.valueAsNumber < 0 ? null : target.valueAsNumber)}
        />
        <output htmlFor={sliderId}>{beat === null ? 'playing' : (loop?.phases[beat]?.id ?? STILL)}</output>
      </figcaption>
    </figure>
  );
}

/**
 * The last sign is several code points joined into one picture. The beats are therefore counted by
 * `graphemes`, as `length` would count its parts.
 */
const WORDS = 'Thank you all! 👩‍🚀';

/** A pointer and a finger, typed words, and a press that shows. */
function SampleScene(): ReactNode {
  const { locale } = useTranslation();
  const root = useRef<HTMLDivElement>(null);
  const [field, button] = [useRef<HTMLDivElement>(null), useRef<HTMLDivElement>(null)];
  // Made once per mount; a new loop object on each drawing would give the clock and the typing
  // different input every time.
  const loop = useMemo(sampleLoop, []);
  const { phase, snap } = useSceneClock(loop, true, false, { passes: Number.POSITIVE_INFINITY });
  const { shown } = useTyping(loop, phase, WORDS, 'en');
  // Gives nothing usable until both elements can be measured. The language is a dependency because
  // it decides the direction of the frame, and with it where the button stands.
  const boxes = useMeasure(root, () => {
    const [at, send] = [boxWithin(field.current, root.current), boxWithin(button.current, root.current)];
    return at && send && { field: at, send };
  }, [locale]);
  // The still picture counts as having reached each beat. It therefore shows the button as sent
  // and the finger resting on it, while the pointer is hidden because 'rest' is reached.
  const has = (id: string): boolean => phase === STILL || phaseReached(loop, phase, id);
  // The target jumps from the field to the button at 'aim-send', and `at` is the middle of that
  // box. Before anything is measured it is 0, 0.
  const aim = boxes && (has('aim-send') ? boxes.send : boxes.field);
  const at = { x: aim ? aim.x + aim.w / 2 : 0, y: aim ? aim.y + aim.h / 2 : 0 };
  return (
    <SceneFrame id="sample" phase={phase} snap={snap} paused={false} rtl={isRtlLocale(locale)} rootRef={root}>
      <div className="kit-sc-line">
        <div ref={field} className="kit-sc-field">
          {shown}
        </div>
        <div ref={button} className="kit-sc-send" data-on={has('sent') || undefined} />
      </div>
      <Cursor
        {...at}
        face={has('sent') ? 'move' : 'arrow'}
        pressed={phase.startsWith('press')}
        visible={has('aim-field') && !has('rest')}
      />
      <TapDot {...at} pressed={phase === 'rest'} visible={has('rest')} />
    </SceneFrame>
  );
}

/**
 * The beats have to stand in rising order of `at`. Those after the typing are set relative to
 * `typed`, so a longer text moves them along and keeps the gaps between them.
 */
function sampleLoop(): SceneLoop {
  const phases: SceneBeat[] = [
    { id: 'idle', at: 0 },
    { id: 'aim-field', at: 300 },
    { id: 'press-field', at: 1000 },
  ];
  const typed = pushTyping(phases, 1200, typeSteps(graphemes(WORDS).length), 90);
  phases.push(
    { id: 'aim-send', at: typed + 200 },
    { id: 'press-send', at: typed + 900 },
    { id: 'sent', at: typed + 1050 },
    { id: 'rest', at: typed + 1800 },
    { id: 'fade', at: typed + 3000 },
  );
  // 'fade' begins at typed + 3000, which leaves 450 for it before the loop ends. A later last beat
  // needs a longer duration.
  return { duration: typed + 3450, phases, still: STILL };
}
