// What a hand feels of the box: through the phone program where there is one, by vibration on other Android phones.
import { hasNativeCap } from '../../../../core/phone/bridge.ts';
import { nativeHaptic } from '../../../../core/phone/share-and-touch.ts';

export interface HapticOutputs {
  native?: ((beat: Beat) => void) | null;
  vibrate?: ((ms: number) => void) | null;
}

export type Beat = 'selection' | 'light' | 'medium';
export type Played = 'native' | 'spaced' | 'vibrate' | 'none';

/** Ticks that follow closer than this are felt as one. */
export const TICK_GAP_MS = 40;

/** Gives the function that plays a pulse of so many ms. */
export function hapticPlayer(
  { native, vibrate }: HapticOutputs,
  now: () => number = () => performance.now(),
): (ms: number) => Played {
  let lastTick = Number.NEGATIVE_INFINITY;
  return (ms) => {
    if (native) {
      const beat = beatOf(ms);
      if (beat === 'selection') {
        if (now() - lastTick < TICK_GAP_MS) return 'spaced';
        lastTick = now();
      }
      native(beat);
      return 'native';
    }
    if (!vibrate) return 'none';
    vibrate(ms);
    return 'vibrate';
  };
}

function beatOf(ms: number): Beat {
  if (ms < 8) return 'selection';
  return ms < 16 ? 'light' : 'medium';
}

/** This device's; it never fails. */
export function hapticsHere(): (ms: number) => void {
  const canVibrate = /Android/.test(navigator.userAgent) && typeof navigator.vibrate === 'function';
  const play = hapticPlayer({
    native: hasNativeCap('haptics.impact') ? nativeHaptic : null,
    vibrate: canVibrate ? vibrate : null,
  });
  return (ms) => {
    try {
      play(ms);
    } catch {
      // Nothing is felt.
    }
  };
}

/** Browsers refuse it, and complain, before the person has touched the page. */
function vibrate(ms: number): void {
  if (navigator.userActivation?.hasBeenActive ?? true) navigator.vibrate(ms);
}
