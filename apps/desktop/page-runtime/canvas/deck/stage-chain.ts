/**
 * Clears the stage around a deck: of all that stands beside the slides and the elements around them, nothing is shown
 * while the deck is edited. Marks say what is which; a stylesheet of the runtime hides by them.
 */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

/** On the page root, and on what holds it and its slides. */
export const CHAIN_ATTR = 'data-lxp-chain';
export const OFF_STAGE_ATTR = 'data-lxp-offstage';

/** Marks the page anew. Only what has changed since is written. */
export function stampStageChain(root: Element, slides: readonly Element[]): void {
  try {
    const inner = new Set(slides.flatMap((slide) => elementsAbove(slide, root)));
    const outer = [root, ...elementsAbove(root, document.body)];
    const chain = new Set([...outer, ...inner]);
    const isBeside = (el: Element) =>
      !chain.has(el) && !slides.includes(el) && !el.contains(root) && !isOverlayElement(el);
    // What stands beside a slide within another one belongs to that.
    const holders = [...inner].filter((el) => !slides.includes(el));
    const around = [...holders, ...outer.filter((el) => el !== root), document.body];
    mark(CHAIN_ATTR, chain);
    mark(OFF_STAGE_ATTR, new Set(around.flatMap((el) => [...el.children]).filter(isBeside)));
  } catch {
    // The next change of the page marks it again.
  }
}

export function clearStageChain(): void {
  mark(CHAIN_ATTR, new Set());
  mark(OFF_STAGE_ATTR, new Set());
}

function elementsAbove(el: Element, end: Element): Element[] {
  const above: Element[] = [];
  for (let at = el.parentElement; at && at !== end; at = at.parentElement) above.push(at);
  return above;
}

function mark(attribute: string, wanted: ReadonlySet<Element>): void {
  for (const el of document.querySelectorAll(`[${attribute}]`)) {
    if (!wanted.has(el)) el.removeAttribute(attribute);
  }
  for (const el of wanted) if (!el.hasAttribute(attribute)) el.setAttribute(attribute, '1');
}
