/**
 * What a selected box is taken hold of by: its corners and sides change its size, the knob beside it turns it. They stand on
 * the frame of the selection and turn with it.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { chromeElement, chromeStyle } from '../../core/frame/runtime-chrome.ts';
import type { RotatedBox } from '../../core/neighbours/canvas.ts';
import { SELECTION_COLOR } from '../../core/selection/chrome-look.ts';
import { addSelectionPart, HELD_ATTR } from '../../core/selection/selection-chrome.ts';
import { __mouseFromTouch } from '../../core/touch/synthetic-clicks.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';
import { ownsCoordinates } from '../layout/placement-tests.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import { __bridgeTouchResize, handleIsDragged, installHandleDrags } from './handle-drag.ts';
import type { ResizeHandle } from './resize-box.ts';
import { startResize } from './resize-gesture.ts';
import { startRotate } from './rotate-gesture.ts';

/** On every handle, with its name. */
export const HANDLE_ATTR = 'data-lx-handle';

export function installHandles(): void {
  installHandleDrags();
  addSelectionPart((target, container, _box, turned) => {
    if (!(target instanceof HTMLElement) || !hasHandles(target)) return;
    chromeStyle('lx-handles', 'handles-css', CSS_TEXT);
    container.append(handlesFor(target, container, turned));
  });
}

/** Whatever a page places by coordinates. A line is held by its ends instead. */
function hasHandles(el: HTMLElement): boolean {
  if (__EDITOR_READONLY || el.matches('[data-lx-line]')) return false;
  const profile = contractProfileFor(el);
  return (
    !!profile && profile.coordinate !== 'flow' && coordinateOwnerFor(el) === el && ownsCoordinates(el, profile)
  );
}

function handlesFor(target: HTMLElement, container: Element, turned: RotatedBox): HTMLElement {
  const { cx, cy, w, h, deg, point } = turned;
  const around = chromeElement('div', 'selection-part');
  around.className = 'lx-handles';
  around.style.cssText = `left:${cx - w / 2}px;top:${cy - h / 2}px;width:${w}px;height:${h}px;rotate:${deg}deg`;
  const has = (side: 'n' | 'e') => (side === 'n' ? w : h) >= ROOM_FOR_SIDE_PX;
  for (const name of HANDLES) {
    if (name.length === 1 && !has(/[ns]/.test(name) ? 'n' : 'e')) continue;
    const cursor = resizeCursor(name, deg);
    around.append(handle(name, cursor, (press) => startResize(target, name, press, cursor)));
  }
  const knob = handle('rotate', 'grab', (press) => startRotate(target, press));
  knob.innerHTML = TURN_GLYPH;
  // It stays on its side while the person has a handle in hand.
  if (!handleIsDragged()) {
    const above = point(0, -h / 2 - KNOB_AWAY_PX);
    standsBelow = above.y < KNOB_RADIUS_PX || isTaken(container, above);
  }
  if (standsBelow) knob.dataset.below = '';
  around.append(knob);
  return around;
}

function handle(name: string, cursor: string, start: (press: MouseEvent) => void): HTMLElement {
  const el = document.createElement('div');
  el.setAttribute(HANDLE_ATTR, name);
  el.style.cursor = cursor;
  el.addEventListener('mousedown', (event) => {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    start(event);
  });
  el.addEventListener(
    'touchstart',
    (event) => {
      const touch = event.touches[0];
      if (!touch || event.touches.length > 1) return;
      event.preventDefault();
      event.stopPropagation();
      __bridgeTouchResize();
      start(__mouseFromTouch('mousedown', touch, { buttons: 1 }));
    },
    { passive: false },
  );
  return el;
}

const HANDLES: readonly ResizeHandle[] = ['n', 'e', 's', 'w', 'nw', 'ne', 'se', 'sw'];

