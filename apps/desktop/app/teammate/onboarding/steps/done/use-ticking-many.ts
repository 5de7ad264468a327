// Numbers that count up to where they are going, all of them together.
import { useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../../core/kit/movement/reduced-motion.ts';

const TICK_MS = 700;

/** Each begins where it stands when the targets change; at first that is 0. */
export function useTickingMany(targets: readonly number[]): readonly number[] {
  const [shown, setShown] = useState<readonly number[]>(() => targets.map(() => 0));
  const latest = useRef({ shown, targets });
  latest.current = { shown, targets };
  const key = targets.join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same numbers are the same targets.
  useEffect(() => {
    const { shown: from, targets: to } = latest.current;
    if (prefersReducedMotion()) return setShown(to);
    const began = performance.now();
    let frame = requestAnimationFrame(function step(now) {
      const done = Math.min(1, Math.max(0, (now - began) / TICK_MS));
      const eased = 1 - (1 - done) ** 3;
      setShown(to.map((target, at) => Math.round((from[at] ?? 0) + (target - (from[at] ?? 0)) * eased)));
      if (done < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [key]);
  return shown;
}
