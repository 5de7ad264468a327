// A pill whose words change takes its new width at once; only its ground grows or shrinks there, and nothing is laid out anew
// while it does.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';

export interface MorphWidth {
  pill: RefObject<HTMLButtonElement | null>;
  ground: RefObject<HTMLSpanElement | null>;
}

/** With each new key the width is measured. */
export function useMorphWidth(key: string): MorphWidth {
  const pill = useRef<HTMLButtonElement>(null);
  const ground = useRef<HTMLSpanElement>(null);
  const before = useRef<number | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when the words are others.
  useLayoutEffect(() => {
    const [whole, moving] = [pill.current, ground.current];
    if (!whole || !moving) return;
    const width = whole.offsetWidth;
    const old = before.current;
    before.current = width;
    if (old === null || width === 0 || Math.abs(width - old) < 1 || prefersReducedMotion()) return;
    const isRtl = getComputedStyle(whole).direction === 'rtl';
    moving.style.transition = 'none';
    moving.style.transformOrigin = isRtl ? 'right' : 'left';
    moving.style.transform = `scaleX(${old / width})`;
    // The transition begins from here.
    void moving.offsetWidth;
    moving.style.transition = 'transform 280ms cubic-bezier(.22, 1, .36, 1)';
    moving.style.transform = 'scaleX(1)';
  }, [key]);
  return { pill, ground };
}
