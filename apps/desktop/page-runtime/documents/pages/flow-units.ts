/** Where the units of a tab's text stand among its blocks, and beside what text flows around. */
import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR } from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { besideIt } from '../../core/frame/runtime-chrome.ts';

/** A page that begins with the first entry of a list begins with the list; one that ends with the last one ends with it. */
export function outermost(
  el: HTMLElement,
  tab: HTMLElement,
  towards: Side = 'previousElementSibling',
): HTMLElement {
  let block = el;
  while (block.parentElement !== tab && isAtEdge(block, towards)) block = block.parentElement!;
  return block;
}

type Side = Parameters<typeof besideIt>[1];

function isAtEdge(el: Element, side: Side): boolean {
  let beside = besideIt(el, side);
  while (beside?.localName === 'colgroup') beside = besideIt(beside, side);
  return beside === null;
}

export function authoredBefore(el: Element): Element | null {
  return besideIt(el, 'previousElementSibling');
}

/** What text flows around. */
export const FLOATS = '[data-lx-flow^="wrap"], [style*="float"]';

/** The children of a tab that may stand beside such a thing in its text: those that hold one, and so many behind them. */
export function blocksBesideFloats(tab: Element): Set<Element> {
  const beside = new Set<Element>();
  for (const float of tab.querySelectorAll(FLOATS)) {
    if (float.closest(`[${OVERLAY_ATTR}], [${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`)) continue;
    let block: Element | null = float;
    while (block && block.parentElement !== tab) block = block.parentElement;
    for (let left = REACHED; block && left > 0; left--, block = block.nextElementSibling) beside.add(block);
  }
  return beside;
}

/** Lines without words are lines, too: so many are higher than any picture on a page. */
export const REACHED = 60;
