// A press on what lies around a sheet closes it.
import { type MouseEvent, useRef } from 'react';

interface Veil {
  onMouseDown(event: MouseEvent): void;
  onClick(event: MouseEvent): void;
}

/** Whoever marks a text and lets go beside the sheet doesn't want to close it. */
export function useVeil(onClose: () => void): Veil {
  const beganInside = useRef(false);
  return {
    onMouseDown({ target, currentTarget }) {
      beganInside.current = target !== currentTarget;
    },
    onClick({ target, currentTarget }) {
      if (target === currentTarget && !beganInside.current) onClose();
      beganInside.current = false;
    },
  };
}
