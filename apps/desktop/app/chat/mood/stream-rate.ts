// How fast an answer is written, so that Vyr's pen keeps up with it.

import { useEffect, useRef, useState } from 'react';

export interface StreamSample {
  /** In ms. */
  t: number;
  /** The answer's characters by then. */
  len: number;
}

const STALLED_MS = 900;
const SHORTEST_S = 0.12;
const WINDOW_MS = 1500;
const MEASURE_MS = 400;
/** A pen that changes its pace with every word would stutter. */
const NOTICEABLE = 0.3;

/** Characters a second. */
export function streamRate(samples: readonly StreamSample[], now: number, windowMs = WINDOW_MS): number {
  const last = samples.at(-1);
  if (samples.length < 2 || !last || now - last.t > STALLED_MS) return 0;
  const outside = samples.findLastIndex(({ t }) => t < now - windowMs);
  const first = samples[outside + 1] ?? last;
  const seconds = (last.t - first.t) / 1000;
  return seconds < SHORTEST_S ? 0 : Math.max(0, (last.len - first.len) / seconds);
}

/** The speed of an answer of this length, measured a few times a second while it is written. */
export function useStreamRate(length: number, isWriting: boolean): number {
  const samples = useRef<StreamSample[]>([]);
  const [rate, setRate] = useState(0);
  useEffect(() => {
    if (!isWriting) return;
    const now = performance.now();
    const recent = samples.current.filter(({ t, len }) => now - t <= WINDOW_MS && len <= length);
    samples.current = [...recent, { t: now, len: length }];
  }, [length, isWriting]);
  useEffect(() => {
    if (!isWriting) return;
    const timer = setInterval(() => {
      const measured = streamRate(samples.current, performance.now());
      setRate((before) => (Math.abs(measured - before) > before * NOTICEABLE ? measured : before));
    }, MEASURE_MS);
    return () => {
      clearInterval(timer);
      samples.current = [];
      setRate(0);
    };
  }, [isWriting]);
  return rate;
}
