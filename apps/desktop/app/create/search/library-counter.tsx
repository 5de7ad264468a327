// How many designs have been looked at. It rolls up to the whole library while the search goes on, and is there when that ends.
import { type ReactNode, useEffect, useState } from 'react';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const ROLL_MS = 5200;

export function LibraryCounter({ library, done }: { library: number; done: boolean }): ReactNode {
  const { t, locale } = useTranslation();
  const isStill = useReducedMotion();
  const [seen, setSeen] = useState(0);
  useEffect(() => {
    if (isStill || done || !library) return;
    const since = performance.now();
    let frame = requestAnimationFrame(function roll(now) {
      const way = Math.min(1, Math.max(0, now - since) / ROLL_MS);
      setSeen(Math.round(library * easeOut(way)));
      if (way < 1) frame = requestAnimationFrame(roll);
    });
    return () => cancelAnimationFrame(frame);
  }, [library, done, isStill]);
  const count = isStill || done ? library : seen;
  if (!library) return null;
  return (
    <span className="reel-count" aria-hidden="true">
      {t('templateSearch.looked', {
        count: count.toLocaleString(locale),
        total: library.toLocaleString(locale),
      })}
    </span>
  );
}

function easeOut(way: number): number {
  return 1 - (1 - way) ** 3;
}
