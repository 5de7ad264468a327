// Plays the moments' sounds: read once, kept in memory, and all through one graph. A browser lets a page make sounds only
// once the person has touched it.
import { SENSORY_MOMENTS, type SensoryMoment } from './decide.ts';

/** A sound that would begin later is left out: it would belong to nothing on the screen any more. */
export const LATE_SOUND_MS = 300;

const IDLE_MS = 1000;

type AudioView = Pick<Window, 'setTimeout' | 'requestAnimationFrame'> &
  Partial<Pick<Window, 'requestIdleCallback' | 'fetch'>> & {
    AudioContext?: typeof AudioContext;
    webkitAudioContext?: typeof AudioContext;
  };

export interface SoundsOptions {
  view: AudioView;
  /** The sounds' addresses. */
  soundOf: Readonly<Record<SensoryMoment, string>>;
  now(): number;
  /** Hears how long each one takes. */
  onStart(ms: number): void;
  warn(line: string, error: unknown, moment?: SensoryMoment): void;
}

export interface Sounds {
  /** Inside a press, or right after one. */
  unlock(): Promise<void>;
  /** Where a press needn't wait for it: once the page has been drawn and has nothing else to do. */
  unlockSoon(): Promise<void>;
  /** With `atOnce` the browser wants it inside the press. */
  play(moment: SensoryMoment, decidedAt: number, atOnce: boolean): Promise<void>;
}

export function createSounds({ view, soundOf, now, onStart, warn }: SoundsOptions): Sounds {
  const sounds = new Map<SensoryMoment, AudioBuffer>();
  let context: AudioContext | null = null;
  let master: GainNode | null = null;
  let unlocking: Promise<void> | null = null;
  let resuming: Promise<void> | null = null;
  let loading: Promise<void> | null = null;

  function makeContext(): void {
    const Context = view.AudioContext ?? view.webkitAudioContext;
    if (!Context) return;
    context = new Context({ latencyHint: 'interactive' });
    master = context.createGain();
    master.gain.value = 1;
    master.connect(context.destination);
    const silence = context.createBufferSource();
    silence.buffer = context.createBuffer(1, 1, context.sampleRate);
    silence.connect(master);
    silence.start();
  }

  /** Asked anew each time: a browser may let it begin only inside the press that asks. */
  function resume(): Promise<void> {
    if (!context || context.state === 'running') return Promise.resolve();
    const now = context.resume().finally(() => {
      if (resuming === now) resuming = null;
    });
    resuming = now;
    return now;
  }

  async function load(): Promise<void> {
    const { fetch } = view;
    if (!context || !fetch) return;
    const decoder = context;
    loading ??= Promise.all(
      SENSORY_MOMENTS.map(async (moment) => {
        try {
          const answer = await fetch.call(view, soundOf[moment]);
          if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
          sounds.set(moment, await decoder.decodeAudioData(await answer.arrayBuffer()));
        } catch (error) {
          warn('[sensory] sound did not load', error, moment);
        }
      }),
    ).then(() => {});
    await loading;
  }

  async function unlock(): Promise<void> {
    try {
      if (!context) makeContext();
      const resumed = resume();
      void load();
      await resumed;
    } catch (error) {
      warn('[sensory] audio unlock failed', error);
    }
  }

  function unlockSoon(): Promise<void> {
    if (context) return unlock();
    unlocking ??= idle(view)
      .then(unlock)
      .finally(() => {
        unlocking = null;
      });
    return unlocking;
  }

  function start(moment: SensoryMoment, decidedAt: number): void {
    const sound = sounds.get(moment);
    if (!sound || !context || !master || context.state !== 'running') return;
    if (now() - decidedAt > LATE_SOUND_MS) return;
    onStart(Math.ceil(sound.duration * 1000));
    const source = context.createBufferSource();
    source.buffer = sound;
    source.connect(master);
    source.start();
  }

  return {
    unlock,
    unlockSoon,
    async play(moment, decidedAt, atOnce) {
      if (context) void resume().catch(() => {});
      else void (atOnce ? unlock() : unlockSoon());
      if (unlocking) await unlocking;
      if (!sounds.has(moment)) await load();
      if (resuming) await resuming;
      start(moment, decidedAt);
    },
  };
}

/** After the next frame, when the page has nothing else to do. */
function idle(view: AudioView): Promise<void> {
  return new Promise((go) => {
    view.requestAnimationFrame(() => {
      if (view.requestIdleCallback) view.requestIdleCallback(() => go(), { timeout: IDLE_MS });
      else view.setTimeout(go, 0);
    });
  });
}
