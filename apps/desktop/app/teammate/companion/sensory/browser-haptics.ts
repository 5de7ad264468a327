// One tap under a press, outside the moments' rules.
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { SENSORY_SETTINGS_KEY } from './settings.ts';

/** "generic" follows an ask or a send, "alignment" a suggestion that was picked. */
export type HapticKind = 'generic' | 'alignment';

/**
 * playHaptic tries `native` first and falls to `vibrate` when it is null; with both null the
 * answer is 'none'.
 */
export interface HapticEnvironment {
  reducedMotion: boolean;
  enabled: boolean;
  native: ((kind: HapticKind) => void) | null;
  vibrate: ((pattern: number[]) => void) | null;
}

export const VIBRATE: Readonly<Record<HapticKind, readonly number[]>> = { generic: [12], alignment: [6] };

export function browserHapticEnv(view: Window = window): HapticEnvironment {
  const { navigator } = view;
  return {
    reducedMotion: prefersReducedMotion(),
    enabled: isOn(view),
    native: null,
    vibrate: typeof navigator.vibrate === 'function' ? (pattern) => void navigator.vibrate(pattern) : null,
  };
}

/** It never fails. */
export function playHaptic(
  kind: HapticKind,
  { reducedMotion, enabled, native, vibrate }: HapticEnvironment = browserHapticEnv(),
): 'off' | 'native' | 'vibrate' | 'none' {
  // This comes before either output is touched, so 'off' means that nothing was tried.
  if (reducedMotion || !enabled) return 'off';
  try {
    if (native) {
      // If this throws, the answer is 'none': the vibration isn't tried in its place.
      native(kind);
      return 'native';
    }
    if (vibrate) {
      vibrate([...VIBRATE[kind]]);
      return 'vibrate';
    }
  } catch {
    // Nothing is felt.
  }
  return 'none';
}

function isOn(view: Window): boolean {
  try {
    // Object() makes a stored null or 7 readable, so asking for `enabled` doesn't throw. Just a
    // stored false switches taps off; a missing value or "no" leaves them on.
    return Object(JSON.parse(view.localStorage.getItem(SENSORY_SETTINGS_KEY) ?? '{}')).enabled !== false;
  } catch {
    // Refused storage or broken JSON counts as switched on.
    return true;
  }
}
