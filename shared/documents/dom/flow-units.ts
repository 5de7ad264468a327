// What the pages of a document's tab can end between: its blocks, and the entries of its lists, tables and notes. The screen
// and the print ask the same.
import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR, FOOTNOTES_ATTR, TOC_ATTR } from '../document-markup.ts';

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

/** Whether a page may end between the lines of a block that holds nothing but text. */
export function mayBeCut(text: Element): boolean {
  if (!CAN_BE_CUT.has(text.localName)) return false;
  const { display, breakInside, overflowY, float, position } = getComputedStyle(text);
  const isPlain = display === 'block' || display === 'list-item';
  return (
    isPlain && breakInside === 'auto' && overflowY === 'visible' && float === 'none' && position !== 'absolute'
  );
}

const CAN_BE_CUT = new Set(['p', 'li', 'dd', 'div', 'blockquote']);
const WITH_ENTRIES = `ul, ol, dl, tbody, [${TOC_ATTR}], [${FOOTNOTES_ATTR}]`;
const TALL_CELL = '[rowspan]:not([rowspan="1"])';
const NOT_IN_FLOW = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}], colgroup, script, style, template`;

/** The browser has to look for it: where it is known, `isShown` says so. */
export function isDisplayed(el: Element): boolean {
  return el.getClientRects().length > 0;
}
