/** Which box covers which. The first restacking writes the order of all boxes beside it into the page. */

import type { ZOrderMove, ZOrderState } from '#shared/frame/canvas-commands.ts';
import { writtenStyle } from '#shared/page/dom/written-style.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { styleStep } from '../../core/operations/style-step.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import { recordGesture } from '../placing/gesture-step.ts';

/** What stands beside a box and can cover it or be covered, the lowest first. */
export function zOrderPeers(el: Element): HTMLElement[] {
  const children = el.parentElement ? [...el.parentElement.children] : [el];
  const peers = children.filter(
    (child): child is HTMLElement =>
      child === el || (child instanceof HTMLElement && !isOverlayElement(child) && !child.matches(UNSEEN)),
  );
  const heights = new Map(peers.map((peer) => [peer, heightOf(peer)]));
  return peers.sort((a, b) => heights.get(a)! - heights.get(b)!);
}

export function isZOrderable(el: Element): boolean {
  return contractProfileFor(el)?.controls.includes('z-order') === true && coordinateOwnerFor(el) === el;
}

export function zOrderState(el: Element): ZOrderState {
  const peers = zOrderPeers(el);
  return { index: peers.indexOf(el as HTMLElement), count: peers.length };
}

export function applyZOrder(el: HTMLElement, move: ZOrderMove): void {
  applyZOrderToAll([el], move);
}

/** Elements that are moved together keep their order among each other. It is one step. */
export function applyZOrderToAll(elements: readonly HTMLElement[], move: ZOrderMove): void {
  const lowestFirst = elements.flatMap((el) => zOrderPeers(el).filter((peer) => elements.includes(peer)));
  const inOrder = [...new Set(lowestFirst)];
  // A step needs the one ahead out of the way; at the very end, the last to arrive is the outermost.
  if (move === 'forward' || move === 'back') inOrder.reverse();
  const settled = new Set<HTMLElement>();
  const steps = inOrder.flatMap((el) => {
    const made = restack(el, move, settled);
    settled.add(el);
    return made;
  });
  recordGesture(steps, 'z-order', elements);
}

function restack(el: HTMLElement, move: ZOrderMove, settled: ReadonlySet<HTMLElement>): UndoEntry[] {
  const order = zOrderPeers(el);
  const at = order.indexOf(el);
  const last = order.length - 1;
  const to = { front: last, back: 0, forward: Math.min(at + 1, last), backward: Math.max(at - 1, 0) }[move];
  const isStep = move === 'forward' || move === 'backward';
  if (at < 0 || to === at || (isStep && settled.has(order[to]!))) return [];
  order.splice(at, 1);
  order.splice(to, 0, el);
  return order.flatMap((peer, i) => [
    ...(ignoresHeight(peer) ? styleStep(peer, 'position', 'relative') : []),
    ...(writtenStyle(peer, 'zIndex') === `${i + 1}` ? [] : styleStep(peer, 'zIndex', `${i + 1}`)),
  ]);
}

/** They stand among the boxes of a slide and are not seen there. */
const UNSEEN = '[data-lumivex-notes], script, style, link, meta, template';

function heightOf(el: HTMLElement): number {
  return parseInt(writtenStyle(el, 'zIndex') || getComputedStyle(el).zIndex, 10) || 0;
}

function ignoresHeight(el: HTMLElement): boolean {
  if (getComputedStyle(el).position !== 'static') return false;
  return !/flex|grid/.test(el.parentElement ? getComputedStyle(el.parentElement).display : '');
}
