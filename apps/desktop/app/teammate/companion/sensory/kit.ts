// The sounds and taps of the teammate's moments, under one switch. Nothing here ever fails towards whoever plays one.
import type { createLogger } from '../../../core/log/logger.ts';
import { audioSessionLender } from './audio-session.ts';
import { decide, type LastPlay, MOMENT_SPECS, type SensoryDecision, type SensoryMoment } from './decide.ts';
import { isActivation, RELEASES } from './gestures.ts';
import type { SensorySettingsStore } from './settings.ts';
import { createSounds, type SoundsOptions } from './sounds.ts';

/** What the program around the page can do. */
export interface SensoryHost {
  haptics?: boolean;
  /** Without it, every moment. */
  taps?(moment: SensoryMoment): boolean;
  /** False while the device keeps the page silent; undefined where that can't be told. */
  soundAllowed?(): boolean | undefined;
  /** True when it was felt. */
  haptic(moment: SensoryMoment): Promise<boolean>;
}

export interface SensoryKitOptions {
  view: Window;
  settings: SensorySettingsStore;
  host(): SensoryHost | null;
  now(): number;
  soundOf: SoundsOptions['soundOf'];
  /** The browser wants sounds to be unlocked inside the press itself. */
  syncUnlock: boolean;
  isBackground(): boolean;
  /** The person has touched the page before the kit was there. */
  wasTouched(): boolean;
  log: Pick<ReturnType<typeof createLogger>, 'debug' | 'warn' | 'isEnabled'>;
}

export interface SensoryPlay {
  moment: SensoryMoment;
  atMs: number;
  decision: SensoryDecision;
}

export interface SensoryKit {
  settings: SensorySettingsStore;
  /** A sample is played whatever was played just before. */
  play(moment: SensoryMoment, options?: { sample?: boolean }): SensoryDecision;
  unlock(): Promise<void>;
  /** Is given the page's presses. */
  onGesture(event: Event): void;
  /** The last plays, the newest at the end. */
  history(): readonly SensoryPlay[];
}

const HISTORY = 20;

export function createSensoryKit(options: SensoryKitOptions): SensoryKit {
  const { view, settings, now, syncUnlock, log } = options;
  let touched = false;
  let last: LastPlay | null = null;
  let lastAt: Partial<Record<SensoryMoment, number>> = {};
  let history: SensoryPlay[] = [];

  const warn: SoundsOptions['warn'] = (line, error, moment) =>
    log.warn(line, { ...(moment && { moment }), error: error instanceof Error ? error.name : 'unknown' });
  const sounds = createSounds({
    view: view as Window & typeof globalThis,
    soundOf: options.soundOf,
    now,
    onStart: audioSessionLender(view),
    warn,
  });

  function hostNow(): SensoryHost | null {
    try {
      return options.host();
    } catch {
      return null;
    }
  }

  const wantsSound = () => {
    const { enabled, muted } = settings.get();
    return enabled && !muted;
  };
  const isTouched = () => touched || options.wasTouched();

  function feel(moment: SensoryMoment, haptic: SensoryDecision['haptic'], host: SensoryHost | null): void {
    try {
      if (haptic === 'host') host!.haptic(moment).catch(() => {});
      if (haptic === 'vibrate') view.navigator.vibrate([...MOMENT_SPECS[moment].vibrate]);
    } catch (error) {
      warn('[sensory] haptic failed', error, moment);
    }
  }

  function unlock(): Promise<void> {
    touched = true;
    return sounds.unlock();
  }

  return {
    settings,
    unlock,
    history: () => history,

    play(moment, { sample = false } = {}) {
      const atMs = now();
      const host = hostNow();
      const decision = decide(moment, {
        ...settings.get(),
        systemMuted: host?.soundAllowed?.() === false,
        background: options.isBackground(),
        gestureSeen: isTouched(),
        canVibrate: typeof view.navigator.vibrate === 'function',
        hostHaptics: host?.haptics === true && (host.taps?.(moment) ?? true),
        nowMs: atMs,
        last: sample ? null : last,
        lastAt: sample ? {} : lastAt,
      });
      if (decision.sound || decision.haptic) {
        last = { moment, atMs };
        lastAt = { ...lastAt, [moment]: atMs };
      }
      history = [...history, { moment, atMs, decision }].slice(-HISTORY);
      if (log.isEnabled('debug')) log.debug('[sensory] play', { moment, ...decision.why });
      if (decision.sound) {
        sounds.play(moment, atMs, syncUnlock).catch((error) => warn('[sensory] output failed', error, moment));
      }
      feel(moment, decision.haptic, host);
      return decision;
    },

    onGesture(event) {
      const { userActivation } = view.navigator;
      if (!event.isTrusted) return;
      const isPress = isActivation(event, userActivation);
      if (isPress) touched = true;
      if (syncUnlock) {
        if (isPress && wantsSound()) void sounds.unlock();
        return;
      }
      if (RELEASES.has(event.type) && isTouched() && wantsSound()) void sounds.unlockSoon();
    },
  };
}
