// Bars are drawn without a size first, and grow to their share.
import { useEffect, useState } from 'react';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';

/** Whether bars may show at their full size yet. */
export function useGrown(): boolean {
  const isStill = useReducedMotion();
  const [isGrown, setGrown] = useState(isStill);
  useEffect(() => {
    if (isStill) return setGrown(true);
    // The browser has drawn the first size when the second picture begins.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setGrown(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [isStill]);
  return isGrown;
}
