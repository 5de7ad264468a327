// What the sounds of slides are made of: noise that sweeps, tones that fade, clicks.
import { seededRandom } from '../../values/seeded-random.ts';

/** Frequencies in hertz: from the first to the peak, then to the last. */
export function sweptNoise(
  seconds: number,
  rate: number,
  [from, peak, to]: readonly [number, number, number],
  damping: number,
  seed: number,
): Float32Array<ArrayBuffer> {
  const random = seededRandom(seed);
  const samples = new Float32Array(Math.round(seconds * rate));
  let low = 0;
  let band = 0;
  for (let at = 0; at < samples.length; at++) {
    const progress = at / samples.length;
    const centre =
      progress < 0.5 ? from + (peak - from) * progress * 2 : peak + (to - peak) * (progress - 0.5) * 2;
    const f = 2 * Math.sin((Math.PI * Math.min(centre, rate / 4)) / rate);
    low += f * band;
    const high = 2 * random() - 1 - low - damping * band;
    band += f * high;
    samples[at] = band * Math.sin(Math.PI * progress) ** 1.6;
  }
  return samples;
}

export interface Partial {
  hertz: number;
  amplitude: number;
  /** Seconds until little is left. */
  decay: number;
}

export function tone(
  seconds: number,
  rate: number,
  partials: readonly Partial[],
  attack = 0.004,
): Float32Array<ArrayBuffer> {
  return Float32Array.from({ length: Math.round(seconds * rate) }, (_, at) => {
    const t = at / rate;
    const sum = partials.reduce(
      (all, { hertz, amplitude, decay }) =>
        all + amplitude * Math.sin(2 * Math.PI * hertz * t) * Math.exp(-t / decay),
      0,
    );
    return sum * Math.min(1, t / attack);
  });
}

/** Adds a click to the samples. */
export function clickAt(
  samples: Float32Array,
  seconds: number,
  rate: number,
  random: () => number,
  gain: number,
  hertz: number,
): void {
  const start = Math.round(seconds * rate);
  const end = Math.min(samples.length, start + Math.round(0.018 * rate));
  for (let at = start; at < end; at++) {
    const t = (at - start) / rate;
    const body = 0.6 * (2 * random() - 1) + 0.6 * Math.sin(2 * Math.PI * hertz * t);
    samples[at]! += gain * Math.exp(-t / 0.0035) * body;
  }
}

/** Changes the samples: their largest becomes `peak`, and both ends fade. */
export function normalise(samples: Float32Array<ArrayBuffer>, peak = 0.8): Float32Array<ArrayBuffer> {
  const largest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  if (largest) for (let at = 0; at < samples.length; at++) samples[at]! *= peak / largest;
  const edge = Math.min(64, Math.floor(samples.length / 4));
  for (let at = 0; at < edge; at++) {
    samples[at]! *= at / edge;
    samples[samples.length - 1 - at]! *= at / edge;
  }
  return samples;
}
