/**
 * Knows when animations are over. Whoever renders a film of a deck stops its animations and moves their time by hand, so
 * their own word for being finished isn't enough.
 */
const NEAR_END_MS = 0.5;

export function isOver(animation: Animation): boolean {
  if (animation.playState === 'finished' || animation.playState === 'idle') return true;
  const end = Number(animation.effect?.getComputedTiming().endTime);
  return Number(animation.currentTime ?? 0) >= end - NEAR_END_MS;
}

/** How far one is, from 0 to 1, as its easing has it. */
export function progressOf(animation: Animation): number {
  const timing = animation.effect?.getComputedTiming();
  return timing?.progress ?? (Number(animation.currentTime ?? 0) <= Number(timing?.delay) ? 0 : 1);
}

/** Calls `draw` for each picture of the screen until all are over, then `done`. Answers how to stop that. */
export function watchPlay(animations: readonly Animation[], done: () => void, draw?: () => void): () => void {
  let frame = 0;
  const look = () => {
    draw?.();
    if (animations.every(isOver)) done();
    else frame = requestAnimationFrame(look);
  };
  draw?.();
  frame = requestAnimationFrame(look);
  return () => cancelAnimationFrame(frame);
}

export function prefersCalm(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
