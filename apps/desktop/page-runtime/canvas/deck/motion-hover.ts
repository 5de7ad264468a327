/** The ring around a box whose row the pointer is on in the motion panel. */
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { KEEPS_COLOURS } from '../../core/selection/chrome-look.ts';
import type { DeckMotionDeps } from './motion-state.ts';

/** Takes the id of an item, or of an element. Without one, or for one that is gone, there is no ring. */
export function hover(id: string | undefined, deps: DeckMotionDeps): void {
  const el = id ? deps.findById(id.split(':')[0]!) : null;
  if (!el) {
    ring?.remove();
    ring = null;
    return;
  }
  if (!ring) {
    ring = chromeElement('div', 'motion-hover');
    ring.setAttribute('data-lx-motion-hover', '');
    ring.style.cssText = RING_CSS;
  }
  if (!ring.isConnected) document.body.append(ring);
  const { left, top, width, height } = el.getBoundingClientRect();
  Object.assign(ring.style, {
    left: `${left - GAP}px`,
    top: `${top - GAP}px`,
    width: `${width + 2 * GAP}px`,
    height: `${height + 2 * GAP}px`,
  });
}

const GAP = 3;
const RING_CSS =
  'position:fixed;box-sizing:border-box;pointer-events:none;z-index:2147483600;border-radius:6px;transition:none;' +
  `box-shadow:0 0 0 2px rgba(17,17,19,.85),0 0 0 6px rgba(17,17,19,.12);${KEEPS_COLOURS}`;

let ring: HTMLElement | null = null;
