/** For tests that look at colours: what is still coming in, or changing, has only half of its own. */
export function endMovement(): void {
  for (const animation of document.getAnimations())
    if (Number.isFinite(animation.effect?.getComputedTiming().endTime)) animation.finish();
}
