// Drags the panel's inner edge.
import type { PointerEvent as ReactPointerEvent } from 'react';

export const PANEL_MIN = 240;
export const PANEL_MAX = 720;

let endLast = () => {};

export function startResize(
  event: ReactPointerEvent<HTMLElement>,
  width: number,
  setWidth: (width: number) => void,
): void {
  if (event.button !== 0) return;
  endLast();
  const handle = event.currentTarget;
  const { pointerId, clientX } = event;
  const isRtl = getComputedStyle(handle).direction === 'rtl';
  const listening = new AbortController();
  const { signal } = listening;
  const root = document.documentElement;
  const end = () => {
    listening.abort();
    root.style.removeProperty('cursor');
    root.style.removeProperty('user-select');
  };
  endLast = end;
  handle.setPointerCapture(pointerId);
  root.style.cursor = 'col-resize';
  root.style.userSelect = 'none';
  const move = (moved: PointerEvent) => {
    const by = isRtl ? moved.clientX - clientX : clientX - moved.clientX;
    setWidth(Math.min(PANEL_MAX, Math.max(PANEL_MIN, Math.round(width + by))));
  };
  handle.addEventListener('pointermove', move, { signal });
  for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'])
    handle.addEventListener(type, end, { signal });
  window.addEventListener('keydown', (key) => key.key === 'Escape' && end(), { signal });
  window.addEventListener('blur', end, { signal });
  document.addEventListener('visibilitychange', () => document.hidden && end(), { signal });
}
