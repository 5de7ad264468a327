/**
 * What a page's scripts draw gets its ids before the person's next act, so that every step notes it with them, and the shell knows by
 * them what its copy doesn't have. Not at once: a script that draws anew whenever an attribute changes would never end.
 */
import { drawsItself } from '../frame/drawing-scripts.ts';
import { onEveryHostMessage } from '../frame/host-link.ts';
import { isRuntimeWrapper } from '../frame/runtime-chrome.ts';
import { onElementsAdded } from '../hygiene/page-watch.ts';
import { assignIdsToDescendants, getOrAssignElementId, UNIDENTIFIED_TAGS } from './element-ids.ts';

/** Must run before anybody else hears of what the person does. */
export function installDrawnNames(): void {
  onElementsAdded((el) => {
    if (!drawsItself()) return;
    arrived.add(el);
    // A script may draw a picture sixty times a second.
    if (arrived.size % MANY === 0) for (const one of arrived) if (!one.isConnected) arrived.delete(one);
  });
  onEveryHostMessage(nameDrawn);
  for (const type of ACTS) addEventListener(type, nameDrawn, { capture: true, passive: true });
}

function nameDrawn(): void {
  for (const el of arrived) {
    if (!el.isConnected || el.closest(TOLD_BY_PLACE)) continue;
    if (!UNIDENTIFIED_TAGS.has(el.localName) && !isRuntimeWrapper(el)) getOrAssignElementId(el);
    assignIdsToDescendants(el);
  }
  arrived.clear();
}

const arrived = new Set<Element>();
const MANY = 1000;
const ACTS = ['pointerdown', 'keydown', 'beforeinput', 'paste', 'drop'];
/** All windows give these the same ids. */
const TOLD_BY_PLACE = 'td, th, [data-lx-sheet]';
