// Whether the person asks for less motion.
import { mediaMatches, useMedia } from '../media-query.ts';

const WISH = '(prefers-reduced-motion: reduce)';

/** False where it can't be asked. */
export function prefersReducedMotion(): boolean {
  return mediaMatches(WISH);
}

/** Follows the wish while the screen lives. */
export function useReducedMotion(): boolean {
  return useMedia(WISH);
}
