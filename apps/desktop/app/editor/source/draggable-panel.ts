// Lets a floating panel be dragged by its handle. It may leave the window; the place lasts as long as the panel.
import { type CSSProperties, type MouseEvent, useEffect, useRef, useState } from 'react';

const NO_HANDLE = 'button, input, textarea, select, a, [role="button"]';

export interface Draggable {
  /** For the panel's handle. */
  handleProps: { onMouseDown(event: MouseEvent): void; style: CSSProperties };
  /** For the panel. */
  modalStyle: CSSProperties;
}

export function useDraggable(): Draggable {
  const [offset, setOffset] = useState({ x: 0, y: 0 });
  const drag = useRef<{ x: number; y: number } | null>(null);
  useEffect(() => {
    const move = (event: globalThis.MouseEvent) => {
      const from = drag.current;
      if (from) setOffset({ x: event.clientX - from.x, y: event.clientY - from.y });
    };
    const end = () => {
      drag.current = null;
    };
    window.addEventListener('mousemove', move);
    window.addEventListener('mouseup', end);
    return () => {
      window.removeEventListener('mousemove', move);
      window.removeEventListener('mouseup', end);
    };
  }, []);
  return {
    handleProps: {
      onMouseDown(event) {
        const target = event.target as HTMLElement;
        if (event.button !== 0 || target.closest(NO_HANDLE) || target.isContentEditable) return;
        event.preventDefault();
        drag.current = { x: event.clientX - offset.x, y: event.clientY - offset.y };
      },
      style: { cursor: 'grab', userSelect: 'none' },
    },
    modalStyle: { transform: `translate3d(${offset.x}px, ${offset.y}px, 0)` },
  };
}