/** The cursor points along the way that the handle goes, also on a turned box. */
function resizeCursor(name: ResizeHandle, deg: number): string {
  const points = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'];
  const eighth = (points.indexOf(name) + Math.round(deg / 45) + 16) % 4;
  return ['ns-resize', 'nesw-resize', 'ew-resize', 'nwse-resize'][eighth]!;
}

/** A shorter side has its corners only. */
const ROOM_FOR_SIDE_PX = 48;
const KNOB_AWAY_PX = 26;
const KNOB_RADIUS_PX = 11;

let standsBelow = false;

/** Pictures have a button above them. */
function isTaken(container: Element, { x, y }: { x: number; y: number }): boolean {
  const reach = KNOB_RADIUS_PX + 4;
  return [...container.children].some((tool) => {
    if (tool.getAttribute(OVERLAY_ATTR) === 'selection-frame' || tool.hasAttribute(HELD_ATTR)) return false;
    const { left, top, right, bottom } = tool.getBoundingClientRect();
    return x > left - reach && x < right + reach && y > top - reach && y < bottom + reach;
  });
}

const TURN_GLYPH =
  '<svg viewBox="0 0 24 24" width="14" height="14" fill="none" stroke="currentColor" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M20 12a8 8 0 1 1-2.6-5.9"/><path d="M20.5 2.8v4.4h-4.4"/></svg>';

const RING = `0 0 0 1.5px ${SELECTION_COLOR}, 0 1px 4px rgba(15,23,42,0.28)`;

const CSS_TEXT = `
.lx-handles {
  all: initial;
  position: fixed !important;
  display: block !important;
  pointer-events: none !important;
}
.lx-handles > div {
  --u: calc(1px * var(--lx-ui-zoom, 1));
  position: absolute;
  box-sizing: border-box;
  width: calc(11 * var(--u));
  height: calc(11 * var(--u));
  translate: -50% -50%;
  border-radius: calc(6 * var(--u));
  background: #fff;
  box-shadow: ${RING};
  pointer-events: auto;
  touch-action: none;
  transition: scale 120ms, background-color 120ms;
}
.lx-handles > div::after { content: ''; position: absolute; inset: calc(-5 * var(--u)); border-radius: inherit; }
.lx-handles > div:hover { scale: 1.2; }
.lx-handles > [${HANDLE_ATTR}*="n"] { top: 0; }
.lx-handles > [${HANDLE_ATTR}*="s"] { top: 100%; }
.lx-handles > [${HANDLE_ATTR}*="w"] { left: 0; }
.lx-handles > [${HANDLE_ATTR}$="e"]:not([${HANDLE_ATTR}="rotate"]) { left: 100%; }
.lx-handles > :is([${HANDLE_ATTR}="n"], [${HANDLE_ATTR}="s"]) { left: 50%; width: calc(18 * var(--u)); height: calc(7 * var(--u)); }
.lx-handles > :is([${HANDLE_ATTR}="e"], [${HANDLE_ATTR}="w"]) { top: 50%; width: calc(7 * var(--u)); height: calc(18 * var(--u)); }
.lx-handles > [${HANDLE_ATTR}="rotate"] {
  top: calc(-26 * var(--u));
  left: 50%;
  display: grid;
  place-items: center;
  width: calc(22 * var(--u));
  height: calc(22 * var(--u));
  border-radius: 50%;
  color: ${SELECTION_COLOR};
  box-shadow: 0 0 0 1px rgba(15,23,42,0.12), 0 2px 6px rgba(15,23,42,0.22);
}
.lx-handles > [${HANDLE_ATTR}="rotate"][data-below] { top: calc(100% + 26 * var(--u)); }
.lx-handles > [${HANDLE_ATTR}="rotate"]:hover { background: ${SELECTION_COLOR}; color: #fff; scale: 1; }
@media (pointer: coarse) { .lx-handles > div::after { inset: calc(-14 * var(--u)); } }
@media (prefers-reduced-motion: reduce) { .lx-handles > div { transition: none; } }
`;
