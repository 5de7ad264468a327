// Speech without the silence before and after it. Speech engines leave some, and a picture that is to change with the
// first word would come too early.
import type { MonoPcm } from './mono-pcm.ts';

/** Of the loudest sample. */
const HEARD = 0.02;
/** Kept around what is heard, in seconds: soft beginnings and ends belong to the words. */
const MARGIN = 0.01;

export function trimSilence({ rate, data }: MonoPcm): MonoPcm {
  const peak = data.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  const isHeard = (sample: number) => Math.abs(sample) > peak * HEARD;
  const first = data.findIndex(isHeard);
  if (first < 0) return { rate, data: new Float32Array() };
  const margin = Math.round(MARGIN * rate);
  return { rate, data: data.slice(Math.max(0, first - margin), data.findLastIndex(isHeard) + 1 + margin) };
}
