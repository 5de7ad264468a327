// The field to write in stands in the middle of an empty conversation. With the first message it glides down to its
// place.

import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';

const GLIDE_MS = 560;
const LEAST_PX = 8;

/** `talk` holds the messages and the field. */
export function useComposerGlide(talk: RefObject<HTMLElement | null>, isEmpty: boolean): void {
  const before = useRef({ isEmpty, top: null as number | null });
  useLayoutEffect(() => {
    const dock = talk.current?.querySelector<HTMLElement>('.cht-dock');
    const { isEmpty: wasEmpty, top } = before.current;
    before.current = { isEmpty, top: isEmpty && dock ? dock.getBoundingClientRect().top : null };
    if (!dock || isEmpty || !wasEmpty || top === null || prefersReducedMotion()) return;
    const distance = top - dock.getBoundingClientRect().top;
    if (Math.abs(distance) < LEAST_PX) return;
    try {
      dock.animate([{ transform: `translateY(${distance}px)` }, { transform: 'none' }], {
        duration: GLIDE_MS,
        easing: 'cubic-bezier(0.22, 1, 0.36, 1)',
      });
    } catch {
      // It stands in its place without gliding.
    }
  });
}
