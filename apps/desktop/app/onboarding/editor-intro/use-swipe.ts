// A finger that moves across turns the cards.
import { type TouchEvent, useRef } from 'react';
import { swipeDirection } from './cards-at.ts';

/** The handlers of what is swiped. */
export function useSwipe(rtl: boolean, turn: (by: -1 | 1) => void) {
  const start = useRef<{ x: number; y: number } | null>(null);
  return {
    onTouchStart({ touches }: TouchEvent): void {
      const finger = touches[0];
      start.current = finger && touches.length === 1 ? { x: finger.clientX, y: finger.clientY } : null;
    },
    onTouchEnd({ changedTouches }: TouchEvent): void {
      const finger = changedTouches[0];
      if (!start.current || !finger) return;
      const by = swipeDirection(finger.clientX - start.current.x, finger.clientY - start.current.y, rtl);
      if (by) turn(by);
      start.current = null;
    },
  };
}
