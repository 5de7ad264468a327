// A number that counts up to what was found. It writes its own text, so that a preview under way draws nothing anew.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { tweenAt } from '../core/kit/movement/count-up.ts';
import { prefersReducedMotion } from '../core/kit/movement/reduced-motion.ts';
import { formatNumber } from '../core/words/figures.ts';
import { useTranslation } from '../core/words/provider.tsx';

export interface CountUpProps {
  value: number;
  /** In milliseconds. */
  dur?: number;
  className?: string;
  minDigits?: number;
}

export function CountUp({ value, dur = 700, className, minDigits = 1 }: CountUpProps): ReactNode {
  const { locale } = useTranslation();
  const element = useRef<HTMLSpanElement>(null);
  // Outlives the effect's runs: if value changes while 30 is shown on the way to 50, the next
  // count starts from 30, not from 0.
  const shown = useRef(0);
  useLayoutEffect(() => {
    const write = (next: number): void => {
      shown.current = next;
      element.current!.textContent = formatNumber(next, locale);
    };
    const from = shown.current;
    // The span is rendered without children, so its text has to be written here, before the
    // browser paints. After a change of locale this also puts the number into the new format.
    write(from);
    if (prefersReducedMotion() || from === value) return write(value);
    let frame = 0;
    let start: number | undefined;
    const step = (now: number): void => {
      // Time runs from the first frame, so a delay before it doesn't cut the count short.
      start ??= now;
      const next = tweenAt(from, value, now - start, dur, 0);
      if (next !== shown.current) write(next);
      if (now - start < dur) frame = requestAnimationFrame(step);
    };
    frame = requestAnimationFrame(step);
    return () => cancelAnimationFrame(frame);
  }, [value, dur, locale]);
  // Room for the final value is kept from the start: 2210 gets 4ch while 0 is still shown. The 9
  // stands for one digit at least.
  const digits = Math.max(minDigits, String(Math.max(value, 9)).length);
  return (
    <span ref={element} className={className} style={{ display: 'inline-block', minWidth: `${digits}ch` }} />
  );
}
