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

/** What is higher than a page counts as the blocks in it. Words at its beginning go along with the first of them. */
export function partedUnits(
  units: readonly HTMLElement[],
  isHigh: (el: Element) => boolean,
  isDrawn: (el: Element) => boolean,
  isShown = isDisplayed,
): HTMLElement[] {
  return units.flatMap((unit) => {
    const inner = unit.matches(HOLDS_BLOCKS) && isHigh(unit) ? blocksIn(unit, isDrawn, isShown) : [];
    if (!inner.length) return [unit];
    const blocks = inner.flatMap((block) => flowBlocks(block, isDrawn, isShown));
    return partedUnits(pageFlowUnits(blocks, isDrawn, isShown), isHigh, isDrawn, isShown);
  });
}

/** None where they stand in columns, or words between or behind them. */
function blocksIn(
  el: Element,
  isDrawn: (el: Element) => boolean,
  isShown: (el: Element) => boolean,
): Element[] {
  const blocks: Element[] = [];
  const { columnCount, columnWidth } = getComputedStyle(el);
  if (!isPlain(el) || columnCount !== 'auto' || columnWidth !== 'auto') return blocks;
  for (const node of el.childNodes) {
    const isElement = node instanceof Element;
    if (isElement ? isDrawn(node) || !isShown(node) : !/\S/.test(node.textContent ?? '')) continue;
    if (isElement && !/^(?:inline|contents)/.test(getComputedStyle(node).display)) blocks.push(node);
    else if (blocks.length) return [];
  }
  return blocks;
}

const HOLDS_BLOCKS = 'li, ul, ol, dd, div, blockquote, section, article, aside, main, form';

/** Whether a page may end between the lines of a block that holds nothing but text. */
export function mayBeCut(text: Element): boolean {
  return CAN_BE_CUT.has(text.localName) && isPlain(text);
}

function isPlain(el: Element): boolean {
  const { display, breakInside, overflowY, float, position } = getComputedStyle(el);
  const isBlock = display === 'block' || display === 'list-item';
  return (
    isBlock && breakInside === 'auto' && overflowY === 'visible' && float === 'none' && position !== 'absolute'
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
