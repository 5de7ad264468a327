// For tests of laws that hold whatever happens: the same seed tells the same story again.

import { expect } from 'vitest';

/** A whole number from 0 up to, but not including, a bound. */
export type Random = (below: number) => number;

export function randomFrom(seed: number): Random {
  let state = seed * 2654435761 + 1;
  return (below) => {
    state = Math.imul(state ^ (state >>> 15), state | 1);
    state ^= state + Math.imul(state ^ (state >>> 7), state | 61);
    return ((state ^ (state >>> 14)) >>> 0) % below;
  };
}

/** From 1 to as many as are usual, or those that `VITE_SEED` names: `VITE_SEED=7` is that one alone, and `VITE_SEED=1-500` many. */
export function seedsToPlay(usual: number): number[] {
  const [first = 1, last = first] = String(import.meta.env.VITE_SEED ?? `1-${usual}`)
    .split('-')
    .map(Number);
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

/** What a broken law prints at the end of its message: the line that tells this story again. */
export function toldAgainBy(seed: number): string {
  const file = expect.getState().testPath?.replace(/^.*\/(?=(?:apps|shared|scripts|e2e)\/)/, '') ?? '';
  return `VITE_SEED=${seed} npx vitest run ${file}`;
}
