// A finger drags a card aside: it follows, and springs back unless it was meant.
import { type PointerEvent, useRef } from 'react';

export interface SwipeEnd {
  dx: number;
  /** In pixels a millisecond, to the right. */
  vx: number;
  width: number;
}

interface Drag {
  id: number;
  x: number;
  y: number;
  isSwipe: boolean;
  /** The last places, by which the speed is told. */
  trail: { x: number; at: number }[];
}

/** Until a finger has gone so far aside, it may as well scroll or press. */
const BEGINS_PX = 8;
const SPEED_OVER_MS = 100;

/** Spread what it answers on the card. A mouse selects text instead. */
export function useSwipe(onEnd: (swipe: SwipeEnd) => void) {
  const drag = useRef<Drag>(null);
  const end = (event: PointerEvent<HTMLElement>, isMeant: boolean): void => {
    const done = drag.current;
    if (done?.id !== event.pointerId) return;
    drag.current = null;
    const { style, offsetWidth: width } = event.currentTarget;
    style.removeProperty('--rv-dx');
    delete event.currentTarget.dataset.dragged;
    if (!done.isSwipe || !isMeant) return;
    const { x, at } = done.trail.find((place) => event.timeStamp - place.at <= SPEED_OVER_MS) ?? {
      x: event.clientX,
      at: event.timeStamp,
    };
    const vx = (event.clientX - x) / Math.max(1, event.timeStamp - at);
    onEnd({ dx: event.clientX - done.x, vx, width });
  };
  return {
    onPointerDown(event: PointerEvent<HTMLElement>): void {
      if (event.pointerType === 'mouse' || !event.isPrimary) return;
      const { pointerId: id, clientX: x, clientY: y, timeStamp: at } = event;
      drag.current = { id, x, y, isSwipe: false, trail: [{ x, at }] };
    },
    onPointerMove(event: PointerEvent<HTMLElement>): void {
      const now = drag.current;
      if (now?.id !== event.pointerId) return;
      const { clientX: x, clientY: y, timeStamp: at, currentTarget: card } = event;
      const dx = x - now.x;
      if (!now.isSwipe) {
        if (Math.abs(dx) < BEGINS_PX || Math.abs(dx) < Math.abs(y - now.y)) return;
        now.isSwipe = true;
        card.setPointerCapture(event.pointerId);
        card.dataset.dragged = '';
      }
      now.trail = [...now.trail.filter((place) => at - place.at <= SPEED_OVER_MS), { x, at }];
      card.style.setProperty('--rv-dx', `${dx}px`);
    },
    onPointerUp: (event: PointerEvent<HTMLElement>) => end(event, true),
    onPointerCancel: (event: PointerEvent<HTMLElement>) => end(event, false),
  };
}
