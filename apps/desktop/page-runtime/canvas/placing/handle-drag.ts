/** Follows the mouse, or a finger, from a press on a handle to the release. */

import { countAsDrag } from '../../core/hover/gesture-phase.ts';
import { suppressNextClick } from '../../core/input/click-flags.ts';
import { holdPage } from '../../core/input/held-page.ts';
import { __mouseFromTouch } from '../../core/touch/synthetic-clicks.ts';

export interface HandleFollower {
  move(event: MouseEvent): void;
  /** Escape cancels: then the box must be as it was. */
  end(cancelled: boolean): void;
}

/** Shows the cursor on the whole page meanwhile. */
export function followHandle(cursor: string, { move, end }: HandleFollower): void {
  finish?.(true);
  const letPageGo = holdPage(cursor);
  let moved = false;
  const onMove = (event: MouseEvent) => {
    // The release happened where this frame could not hear it.
    if (!(event.buttons & 1)) {
      finish?.(false);
      return;
    }
    moved = true;
    event.preventDefault();
    move(event);
  };
  const onUp = () => finish?.(false);
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    finish?.(true);
  };
  finish = (cancelled) => {
    finish = null;
    document.removeEventListener('mousemove', onMove);
    document.removeEventListener('mouseup', onUp);
    removeEventListener('keydown', onKey, true);
    letPageGo();
    if (moved) suppressNextClick();
    end(cancelled);
  };
  document.addEventListener('mousemove', onMove);
  document.addEventListener('mouseup', onUp);
  addEventListener('keydown', onKey, true);
}

/** Turns one touch into the mouse that drags a handle. `release` is called at its end, whatever happens. */
export function __bridgeTouchResize(release?: () => void): void {
  let last: Touch | null = null;
  const onMove = (event: TouchEvent) => {
    const touch = event.touches[0];
    if (!touch) return;
    event.preventDefault();
    last = touch;
    document.dispatchEvent(__mouseFromTouch('mousemove', touch, { buttons: 1 }));
  };
  const onEnd = (event: TouchEvent) => {
    document.removeEventListener('touchmove', onMove);
    document.removeEventListener('touchend', onEnd);
    document.removeEventListener('touchcancel', onEnd);
    try {
      const touch = event.changedTouches[0] ?? last;
      if (touch) document.dispatchEvent(__mouseFromTouch('mouseup', touch));
    } finally {
      release?.();
    }
  };
  document.addEventListener('touchmove', onMove, { passive: false });
  document.addEventListener('touchend', onEnd);
  document.addEventListener('touchcancel', onEnd);
}

/** Hover chrome stays away from a handle that is being dragged. */
export function installHandleDrags(): void {
  countAsDrag(handleIsDragged, () => finish?.(true));
}

export function handleIsDragged(): boolean {
  return finish !== null;
}

let finish: ((cancelled: boolean) => void) | null = null;
