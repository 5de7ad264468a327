// How a tile's figure comes up: from 0 to 1, quick at first. Whoever asks for less motion sees the end at once.
import { useEffect, useState } from 'react';
import { tweenAt } from '../../../core/kit/movement/count-up.ts';
import { useReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';

/** Tiles begin one after another. */
const PLACE_MS = 70;
const COUNT_MS = 700;
const RING_MS = 900;

/** `place` is the tile's among the others, from 0. */
export function useProgress(place: number, isRing: boolean): number {
  return useEased(delayOf(place), isRing ? RING_MS : COUNT_MS);
}

export function delayOf(place: number): number {
  return place * PLACE_MS;
}

export function useEased(delayMs: number, durationMs: number): number {
  const isCalm = useReducedMotion();
  const [share, setShare] = useState(0);
  useEffect(() => {
    if (isCalm) return;
    let frame = 0;
    let start: number | undefined;
    const step = (now: number): void => {
      start ??= now;
      setShare(tweenAt(0, 1, now - start, durationMs, 4));
      if (now - start < durationMs) frame = requestAnimationFrame(step);
    };
    const wait = setTimeout(() => {
      frame = requestAnimationFrame(step);
    }, delayMs);
    return () => {
      clearTimeout(wait);
      cancelAnimationFrame(frame);
    };
  }, [isCalm, delayMs, durationMs]);
  return isCalm ? 1 : share;
}
