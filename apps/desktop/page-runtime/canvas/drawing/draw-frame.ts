/** The frame around what is picked in an open drawing, with a handle on each corner. */
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import type { Corner } from './open-drawing.ts';

export const DRAW_FRAME_ID = '__lx-draw-frame';
/**
 * Shadows take no room in the layout, so the ring never shifts or shrinks what it surrounds.
 */
export const RING_CSS = '0 0 0 1.5px #0f766e, 0 0 0 2.5px rgba(255,255,255,.8)';
export const RING_RADIUS = '2px';

/** Clockwise from the top left. */
export const CORNERS: readonly Corner[] = ['nw', 'ne', 'se', 'sw'];

/**
 * Opposite corners share a diagonal, and so a cursor.
 */
export function resizeCursorOf(corner: Corner): 'nwse-resize' | 'nesw-resize' {
  return corner === 'nw' || corner === 'se' ? 'nwse-resize' : 'nesw-resize';
}

export function buildDrawFrame(id: string): HTMLElement {
  const frame = chromeElement('div', 'draw-frame');
  frame.id = id;
  // The frame lets the pointer through to the shapes below; each handle takes it back for itself
  // with `pointer-events:auto`.
  frame.style.cssText = `position:absolute;box-sizing:border-box;box-shadow:${RING_CSS};border-radius:${RING_RADIUS};pointer-events:none;z-index:9`;
  frame.append(...CORNERS.map(handle));
  return frame;
}

function handle(corner: Corner): HTMLElement {
  const el = document.createElement('i');
  el.setAttribute('data-lx-draw-handle', corner);
  // The first letter gives the vertical side and the second the horizontal one: 'se' becomes
  // bottom and right.
  const [upright, level] = [corner[0] === 'n' ? 'top' : 'bottom', corner[1] === 'w' ? 'left' : 'right'];
  // At -5px a 9px handle lies 5px outside the frame and 4px inside, about centred on the corner.
  el.style.cssText =
    `position:absolute;${upright}:-5px;${level}:-5px;width:9px;height:9px;box-sizing:border-box;margin:0;padding:0;` +
    'border:1.5px solid #0f766e;border-radius:3px;background:#fff;box-shadow:0 1px 3px rgba(28,35,33,.28);' +
    `pointer-events:auto;cursor:${resizeCursorOf(corner)}`;
  return el;
}
