// Whether a media query, as stylesheets have them, holds in this window.
import { useCallback, useSyncExternalStore } from 'react';

/** At this moment; false where it can't be asked. */
export function mediaMatches(query: string): boolean {
  return mediaOf(query)?.matches ?? false;
}

/** A device that is only touched opens its keyboard over the screen when a field takes focus. */
export function isTouchOnly(): boolean {
  return mediaMatches('(pointer: coarse)') && !mediaMatches('(any-pointer: fine)');
}

/** Follows the window while the screen lives. Where it can't be asked, the answer is `unknown`. */
export function useMedia(query: string, unknown = false): boolean {
  const follow = useCallback(
    (hear: () => void) => {
      const media = mediaOf(query);
      media?.addEventListener('change', hear);
      return () => media?.removeEventListener('change', hear);
    },
    [query],
  );
  return useSyncExternalStore(
    follow,
    () => mediaOf(query)?.matches ?? unknown,
    () => unknown,
  );
}

function mediaOf(query: string): MediaQueryList | null {
  try {
    return window.matchMedia(query);
  } catch {
    return null;
  }
}
