// A sensitive value is covered until its person presses it, and covers itself again.
import { type MouseEvent, type PointerEvent, type SyntheticEvent, useEffect, useRef, useState } from 'react';

export const REVEAL_MS = 10_000;
/** A longer press is a hold: the value shows as long as it lasts. */
export const TAP_MS = 250;
/** The click that follows a press is the same press. */
const SAME_PRESS_MS = 700;

export interface Reveal {
  shown: boolean;
  reveal(on: boolean): void;
  /** Of the button. */
  handlers: {
    onClick(event: MouseEvent): void;
    onPointerDown?(event: PointerEvent): void;
    onPointerUp?(event: PointerEvent): void;
    onPointerCancel?(event: PointerEvent): void;
    onPointerLeave?(event: PointerEvent): void;
    onContextMenu?(event: MouseEvent): void;
  };
}

/** `onReveal` hears of each time that a covered value is shown. */
export function useReveal(isSensitive: boolean, isTouch: boolean, onReveal?: () => void): Reveal {
  const [shown, setShown] = useState(!isSensitive);
  const now = useRef(shown);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const press = useRef<{ at: number; wasShown: boolean } | null>(null);
  const handledAt = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => () => clearTimeout(timer.current), []);

  function change(on: boolean, hidesItself = false): void {
    clearTimeout(timer.current);
    if (on && !now.current) onReveal?.();
    now.current = on;
    setShown(on);
    if (on && hidesItself && isSensitive) timer.current = setTimeout(() => change(false), REVEAL_MS);
  }

  function letGo(event: PointerEvent): void {
    event.stopPropagation();
    const begun = press.current;
    if (!begun) return;
    press.current = null;
    handledAt.current = performance.now();
    const isTap = event.type === 'pointerup' && performance.now() - begun.at <= TAP_MS;
    if (isTap) change(!begun.wasShown, true);
    else change(false);
  }

  const touch: Omit<Reveal['handlers'], 'onClick'> = {
    onPointerDown(event) {
      event.stopPropagation();
      press.current = { at: performance.now(), wasShown: now.current };
      change(true);
    },
    onPointerUp: letGo,
    onPointerCancel: letGo,
    onPointerLeave: letGo,
    onContextMenu: stop,
  };
  return {
    shown,
    reveal: (on) => change(on, true),
    handlers: {
      ...(isTouch && touch),
      onClick(event) {
        event.stopPropagation();
        if (performance.now() - handledAt.current > SAME_PRESS_MS) change(!now.current, true);
      },
    },
  };
}

function stop(event: SyntheticEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
