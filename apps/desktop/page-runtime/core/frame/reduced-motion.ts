/** Whether the person asked for less motion: then chrome appears and goes at once. */
export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
