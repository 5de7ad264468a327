/**
 * A small labelled button beside a selected object, which opens that object's own editor. Chips stand in the selection
 * chrome, inside the frame, and make room for other chrome there.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { ChromeEntrance } from '../selection/selection-tracking.ts';
import { h, tkIcon, tkRoot } from './tool-elements.ts';
import type { ToolIcon } from './tool-icons.ts';
import { defineToolCss, tkCss } from './tool-styles.ts';

export interface ActionChip {
  /** The element of the selection chrome that the chip goes into. */
  container: Element;
  overlay: string;
  label: string;
  title?: string;
  icon?: ToolIcon;
  /** In pixels of the frame: the chip's left edge, or the place of its right edge. */
  top: number;
  left?: number;
  right?: number;
  onClick(): void;
}

export function addActionChip(chip: ActionChip): HTMLButtonElement {
  const { container, overlay, label, title, icon, top, left = 0, right, onClick } = chip;
  defineToolCss('action-chip', CSS_TEXT);
  const el = tkRoot('lxk-chip', overlay, 'button');
  el.type = 'button';
  if (title) el.title = title;
  if (icon) el.append(tkIcon(icon, 14));
  el.append(h('span', 'lxk-chip-text', label));
  if (right !== undefined) el.setAttribute('data-lxk-end', '');
  el.addEventListener('mousedown', keepToItself);
  el.addEventListener('click', (event) => {
    keepToItself(event);
    onClick();
  });
  tkCss(el, { top: `${Math.round(top)}px`, left: `${Math.max(EDGE, Math.round(left))}px` });
  container.append(el);
  const { width } = el.getBoundingClientRect();
  if (width) moveTo(el, right === undefined ? left : right - width, width);
  const entrance = entranceIn(container);
  if (entrance) {
    el.dataset.lxpEntrance = entrance;
    tkCss(el, { '--lxk-i': PLACE_IN_CHROME });
  }
  return el;
}

/** Moves the container's chips off another element of the chrome: to its left if they end there, else to its right. */
export function clearChipsOf(container: Element, other: Element): void {
  try {
    const box = other.getBoundingClientRect();
    if (!box.width) return;
    for (const chip of container.querySelectorAll<HTMLElement>(':scope > .lxk-chip')) {
      const own = chip.getBoundingClientRect();
      const overlaps =
        own.left < box.right && own.right > box.left && own.top < box.bottom && own.bottom > box.top;
      if (!overlaps) continue;
      const isAtEnd = chip.hasAttribute('data-lxk-end');
      moveTo(chip, isAtEnd ? box.left - EDGE - own.width : box.right + EDGE, own.width);
    }
  } catch {
    // They overlap for as long as this selection lasts.
  }
}

/** The least distance from the frame's left edge, and between chips and other chrome. */
const EDGE = 6;
const RIGHT_EDGE = 8;
/** After the frame and its handles. */
const PLACE_IN_CHROME = 2;

function moveTo(chip: HTMLElement, left: number, width: number): void {
  const frameWidth = innerWidth || document.documentElement.clientWidth || 1280;
  const inside = Math.max(EDGE, Math.min(left, frameWidth - width - RIGHT_EDGE));
  tkCss(chip, { left: `${Math.round(inside)}px` });
}

/** How the chrome around the chip comes in now. */
function entranceIn(container: Element): ChromeEntrance {
  const frame = container.querySelector<HTMLElement>(`[${OVERLAY_ATTR}="selection-frame"]`);
  return (frame?.dataset.lxpEntrance || null) as ChromeEntrance;
}

function keepToItself(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

const CSS_TEXT = `
.lxk-chip {
  position: fixed;
  display: inline-flex;
  align-items: center;
  gap: 6px;
  max-width: 240px;
  height: 28px;
  padding: 0 10px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-round);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  font-size: 13px;
  font-weight: 500;
  line-height: 1;
  white-space: nowrap;
  cursor: pointer;
  pointer-events: auto;
  user-select: none;
  -webkit-user-select: none;
  transition: background var(--ds-quick), color var(--ds-quick);
}
.lxk-chip:hover { background: var(--ds-accent-soft); color: var(--ds-accent-strong); }
.lxk-chip:active { transform: scale(0.98); }
.lxk-chip > .lxk-ico { color: var(--ds-accent); }
.lxk-chip-text { display: block; min-width: 0; overflow: hidden; text-overflow: ellipsis; line-height: 18px; }
.lxk-chip[data-lxp-entrance="enter"] {
  animation: lxk-chip-enter 180ms cubic-bezier(0.22, 1, 0.36, 1) calc(var(--lxk-i) * 24ms) backwards;
}
.lxk-chip[data-lxp-entrance="settle"] { animation: lxk-chip-settle 180ms ease-out; }
@keyframes lxk-chip-enter { from { opacity: 0; transform: translateY(4px); } }
@keyframes lxk-chip-settle { from { opacity: 0.4; } }
@media (pointer: coarse) { .lxk-chip { height: 40px; padding: 0 14px; } }
`;
