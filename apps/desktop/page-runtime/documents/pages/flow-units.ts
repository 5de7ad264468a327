/** What the pages of a document's tab can end between: its blocks, and the entries of its lists, tables and notes. */
import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  FOOTNOTES_ATTR,
  TOC_ATTR,
} from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { besideIt } from '../../core/frame/runtime-chrome.ts';

/** The units of these blocks, in order. Drawn objects among the entries are none. */
export function pageFlowUnits(
  blocks: readonly HTMLElement[],
  isDrawn: (el: Element) => boolean,
  isShown = isDisplayed,
): HTMLElement[] {
  return blocks.flatMap((block) => {
    if (!breaksBetweenEntries(block)) return [block];
    const entries = [...block.children].filter((el) => !isDrawn(el) && isShown(el)) as HTMLElement[];
    return entries.length > 1 ? entries : [block];
  });
}

/** Rows stay together where a cell reaches over several of them. */
export function breaksBetweenEntries(block: Element): boolean {
  return block.matches(WITH_ENTRIES) && !(block.localName === 'tbody' && block.querySelector(TALL_CELL));
}

/** What a child of a tab is in its flow. A table counts as its caption and its groups of rows. */
export function flowBlocks(
  child: Element,
  isDrawn: (el: Element) => boolean,
  isShown = isDisplayed,
): HTMLElement[] {
  const blocks = child.localName === 'table' ? [...child.children] : [child];
  return blocks.filter((el) => !isDrawn(el) && !el.matches(NOT_IN_FLOW) && isShown(el)) as HTMLElement[];
}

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

const WITH_ENTRIES = `ul, ol, dl, tbody, [${TOC_ATTR}], [${FOOTNOTES_ATTR}]`;
const TALL_CELL = '[rowspan]:not([rowspan="1"])';
const NOT_IN_FLOW = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}], colgroup, script, style, template`;

/** The browser has to look for it: where it is known, `isShown` says so. */
export function isDisplayed(el: Element): boolean {
  return el.getClientRects().length > 0;
}
