// Tells an element where the mouse is inside it, from -1 to 1 each way, so that its styles can lean towards it.

import { type PointerEvent, useMemo } from 'react';
import { prefersReducedMotion } from './reduced-motion.ts';

export interface PointerParallax {
  onPointerMove(event: PointerEvent<HTMLElement>): void;
  onPointerLeave(event: PointerEvent<HTMLElement>): void;
}

export function usePointerParallax(): PointerParallax {
  // One `pending` serves both handlers, so leaving can cancel what a move has queued.
  return useMemo(() => {
    let pending = 0;
    return {
      // The element is taken out at once: React clears `currentTarget` before the frame runs.
      onPointerMove({ currentTarget: element, pointerType, clientX, clientY }) {
        // Moves are dropped while a frame waits, so layout is read at most once a frame.
        if (pointerType !== 'mouse' || pending) return;
        pending = requestAnimationFrame(() => {
          pending = 0;
          if (prefersReducedMotion()) return;
          const box = element.getBoundingClientRect();
          place(element, along(clientX - box.left, box.width), along(clientY - box.top, box.height));
        });
      },
      onPointerLeave({ currentTarget }) {
        // A frame still queued would lean the element again after the reset.
        cancelAnimationFrame(pending);
        pending = 0;
        place(currentTarget, '0', '0');
      },
    };
  }, []);
}

/**
 * At 50 of 200px it gives "-0.500"; an empty box divides by 1 instead of 0.
 */
function along(offset: number, length: number): string {
  return ((offset / Math.max(1, length)) * 2 - 1).toFixed(3);
}

function place(element: HTMLElement, x: string, y: string): void {
  element.style.setProperty('--ds-px', x);
  element.style.setProperty('--ds-py', y);
}
