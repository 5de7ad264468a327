// The pages of a document's print end where those on the screen do: what stands there in one piece stays whole, and all
// else may be parted, whatever the page's own styles say about paper.
import { COLUMNS_ATTR, DOC_TAB_ATTR } from '../../documents/document-markup.ts';
import { flowBlocks, mayBeCut, pageFlowUnits, partedUnits } from '../../documents/dom/flow-units.ts';
import { setBreak } from './print-hints.ts';

/** What `kept` matches stays whole further inside, too. Nothing does that is higher than a page. */
export function breakAsOnScreen({ pageHeight, kept }: { pageHeight: number; kept: string }): void {
  const tabs = [...document.querySelectorAll(`[${DOC_TAB_ATTR}]`)];
  const heightOf = (element: Element) => element.getBoundingClientRect().height;
  // All are measured before any is changed, or each would lay the page out anew.
  const whole = new Set(tabs.flatMap((tab) => [...tab.querySelectorAll<HTMLElement>(kept)]));
  const isHigh = (element: Element) => heightOf(element) > pageHeight;
  const units = tabs.flatMap((tab) => unitsOf(tab, isHigh));
  for (const unit of units) {
    const isText = mayBeCut(unit) && !unit.querySelector(BLOCKS);
    if (!isText && !unit.matches(PARTED)) whole.add(unit);
  }
  const heights = [...whole].map((element) => [element, heightOf(element)] as const);
  const high = tabs
    .flatMap((tab) => [...tab.querySelectorAll<HTMLElement>(HEADS)])
    .filter((head) => heightOf(head) > pageHeight / 4);
  for (const [element, height] of heights)
    setBreak(element, 'inside', height > 0 && height <= pageHeight ? 'avoid' : 'auto');
  for (const head of high) setBreak(head, 'after', 'auto');
  for (const unit of units) keepWordsAbove(unit);
}

function unitsOf(tab: Element, isHigh: (element: Element) => boolean): HTMLElement[] {
  const isDrawn = () => false;
  const units = [...tab.children].flatMap((child) => pageFlowUnits(flowBlocks(child, isDrawn), isDrawn));
  return partedUnits(units, isHigh, isDrawn);
}

/** The words of a point stand whole, on the page of the first point below it. */
function keepWordsAbove(unit: HTMLElement): void {
  if (isInLine(unit)) return;
  let block = unit;
  for (let around = block.parentElement!; !around.hasAttribute(DOC_TAB_ATTR); around = block.parentElement!) {
    let above = block.previousSibling;
    while (above && (above instanceof Comment || !above.textContent?.trim())) above = above.previousSibling;
    if (above) {
      if (above instanceof Element && !isInLine(above)) return;
      const words = document.createElement('div');
      setBreak(words, 'inside', 'avoid');
      setBreak(words, 'after', 'avoid');
      block.before(words);
      while (words.previousSibling) words.prepend(words.previousSibling);
    }
    block = around;
  }
}

const isInLine = (element: Element) => getComputedStyle(element).display.startsWith('inline');

const BLOCKS =
  'p, h1, h2, h3, h4, h5, h6, ul, ol, dl, table, blockquote, pre, figure, div, section, article, form, hr';
/** The browser would print a table's foot on every page if it had to stay whole. */
const PARTED = `tfoot, [${COLUMNS_ATTR}]`;
/** What stands above something else, and on its page unless it is higher than a quarter of one. */
const HEADS = 'h1, h2, h3, h4, h5, h6, caption, dt, tr:first-child';
