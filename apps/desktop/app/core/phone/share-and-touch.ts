// Two things that the phone does with the app: its own sheet for sharing, and a beat under the finger.
import { hasNativeCap, nativeCall, nativeInfo } from './bridge.ts';

/** Null outside the phone program. */
export function shellPlatform(): 'ios' | 'android' | null {
  return nativeInfo()?.platform ?? null;
}

export function canShareNatively(): boolean {
  return (
    hasNativeCap('share.sheet') || (typeof navigator !== 'undefined' && typeof navigator.share === 'function')
  );
}

/** One beat, such as "success". Where the phone can't, nothing happens. */
export function nativeHaptic(style: string): void {
  if (hasNativeCap('haptics.impact')) void nativeCall('haptics.impact', { style }).catch(() => {});
}
