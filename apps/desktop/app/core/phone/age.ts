// Some countries want the phone's store to say that a person is old enough before the app opens. A store that can't
// answer lets them in, and is asked again at the next start.
import { resolveConsentRegion } from '../consent/region.ts';
import { createLogger } from '../log/logger.ts';
import { hasNativeCap, nativeCall, onNativeEvent } from './bridge.ts';
import { shellPlatform } from './share-and-touch.ts';

export interface AgeSignal {
  /** "not-required", "verification-required", "declined" or "shared". */
  status: string;
  /** The store says that this person has to tell. */
  required?: boolean;
  /** The range that they shared, in years. */
  lower?: number | null;
  upper?: number | null;
}

export type AgeOutcome = 'pass' | 'verify-in-store' | 'share-age' | 'adults-only';

export const ADULT_AGE = 18;
export const AGE_PASS_KEY = 'lx_age_pass';
const PASS_LASTS_MS = 30 * 24 * 60 * 60_000;
const ASKING_COUNTRIES = ['US', 'BR'];
const PLAY_LISTING = 'https://play.google.com/store/apps/details?id=app.lumivex';

const log = createLogger('native');

export function ageOutcome({ status, required, lower = null, upper = null }: AgeSignal): AgeOutcome {
  const silent: AgeOutcome = required === true ? 'share-age' : 'pass';
  if (status === 'verification-required') return 'verify-in-store';
  if (status === 'declined') return silent;
  if (status !== 'shared') return 'pass';
  if (lower === null && upper === null) return silent;
  return upper !== null && upper < ADULT_AGE ? 'adults-only' : 'pass';
}

export async function ask(): Promise<AgeOutcome> {
  try {
    const signal = await nativeCall<AgeSignal>('age.signal');
    const outcome = ageOutcome(signal);
    log.info('[age] store answered', signal.status, signal.required === true, outcome);
    if (outcome === 'pass') rememberPass();
    return outcome;
  } catch (error) {
    log.warn('[age] the store could not answer — opening, will ask next launch', error);
    return 'pass';
  }
}

/** Settles when the person may go on, or when the gate is up. */
export async function runAgeAssurance(): Promise<void> {
  if (!hasNativeCap('age.signal') || recentlyPassed()) return;
  const country = shellPlatform() === 'android' ? await requestCountry() : null;
  if (!shouldAskStore(country, navigator.language)) return;
  const outcome = await ask();
  if (outcome !== 'pass') await showGate(outcome);
}

/** Where the country isn't known, the language of the phone tells it. */
export function shouldAskStore(country: string | null, language: string): boolean {
  const region = country ?? /-([a-z]{2})\b/i.exec(language)?.[1] ?? '';
  return ASKING_COUNTRIES.includes(region.toUpperCase());
}

async function showGate(first: Exclude<AgeOutcome, 'pass'>): Promise<void> {
  const [{ placeNotice }, { NativeAgeGate }] = await Promise.all([
    import('./notices/notice-place.ts'),
    import('./notices/native-age-gate.tsx'),
  ]);
  const notice = placeNotice('lx-native-age', NativeAgeGate);
  let outcome: AgeOutcome = first;
  let busy = false;

  const draw = () => {
    if (outcome === 'pass') notice.remove();
    else notice.draw({ outcome, busy, onRetry: () => void retry(), onOpenStore });
  };
  const retry = async () => {
    if (busy || outcome === 'pass') return;
    busy = true;
    draw();
    outcome = await ask();
    busy = false;
    draw();
  };
  draw();
  // The person comes back from the store.
  onNativeEvent('app.resumed', () => {
    if (outcome === 'verify-in-store') void retry();
  });
}

function onOpenStore(): void {
  nativeCall('openExternal', { url: PLAY_LISTING }).catch((error) =>
    log.warn('[age] could not open Google Play', error),
  );
}

async function requestCountry(): Promise<string | null> {
  return (await resolveConsentRegion()).country;
}

export function recentlyPassed(now = Date.now()): boolean {
  try {
    const passedAt = Number(localStorage.getItem(AGE_PASS_KEY));
    return passedAt > 0 && now - passedAt < PASS_LASTS_MS;
  } catch {
    return false;
  }
}

export function rememberPass(now = Date.now()): void {
  try {
    localStorage.setItem(AGE_PASS_KEY, String(now));
  } catch {
    // The store is asked again at the next start.
  }
}
