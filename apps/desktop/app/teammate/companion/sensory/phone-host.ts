// What a phone's own program can do for the moments: its taps are finer than a vibration, and it knows whether the phone is
// silent.
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { nativeBridge, type PhoneBridge } from '../../phone/native/capabilities.ts';
import type { SensoryMoment } from './decide.ts';
import type { SensoryHost } from './kit.ts';

/** For programs that don't know the moments. */
export const MOMENT_TO_IMPACT: Readonly<Record<SensoryMoment, string | null>> = {
  askArrived: 'medium',
  autoSent: null,
  found: 'light',
  landed: 'success',
  liftOff: 'light',
};

/** Null outside a phone's program, and where it can do neither. */
export function build(
  { has, call }: PhoneBridge = nativeBridge,
  isPhone: boolean = isNativeShell(),
): SensoryHost | null {
  if (!isPhone) return null;
  const playsMoments = has('moment.play');
  const taps = playsMoments || has('haptics.impact');
  const knowsSilence = has('audio.allowed');
  if (!taps && !knowsSilence) return null;

  /** Silent until it has said otherwise. */
  let isAllowed = false;
  let isAsking = false;
  async function ask(): Promise<void> {
    if (isAsking) return;
    isAsking = true;
    try {
      isAllowed = (await call('audio.allowed', null))?.allowed !== false;
    } catch {
      // Its last word holds.
    } finally {
      isAsking = false;
    }
  }
  if (knowsSilence) {
    void ask();
    document.addEventListener('visibilitychange', () => {
      if (!document.hidden) void ask();
    });
  }

  return {
    ...(taps && { haptics: true }),
    taps: (moment) => (playsMoments ? moment !== 'autoSent' : MOMENT_TO_IMPACT[moment] !== null),
    soundAllowed() {
      if (!knowsSilence) return undefined;
      void ask();
      return isAllowed;
    },
    async haptic(moment) {
      try {
        if (playsMoments) return (await call('moment.play', { moment }))?.ok !== false;
        const style = MOMENT_TO_IMPACT[moment];
        if (!style) return false;
        await call('haptics.impact', { style });
        return true;
      } catch {
        return false;
      }
    },
  };
}
