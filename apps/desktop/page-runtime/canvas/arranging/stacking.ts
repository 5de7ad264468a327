/** Which box covers which. The first restacking writes the order of all boxes beside it into the page. */

import type { ZOrderMove, ZOrderState } from '#shared/frame/canvas-commands.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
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

/** Elements that are moved together keep their order among each other. It is one step. */
export function applyZOrder(elements: readonly HTMLElement[], move: ZOrderMove): void {
  const containers = new Set(elements.map((el) => el.parentElement));
  const steps = [...containers].flatMap((container) => {
    const order = zOrderPeers(elements.find((el) => el.parentElement === container)!);
    const next = restacked(order, new Set(elements), move);
    return next.some((el, i) => el !== order[i]) ? next.flatMap(stackAt) : [];
  });
  recordGesture(steps, 'z-order', elements);
}

/**
 * Boxes that have just come onto a slide cover those that stood there, also after somebody has restacked them. The caller
 * records the step.
 */
export function stackOnTop(added: readonly HTMLElement[]): void {
  const [first] = added;
  if (!first) return;
  const order = zOrderPeers(first);
  const own = order.filter((el) => added.includes(el));
  const highest = Math.max(0, ...order.filter((el) => !added.includes(el)).map(heightOf));
  if (!highest || own.every((el) => heightOf(el) > highest)) return;
  own.forEach((el, i) => {
    writeStyle(el, 'zIndex', `${highest + 1 + i}`);
  });
}

/** The order after the move, the lowest first. */
function restacked<T>(order: readonly T[], moved: ReadonlySet<T>, move: ZOrderMove): T[] {
  const rest = order.filter((el) => !moved.has(el));
  const chosen = order.filter((el) => moved.has(el));
  if (move === 'front') return [...rest, ...chosen];
  if (move === 'back') return [...chosen, ...rest];
  const next = move === 'forward' ? [...order].reverse() : [...order];
  for (let i = 1; i < next.length; i++) {
    if (moved.has(next[i]!) && !moved.has(next[i - 1]!)) next.splice(i - 1, 2, next[i]!, next[i - 1]!);
  }
  return move === 'forward' ? next.reverse() : next;
}

function stackAt(el: HTMLElement, i: number): UndoEntry[] {
  return [
    ...(ignoresHeight(el) ? styleStep(el, 'position', 'relative') : []),
    ...(writtenStyle(el, 'zIndex') === `${i + 1}` ? [] : styleStep(el, 'zIndex', `${i + 1}`)),
  ];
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
