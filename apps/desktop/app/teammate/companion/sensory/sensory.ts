// The page's own sounds and taps: one kit for all of the teammate's screens, made when the first of them needs it.

import { createLogger } from '../../../core/log/logger.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { SENSORY_MOMENTS, type SensoryMoment } from './decide.ts';
import { GESTURES } from './gestures.ts';
import { createSensoryKit, type SensoryHost, type SensoryKit } from './kit.ts';
import { build } from './phone-host.ts';
import { createSensorySettingsStore } from './settings.ts';

const FILES = import.meta.glob<string>('./sounds/*.wav', { query: '?url', import: 'default', eager: true });

/** The screen is drawn first. */
const READY_MS = 1000;

let kit: SensoryKit | null = null;

export function sensory(): SensoryKit {
  kit ??= makeKit();
  return kit;
}

function makeKit(): SensoryKit {
  let host: SensoryHost | null | undefined;
  const made = createSensoryKit({
    view: window,
    settings: createSensorySettingsStore(storageHere(), window),
    host() {
      host ??= isNativeShell() ? build() : null;
      return host;
    },
    now: () => performance.now(),
    soundOf: Object.fromEntries(
      SENSORY_MOMENTS.map((moment) => [moment, FILES[`./sounds/${moment}.wav`]!]),
    ) as Record<SensoryMoment, string>,
    // Safari.
    syncUnlock: /Apple/.test(navigator.vendor),
    isBackground: () => document.visibilityState === 'hidden',
    wasTouched: () => navigator.userActivation?.hasBeenActive ?? false,
    log: createLogger('sensory'),
  });
  for (const name of GESTURES) {
    window.addEventListener(name, made.onGesture, { capture: true, passive: true });
  }
  // The press that led here came before anybody listened.
  if (navigator.userActivation?.hasBeenActive && made.settings.get().enabled) {
    setTimeout(() => void made.unlock(), READY_MS);
  }
  return made;
}

/** A browser that keeps nothing refuses even the question. */
function storageHere(): Storage | null {
  try {
    return window.localStorage;
  } catch {
    return null;
  }
}
