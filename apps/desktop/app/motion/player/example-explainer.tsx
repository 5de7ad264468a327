// Shows people what an explainer is, by playing one. It begins without sound while it is in view; whoever wants to hear it
// goes on from there with the recorded voice.
import { Volume2, VolumeX } from 'lucide-react';
import { type ReactNode, type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import type { MotionPlayer, MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { settledAt } from '#shared/motion/explainer/timing.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './example-explainer.css';
import { loadMotionRuntime, releasePlayer } from './load-runtime.ts';
import {
  examplePlayMilestone,
  loadSampleScript,
  sampleAudioBase,
  sampleScript,
  VIDEO_SAMPLE_STILL_SCENE,
} from './samples.ts';
import { useOnScreen } from './use-on-screen.ts';

interface ExampleExplainerProps {
  sampleId?: string;
  /** Also without sound, whatever the person's language. */
  english?: boolean;
  portrait?: boolean;
  /** What stands below it, in place of the words for what Vyr makes. */
  caption?: string;
  /** 25, 50, 75 and 100 percent, each once. */
  onMilestone?(percent: number): void;
  /** The person wants to hear it. */
  onSound?(): void;
}

interface PlayerState {
  playing: boolean;
  ended: boolean;
  voice: boolean;
  started: boolean;
}

const POLL_MS = 250;
/**
 * Also stands in when sound is asked for and no player is mounted, which makes playback begin at
 * 0.
 */
const NOT_PLAYED: PlayerState = { playing: false, ended: false, voice: true, started: false };

const log = createLogger('ExampleExplainer');

export function ExampleExplainer(props: ExampleExplainerProps): ReactNode {
  const { sampleId = 'jet-engine', english = false, portrait } = props;
  const { t, locale } = useTranslation();
  const block = useRef<HTMLElement>(null);
  const place = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLSpanElement>(null);
  // Kept after loading, so that the change to sound can mount a new player without fetching
  // anything again.
  const source = useRef<{ runtime: MotionPlayerApi; sample: ExplainerScript } | null>(null);
  const player = useRef<MotionPlayer | null>(null);
  // Outlives a single player: if the silent one has reached 25, the one with sound doesn't report
  // 25 again.
  const milestones = useRef(new Set<number>());
  // Callbacks and `t` are read through this ref and so stay out of the dependencies of
  // `mountPlayer`. Otherwise a callback created anew on each render would load and mount the
  // player again each time.
  const latest = useRef({ ...props, t });
  latest.current = { ...props, t };
  const [isReady, setReady] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [hasSound, setSound] = useState(false);
  // Once true, the effect that plays and pauses by visibility leaves the player alone. A ref is
  // enough, since nothing drawn depends on it.
  const tookOver = useRef(false);
  const isOnScreen = useOnScreen(block);
  const isCalm = useReducedMotion();
  const { state, isCovered } = usePlayerState(isReady, player, block, bar);

  const noteMilestone = useCallback((pct: unknown): void => {
    const milestone = examplePlayMilestone(pct);
    if (milestone === null || milestones.current.has(milestone)) return;
    milestones.current.add(milestone);
    tell('milestone', () => latest.current.onMilestone?.(milestone));
  }, []);

  // Replaces whatever player is there with a new one, beginning at `at`. It does nothing until the
  // runtime and the sample are loaded. A new identity of this function, as after a change of
  // locale, runs the loading effect again.
  const mountPlayer = useCallback(
    (withSound: boolean, at: number, autoplay: boolean): void => {
      const host = place.current;
      if (!source.current || !host) return;
      const { runtime, sample } = source.current;
      // A pause that throws must not keep the old player from being released on the next line.
      quietly(() => player.current?.pause());
      releasePlayer(runtime, player.current);
      player.current = null;
      // Sound always goes with the English script, whatever the locale; the `lang` given to the
      // player below follows the same choice.
      const isEnglish = withSound || english;
      const options = { english: isEnglish, t: latest.current.t, lang: locale || 'en', withAudio: withSound };
      const script = sampleScript(sample, { ...options, id: sampleId });
      if (sampleId !== 'jet-engine') delete script._kit3d;
      try {
        const mounted = runtime.mount(host, script, {
          lang: isEnglish ? 'en' : locale || 'en',
          captions: true,
          audioBase: sampleAudioBase(sampleId),
          ...(portrait === undefined ? {} : { portrait }),
        });
        mounted._emit = (event, extra) => event === 'watch' && noteMilestone(extra?.pct);
        player.current = mounted;
        mounted.ready.then(
          () => {
            // The player may have been released or replaced before it was ready; only the current
            // one may seek, play or mark the block as ready.
            if (player.current !== mounted) return;
            host.dataset.ready = '';
            setReady(true);
            if (at > 0) mounted.seek(at, !autoplay);
            if (autoplay) mounted.play();
          },
          (error) => log.warn('[video-example] player not ready', String(error).slice(0, 120)),
        );
      } catch (error) {
        log.warn('[video-example] mount failed', String(error).slice(0, 120));
        setFailed(true);
      }
    },
    [english, locale, portrait, sampleId, noteMilestone],
  );

  useEffect(() => {
    // Loading can't be called off, so an answer that comes after unmounting or after a change of
    // sample is dropped by this flag.
    let isWanted = true;
    Promise.all([loadMotionRuntime(), loadSampleScript(sampleId)]).then(
      ([runtime, sample]) => {
        if (!isWanted) return;
        source.current = { runtime, sample };
        mountPlayer(false, 0, false);
      },
      () => isWanted && setFailed(true),
    );
    return () => {
      isWanted = false;
      releasePlayer(source.current?.runtime ?? null, player.current);
      player.current = null;
    };
  }, [mountPlayer, sampleId]);

  // Whoever has asked for sound decides themselves when it plays.
  const mayPlay = isReady && isOnScreen && !isCovered && !isCalm;
  // Plays only while the block is ready, in view, not covered and motion is welcome; when one of
  // these ends, it pauses.
  useEffect(() => {
    const shown = player.current;
    if (!shown || tookOver.current) return;
    const still = shown.scenes[VIDEO_SAMPLE_STILL_SCENE];
    if (mayPlay) shown.play();
    else if (isReady) shown.pause();
    // With reduced motion nothing starts by itself, so a settled scene is drawn in place of the
    // beginning. Only at time 0, so that a position already reached isn't painted over.
    if (isReady && isCalm && still && shown.t === 0) shown.render(settledAt(still));
  }, [mayPlay, isReady, isCalm]);

  // The first press mounts a player with sound; later presses steer that player.
  function onSoundPress(): void {
    const shown = player.current;
    if (hasSound && shown) {
      const isHeard = shown.playing && shown.voice !== false;
      // Heard: the click on the player's own control mutes it. Muted: the same click brings the
      // voice back. Paused with its voice on: no click, it only plays on.
      if (isHeard || shown.voice === false)
        shown.root.querySelector<HTMLElement>('[data-lxm-control="voice"]')?.click();
      if (!isHeard && !shown.playing) shown.play();
      return;
    }
    tell('sound', () => latest.current.onSound?.());
    // Read before `mountPlayer` releases the silent player. Stopped at 12 seconds, the new one
    // goes on from 12; after the end it starts at 0.
    const { started, ended } = shown ? stateOf(shown) : NOT_PLAYED;
    tookOver.current = true;
    setSound(true);
    mountPlayer(true, started && !ended ? shown!.t : 0, true);
  }

  // Taken from the polled state, so the button may lag behind the player by up to a quarter of a
  // second.
  const isHeard = hasSound && state.playing && state.voice;
  return (
    <figure ref={block} className="exv" data-testid="example-explainer">
      <div className="exv-frame" data-portrait={portrait || undefined}>
        <div ref={place} className="exv-player" />
        {hasFailed && <p role="status">{t('motion.exampleFailed')}</p>}
        {!hasFailed && !isReady && <span className="exv-wait" />}
      </div>
      <div className="exv-line" aria-hidden="true">
        <span ref={bar} />
      </div>
      {!hasFailed && (
        <figcaption>
          <span>{props.caption ?? t('motion.example')}</span>
          <Button look="outline" disabled={!isReady} onClick={onSoundPress}>
            {isHeard ? <VolumeX size={16} aria-hidden="true" /> : <Volume2 size={16} aria-hidden="true" />}
            {t(isHeard ? 'motion.exampleMute' : 'motion.exampleSound')}
          </Button>
        </figcaption>
      )}
    </figure>
  );
}

/** Looks at the player now and then: it tells of no change itself. */
function usePlayerState(
  isReady: boolean,
  player: RefObject<MotionPlayer | null>,
  block: RefObject<HTMLElement | null>,
  bar: RefObject<HTMLElement | null>,
): { state: PlayerState; isCovered: boolean } {
  const [state, setState] = useState(NOT_PLAYED);
  const [isCovered, setCovered] = useState(false);
  useEffect(() => {
    if (!isReady) return;
    const look = () => {
      setCovered(isUnderDialog(block.current));
      const shown = player.current;
      if (!shown) return;
      const now = stateOf(shown);
      // Handing back the same object lets React skip the render when a look finds nothing new.
      setState((before) => (isSame(before, now) ? before : now));
      if (shown.duration > 0 && bar.current) {
        // Written straight to the element, so progress causes no render. At 15 of 60 seconds the
        // bar gets `scaleX(0.2500)`; a time outside the film is held between 0 and 1.
        const part = Math.min(1, Math.max(0, shown.t / shown.duration));
        bar.current.style.transform = `scaleX(${part.toFixed(4)})`;
      }
    };
    // The first look comes at once, not after the first interval.
    look();
    const timer = setInterval(look, POLL_MS);
    return () => clearInterval(timer);
  }, [isReady, player, block, bar]);
  return { state, isCovered };
}

function stateOf({ playing, root, t, duration, voice }: MotionPlayer): PlayerState {
  const started = root.classList.contains('has-played');
  // The end has a tolerance of 0.15 seconds: a film of 60 counts as ended from 59.85 on, if it has
  // played and stands still. A `voice` that isn't set counts as on.
  return { playing, started, ended: started && !playing && t >= duration - 0.15, voice: voice !== false };
}

function isSame(one: PlayerState, other: PlayerState): boolean {
  return (Object.keys(one) as (keyof PlayerState)[]).every((key) => one[key] === other[key]);
}

/** A dialog that contains the block covers nothing of it. */
function isUnderDialog(block: Element | null): boolean {
  // Any modal dialog with a size counts, wherever it lies on the screen; one of zero width or
  // height is taken as not shown.
  return [...document.querySelectorAll('[aria-modal="true"]')].some((dialog) => {
    const { width, height } = dialog.getBoundingClientRect();
    return width > 0 && height > 0 && !dialog.contains(block);
  });
}

/**
 * Runs a callback of the parent. If it throws, that is logged and the caller goes on, so the sound
 * still starts when `onSound` fails.
 */
function tell(what: string, run: () => void): void {
  try {
    run();
  } catch (error) {
    log.warn(`[video-example] ${what} handler failed`, error);
  }
}

function quietly(run: () => void): void {
  try {
    run();
  } catch {
    // It goes anyway.
  }
}
