// Bars that look like speech: phrases of five to thirteen, with a pause after each. The same words always look the same.

export const BARS = 48;
const PAUSE = 0.14;

/** Heights from 0 to 1. */
export function waveOf(seed: string, bars = BARS): number[] {
  const random = randomFrom(hashOf(seed));
  const heights: number[] = [];
  while (heights.length < bars) {
    const phrase = 5 + Math.floor(9 * random());
    for (let bar = 1; bar < phrase; bar++) heights.push(Math.round((0.3 + 0.7 * random()) * 100) / 100);
    heights.push(PAUSE);
  }
  return heights.slice(0, bars);
}

/** FNV-1a. */
function hashOf(text: string): number {
  let hash = 2_166_136_261;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619);
  return hash;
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
