// Chance that is always the same: a name or a ref looks alike each time it is drawn.
import { seededRandom } from '#shared/values/seeded-random.ts';

/** 32 bits with a sign. */
export function seedOf(text: string): number {
  let seed = 2_166_136_261;
  for (const letter of text) seed = Math.imul(seed ^ letter.charCodeAt(0), 16_777_619);
  return seed | 0;
}

/** A whole number, never below 0. */
export const hash = (name: string): number => seedOf(name) >>> 0;

/** Gives numbers from 0 to 1, the same ones for the same seed. */
export const rnd = (seed: number): (() => number) => seededRandom(seed);
