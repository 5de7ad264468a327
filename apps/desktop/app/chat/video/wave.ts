// Bars that look like speech: phrases of five to thirteen, with a pause after each. The same words always look the same.
import { firstHash } from '#shared/text/content-hash.ts';

export const BARS = 48;
const PAUSE = 0.14;

/** Heights from 0 to 1. */
export function waveOf(seed: string, bars = BARS): number[] {
  const random = randomFrom(firstHash(seed));
  const heights: number[] = [];
  while (heights.length < bars) {
    const phrase = 5 + Math.floor(9 * random());
    for (let bar = 1; bar < phrase; bar++) heights.push(Math.round((0.3 + 0.7 * random()) * 100) / 100);
    heights.push(PAUSE);
  }
  return heights.slice(0, bars);
}

/** Xorshift; a thousand different numbers from 0 to 0.999. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return ((state >>> 0) % 1000) / 1000;
  };
}
