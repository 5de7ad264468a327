/** What an open drawing wears: a grid of dots, a frame, labels that can be written in, lines that can be picked. */

import { DRAW_EDIT_ATTR, DRAW_PREV_STYLE_ATTR, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { closeDrawing } from '../../core/operations/clean-markup.ts';
import { armConnectors } from '../lines/connector-box.ts';
import { clearSites } from '../lines/sites.ts';
import { importantize } from './importantize.ts';
import { drawing, SHAPE_LABEL } from './open-drawing.ts';

export const DRAW_CURSOR_ATTR = 'data-lxp-draw-cursor';
export const DRAW_EDIT_OUTLINE = '1.5px solid #0d9488';
export const DRAW_EDIT_HALO = '0 0 0 5px rgba(13,148,136,.16)';

export type DrawCursor = 'move' | 'text' | 'nwse-resize' | 'nesw-resize';

/** Puts it on, also on a drawing that wears a part of it. */
export function drawArmEditChrome(canvas: HTMLElement): void {
  // A newer version of the page brings the author's style along; then that is what comes back in the end.
  const wearsIt = canvas.hasAttribute(DRAW_PREV_STYLE_ATTR) && canvas.style.outlineStyle !== '';
  if (!wearsIt) canvas.setAttribute(DRAW_PREV_STYLE_ATTR, canvas.getAttribute('style') ?? '');
  canvas.setAttribute(DRAW_EDIT_ATTR, '');
  canvas.setAttribute('draggable', 'false');
  Object.assign(canvas.style, {
    outline: DRAW_EDIT_OUTLINE,
    boxShadow: DRAW_EDIT_HALO,
    backgroundImage: 'radial-gradient(circle, #dfe3e8 1px, transparent 1px)',
    backgroundSize: '16px 16px',
    userSelect: 'none',
  });
  for (const label of canvas.querySelectorAll(SHAPE_LABEL)) label.setAttribute('contenteditable', 'true');
  armConnectors(canvas);
}

/** Takes all of it off. What is reported meanwhile is cleaned in the same way, on a copy. */
export function drawEditChromeOff(canvas: HTMLElement): void {
  closeDrawing(canvas);
  canvas.removeAttribute(DRAW_CURSOR_ATTR);
  clearSites(canvas);
  for (const chrome of canvas.querySelectorAll(`[${OVERLAY_ATTR}]`)) chrome.remove();
  for (const label of canvas.querySelectorAll(SHAPE_LABEL)) label.removeAttribute('contenteditable');
}

export function drawSetCursor(kind: DrawCursor | null): void {
  const { canvas } = drawing;
  if (!canvas) return;
  chromeStyle('__lx-draw-cursor-css', 'draw-cursor', CURSOR_CSS);
  if (kind) canvas.setAttribute(DRAW_CURSOR_ATTR, kind);
  else canvas.removeAttribute(DRAW_CURSOR_ATTR);
}

const at = (kind: DrawCursor) => `[${DRAW_EDIT_ATTR}][${DRAW_CURSOR_ATTR}="${kind}"]`;

const CURSOR_CSS = importantize(`
${(['move', 'text'] as const).map((kind) => `${at(kind)}, ${at(kind)} :not([data-lx-draw-handle]) { cursor: ${kind} }`).join('\n')}
${(['nwse-resize', 'nesw-resize'] as const).map((kind) => `${at(kind)}, ${at(kind)} * { cursor: ${kind} }`).join('\n')}
[${DRAW_EDIT_ATTR}] { touch-action: none }
[${DRAW_EDIT_ATTR}] ${SHAPE_LABEL} { user-select: text; -webkit-user-select: text }
`);
