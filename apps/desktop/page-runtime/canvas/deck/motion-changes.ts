/** Changes how slides move. Every change is worked out first, and then made as one undo step of the whole deck. */
import { MOTION_ATTR, type MotionStep, serializeMotionSteps } from '#shared/motion/steps.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { layers } from '../../core/history/layers.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { resolveDeckShell } from '../deck-shell.ts';

export interface MotionChange {
  el: Element;
  attribute: string;
  previous: string | null;
  /** Null takes the attribute away. */
  next: string | null;
}

/**
 * What must change for the boxes of a slide to play in this order. A box that isn't in it moves no more; `extra` are boxes
 * that have not moved before.
 */
export function writeSequence(
  slide: Element,
  order: readonly { box: Element; step: MotionStep }[],
  extra: readonly Element[] = [],
): MotionChange[] {
  const steps = new Map<Element, MotionStep[]>();
  for (const box of [...slide.querySelectorAll(`[${MOTION_ATTR}]`), ...extra]) steps.set(box, []);
  for (const [index, { box, step }] of order.entries()) steps.get(box)?.push({ ...step, order: index + 1 });
  return [...steps].flatMap(([el, list]) => changeOf(el, MOTION_ATTR, serializeMotionSteps(list)));
}

/** Nothing when the attribute says so already. */
export function changeOf(el: Element, attribute: string, next: string | null): MotionChange[] {
  const previous = el.getAttribute(attribute);
  return previous === next ? [] : [{ el, attribute, previous, next }];
}

export function commitMotionChanges(changes: readonly MotionChange[], label: string): void {
  const root = resolveDeckShell()?.root;
  if (!root || !changes.length) return;
  layers.besideTyping(() => {
    const before = opOuterHTML(root);
    for (const { el, attribute, next } of changes) {
      if (next === null) el.removeAttribute(attribute);
      else el.setAttribute(attribute, next);
    }
    pushElementReplace(root, before, undefined, label);
    // The operation has told all of it.
    sendContentChanged(buildCssSelector(root), { attributeOps: [] });
  });
}
