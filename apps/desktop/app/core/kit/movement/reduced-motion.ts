// Whether the person asks for less motion.

import { useSyncExternalStore } from 'react';

const WISH = '(prefers-reduced-motion: reduce)';

/** False where it can't be asked. */
export function prefersReducedMotion(): boolean {
  return query()?.matches ?? false;
}

/** Follows the wish while the screen lives. */
export function useReducedMotion(): boolean {
  return useSyncExternalStore(subscribe, prefersReducedMotion, () => false);
}

function subscribe(hear: () => void): () => void {
  const wish = query();
  wish?.addEventListener('change', hear);
  return () => wish?.removeEventListener('change', hear);
}

function query(): MediaQueryList | null {
  try {
    return window.matchMedia(WISH);
  } catch {
    return null;
  }
}
