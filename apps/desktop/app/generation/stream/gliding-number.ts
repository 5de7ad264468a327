// A number that glides upward to each higher value. It never runs back, except to start over at 0.
import { useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';

export function useGlidingNumber(target: number, ms = 650): number {
  const [shown, setShown] = useState(target);
  // Holds the value last shown, even in the middle of a glide, so that a new target sets out from
  // there.
  const now = useRef(target);
  useEffect(() => {
    const show = (value: number) => {
      now.current = value;
      setShown(value);
    };
    const from = now.current;
    if (prefersReducedMotion() || target === 0) return show(target);
    if (target <= from) return;
    let begun: number | undefined;
    let frame = requestAnimationFrame(function step(at) {
      begun ??= at;
      const way = Math.min(1, (at - begun) / ms);
      // Fast at first, then slowing: from 0 to 80, half the time gives 1 - 0.5³ = 0.875, so 70 is
      // shown.
      show(Math.round(from + (target - from) * (1 - (1 - way) ** 3)));
      if (way < 1) frame = requestAnimationFrame(step);
    });
    // A new target stops the old glide before its own begins.
    return () => cancelAnimationFrame(frame);
  }, [target, ms]);
  return shown;
}
