// Speech at another rate, and at an even loudness. What is given stays as it is.
import type { MonoPcm } from './mono-pcm.ts';

/** A windowed sinc. Its weights repeat after a few samples, so they are worked out once for each place between two. */
export function resample({ rate, data }: MonoPcm, target: number): MonoPcm {
  if (rate === target) return { rate, data: data.slice() };
  const cutoff = 0.97 * Math.min(1, target / rate);
  const half = 16 / cutoff;
  const reach = Math.ceil(half);
  const phases = new Map<number, Float64Array>();
  const out = new Float32Array(Math.round((data.length * target) / rate));
  for (let at = 0; at < out.length; at++) {
    const place = at * rate;
    const before = Math.floor(place / target);
    const phase = place - before * target;
    let weights = phases.get(phase);
    if (!weights) {
      weights = weightsAt(phase / target, reach, half, cutoff);
      phases.set(phase, weights);
    }
    let sum = 0;
    let weight = 0;
    const first = before - reach;
    for (let index = Math.max(0, -first); index < weights.length && first + index < data.length; index++) {
      const one = weights[index]!;
      sum += one * data[first + index]!;
      weight += one;
    }
    out[at] = weight ? sum / weight : 0;
  }
  return { rate: target, data: out };
}

/** Quiet speech is raised to the target, loud speech lowered, and nothing ends above 0.89. */
export function evenLoudness(pcm: MonoPcm, target = 0.1): MonoPcm {
  let squares = 0;
  let peak = 0;
  for (const sample of pcm.data) {
    squares += sample * sample;
    peak = Math.max(peak, Math.abs(sample));
  }
  const rms = Math.sqrt(squares / Math.max(1, pcm.data.length));
  if (rms < 1e-5 || peak < 1e-5) return pcm;
  const gain = Math.min(target / rms, 0.89 / peak);
  return Math.abs(gain - 1) <= 0.02 ? pcm : { rate: pcm.rate, data: pcm.data.map((sample) => sample * gain) };
}

/** For the input samples from `reach` before the place to `reach` after it; `between` is how far it lies past the last. */
function weightsAt(between: number, reach: number, half: number, cutoff: number): Float64Array {
  return Float64Array.from({ length: 2 * reach + 2 }, (_, index) => {
    const x = index - reach - between;
    if (Math.abs(x) > half) return 0;
    const t = (x + half) / (2 * half);
    const window = 0.42 - 0.5 * Math.cos(2 * Math.PI * t) + 0.08 * Math.cos(4 * Math.PI * t);
    const y = Math.PI * cutoff * x;
    return (y === 0 ? 1 : Math.sin(y) / y) * window;
  });
}
