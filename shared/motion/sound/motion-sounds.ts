// The four sounds that steps and transitions of slides can make. They are worked out when they are needed, the same each
// time, so that no sound file comes with a deck.

import { seededRandom } from '../../values/seeded-random.ts';
import type { MotionSound } from '../effects.ts';
import { clickAt, normalise, sweptNoise, tone } from './synthesis.ts';
import { encodeWav, MOTION_SOUND_RATE } from './wav.ts';

export function motionSoundSamples(id: MotionSound): Float32Array<ArrayBuffer> {
  return normalise(SOUNDS[id](MOTION_SOUND_RATE), LOUDNESS[id]);
}

export function motionSoundWav(id: MotionSound): Uint8Array<ArrayBuffer> {
  const known = files.get(id) ?? encodeWav(motionSoundSamples(id));
  files.set(id, known);
  return known;
}

const files = new Map<MotionSound, Uint8Array<ArrayBuffer>>();
const LOUDNESS: Record<MotionSound, number> = { whoosh: 0.55, pop: 0.7, click: 0.6, chime: 0.6 };

const SOUNDS: Record<MotionSound, (rate: number) => Float32Array<ArrayBuffer>> = {
  whoosh: (rate) => sweptNoise(0.55, rate, [260, 2600, 420], 0.55, 11),
  /** A short tone that drops, as a bubble does. */
  pop(rate) {
    const samples = tone(0.16, rate, [
      { hertz: 620, amplitude: 1, decay: 0.022 },
      { hertz: 310, amplitude: 0.8, decay: 0.045 },
    ]);
    clickAt(samples, 0, rate, seededRandom(3), 0.25, 1800);
    return samples;
  },
  click(rate) {
    const samples = new Float32Array(Math.round(0.08 * rate));
    const random = seededRandom(5);
    clickAt(samples, 0.004, rate, random, 1, 2400);
    clickAt(samples, 0.03, rate, random, 0.35, 1500);
    return samples;
  },
  /** A fifth and an octave over a low bell. */
  chime: (rate) =>
    tone(1.1, rate, [
      { hertz: 783.99, amplitude: 1, decay: 0.34 },
      { hertz: 1174.66, amplitude: 0.55, decay: 0.26 },
      { hertz: 1567.98, amplitude: 0.4, decay: 0.2 },
      { hertz: 3135.96, amplitude: 0.12, decay: 0.07 },
    ]),
};
