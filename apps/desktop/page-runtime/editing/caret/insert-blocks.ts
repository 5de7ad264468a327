/** The blocks beside which something new can stand. */
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';

export const INSERT_BLOCK_SEL =
  'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre, figure, table, hr, details, address, form, div, section, article, aside, main, header, footer';

/**
 * `closest` starts at the element itself, so the innermost block wins: words in a `p` within a
 * `li` give the `p`. Loose words directly in body give null.
 */
export function nearestInsertBlock(node: Node | null): Element | null {
  const el = elementOf(node);
  const block = el && !isOverlayElement(el) ? el.closest(INSERT_BLOCK_SEL) : null;
  return block && block !== document.body && !isOverlayElement(block) ? block : null;
}
