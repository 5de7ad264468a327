// Chance that can be repeated: the same seed gives the same face. And the few curves that motion is made of.
import { scrambled, seededRandom } from '#shared/values/seeded-random.ts';

/** Numbers from 0 up to 1, always the same ones for a seed. */
export const rng = seededRandom;

/** The number from 0 up to 1 that stands at a place of a seed's endless row. */
export function hash01(seed: number, index: number): number {
  return scrambled((Math.imul(seed | 0, 0x9e3779b1) ^ Math.imul(index + 1, 0x85ebca6b)) >>> 0);
}

/** Wanders between −1 and 1 without a jump. */
export function smoothNoise(x: number, seed: number): number {
  const before = Math.floor(x);
  const from = hash01(seed, before);
  const to = hash01(seed, before + 1);
  return 2 * (from + (to - from) * easeInOut(x - before)) - 1;
}

export function easeInOut(progress: number): number {
  const p = Math.min(1, Math.max(0, progress));
  return p * p * (3 - 2 * p);
}

/** A pulse from 0 over 1 back to 0, highest at `peak`. */
export function bump(progress: number, peak: number): number {
  if (progress <= 0 || progress >= 1) return 0;
  return progress < peak ? easeInOut(progress / peak) : 1 - easeInOut((progress - peak) / (1 - peak));
}

const MOST_GAPS = 4000;

/** Taps in uneven gaps, each a pulse of `width` ms at the beginning of its gap. */
export function tapAt(time: number, seed: number, least: number, greatest: number, width: number): number {
  const gap = gapAt(time, seed + 101, least, greatest);
  return gap ? bump(gap.into / width, 0.35) : 0;
}

/** Which of the uneven gaps that follow one another from time 0 holds the time, and how far into it. */
export function gapAt(
  time: number,
  seed: number,
  least: number,
  greatest: number,
): { index: number; into: number } | null {
  let start = 0;
  for (let index = 0; index < MOST_GAPS; index += 1) {
    const length = least + hash01(seed, index) * (greatest - least);
    if (time < start + length) return { index, into: time - start };
    start += length;
  }
  return null;
}
