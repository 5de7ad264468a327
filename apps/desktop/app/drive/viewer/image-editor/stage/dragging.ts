// Moving something on the picture by mouse, finger or arrow keys. The way is told in fractions of the picture.
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef } from 'react';
import type { CropRect, PictureSize } from '#shared/service/image-routes.ts';
import type { Point } from '../spot-shape.ts';

/** Gives the handlers of a thing that can be moved; `move` gets what it was when it was taken hold of. */
export function useDragging<Held>(box: PictureSize) {
  const drag = useRef<{ pointerId: number; x: number; y: number; held: Held } | null>(null);
  return (now: Held, move: (held: Held, dx: number, dy: number) => void) => ({
    onPointerDown(event: PointerEvent): void {
      if (event.button !== 0 || drag.current) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { pointerId: event.pointerId, x: event.clientX, y: event.clientY, held: now };
    },
    onPointerMove(event: PointerEvent): void {
      if (drag.current?.pointerId !== event.pointerId) return;
      const { x, y, held } = drag.current;
      move(held, (event.clientX - x) / box.width, (event.clientY - y) / box.height);
    },
    onLostPointerCapture(event: PointerEvent): void {
      if (drag.current?.pointerId === event.pointerId) drag.current = null;
    },
    onKeyDown(event: KeyboardEvent): void {
      const step = arrowStep(event);
      if (step) move(now, ...step);
    },
  });
}

/** Takes an arrow key as a step of a hundredth of the picture, with Shift of five. */
export function arrowStep(event: KeyboardEvent): Point | null {
  const way = ARROWS[event.key];
  if (!way || event.altKey || event.metaKey) return null;
  event.preventDefault();
  const length = event.shiftKey ? 0.05 : 0.01;
  return [way[0] * length, way[1] * length];
}

export function placedAt({ x, y, w, h }: CropRect): CSSProperties {
  return { left: `${x * 100}%`, top: `${y * 100}%`, width: `${w * 100}%`, height: `${h * 100}%` };
}

const ARROWS: Partial<Record<string, Point>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
