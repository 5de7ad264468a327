/*
 * Draws a count that runs up to its value, and puts such a count into a translated text. CountUp
 * sets its number anew frame by frame, or at once where reduced motion is wanted. Around cuts the
 * text at GAP and sets its children there; a text without a gap comes back unchanged.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { GAP } from './labels.ts';

const COUNTED_MS = 480;

/** Counts from 0 to the value, and again whenever that changes. */
export function CountUp({ value }: { value: number }): ReactNode {
  const isCalm = useReducedMotion();
  const [shown, setShown] = useState(isCalm ? value : 0);
  useEffect(() => {
    if (isCalm) return setShown(value);
    setShown(0);
    const begun = performance.now();
    let frame = requestAnimationFrame(function count(now) {
      // The time of a frame can lie a little before begun, so the part is held at 0 or above.
      const part = Math.min(1, Math.max(0, (now - begun) / COUNTED_MS));
      // Fast at first and slow at the end: for the value 8, half of the time gives 8 * (1 - 0.125)
      // = 7.
      setShown(Math.round(value * (1 - (1 - part) ** 3)));
      if (part < 1) frame = requestAnimationFrame(count);
    });
    // frame holds the id of the latest request, so this ends the run at whatever point it is.
    return () => cancelAnimationFrame(frame);
  }, [value, isCalm]);
  return shown;
}

/** The text, with the children in its gap. */
export function Around({ text, children }: { text: string; children: ReactNode }): ReactNode {
  const [before, after] = text.split(GAP);
  return after === undefined ? (
    text
  ) : (
    <>
      {before}
      {children}
      {after}
    </>
  );
}
