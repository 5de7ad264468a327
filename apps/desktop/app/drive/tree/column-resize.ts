// How wide the column is: as the person drew it last, with the pointer or the arrow keys.
import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from 'react';
import { keepChoice, readChoice } from './tree-choices.ts';

export const COLUMN_MIN_PX = 180;
export const COLUMN_MAX_PX = 480;
const COLUMN_PX = 264;
const KEY_STEP_PX = 16;

/** `handle` are the attributes of the element between the column and the page. */
export function useColumnResize() {
  const [panelWidth, setWidth] = useState(keptColumnWidth);
  const endResize = useRef(() => {});
  useEffect(() => () => endResize.current(), []);
  const resize = (width: number): void => {
    setWidth(held(width));
    keepChoice('width', String(held(width)));
  };
  const handle = {
    role: 'separator',
    tabIndex: 0,
    'aria-orientation': 'vertical',
    'aria-valuemin': COLUMN_MIN_PX,
    'aria-valuemax': COLUMN_MAX_PX,
    'aria-valuenow': panelWidth,
    onMouseDown(event: MouseEvent) {
      if (event.button !== 0) return;
      event.preventDefault();
      const from = event.clientX;
      endResize.current = followMouse((x) => resize(panelWidth + (x - from) * forward()));
    },
    onKeyDown(event: KeyboardEvent) {
      const by = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
      if (!by) return;
      event.preventDefault();
      resize(panelWidth + by * forward() * KEY_STEP_PX);
    },
  } as const;
  return { panelWidth, handle };
}

export function keptColumnWidth(): number {
  return held(Number(readChoice('width')) || COLUMN_PX);
}

/** Tells of each move until the button is let go, also outside the window, or the function that it answers is called. */
function followMouse(moved: (x: number) => void): () => void {
  // Document frames would take the moves otherwise.
  const shield = document.createElement('div');
  shield.dataset.veskaruneResizeShield = '';
  shield.style.cssText = 'position:fixed;inset:0;z-index:2147483000;cursor:col-resize';
  const { style } = document.body;
  const before = { cursor: style.cursor, userSelect: style.userSelect };
  Object.assign(style, { cursor: 'col-resize', userSelect: 'none' });
  document.body.append(shield);

  const stop = new AbortController();
  const { signal } = stop;
  const end = (): void => stop.abort();
  signal.addEventListener('abort', () => {
    shield.remove();
    Object.assign(style, before);
  });
  document.addEventListener('mousemove', (event) => (event.buttons === 0 ? end() : moved(event.clientX)), {
    signal,
  });
  document.addEventListener('mouseup', end, { signal });
  window.addEventListener('blur', end, { signal });
  return end;
}

function held(width: number): number {
  return Math.round(Math.min(COLUMN_MAX_PX, Math.max(COLUMN_MIN_PX, width)));
}

function forward(): 1 | -1 {
  return document.documentElement.dir === 'rtl' ? -1 : 1;
}
