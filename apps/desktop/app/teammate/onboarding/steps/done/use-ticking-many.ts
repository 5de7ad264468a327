// Numbers that count up to where they are going, all of them together.
import { useEffect, useRef, useState } from 'react';
import { tweenAt } from '../../../../core/kit/movement/count-up.ts';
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
    let start: number | undefined;
    let frame = requestAnimationFrame(function step(now) {
      start ??= now;
      const ms = now - start;
      setShown(to.map((target, at) => tweenAt(from[at] ?? 0, target, ms, TICK_MS, 0)));
      if (ms < TICK_MS) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [key]);
  return shown;
}
