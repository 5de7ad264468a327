/** What a deletion leaves standing with nothing in it. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

/**
 * To be called before a deletion: icons and colour marks hold nothing either, and are to stay. Answers how to take away, in
 * the same blocks or in what was cut out of them, the elements that the deletion has emptied.
 */
export function watchWrappers(...blocks: (Element | null)[]): (block: ParentNode) => void {
  const there = new Set(blocks.flatMap((block) => (block ? emptyWrappers(block) : [])));
  return (block) => {
    for (const wrapper of emptyWrappers(block).reverse()) {
      if (!there.has(wrapper) && ![...there].some((kept) => wrapper.contains(kept))) wrapper.remove();
    }
  };
}

function emptyWrappers(block: ParentNode): Element[] {
  return [...block.querySelectorAll(WRAPPERS)].filter(
    (wrapper) => !wrapper.textContent && !wrapper.querySelector('br, img, svg'),
  );
}

const WRAPPERS =
  'b, strong, i, em, u, s, strike, sub, sup, mark, small, code, font, span:not([contenteditable]), a[href]';

/**
 * Lists, rows, quotes and figures that a deletion left without anything in them. `note` is told of each before it goes. A row that somebody
 * has left empty holds a line break, and stays.
 */
export function removeEmptied(from: Element | null, host: Element, note?: (el: Element) => void): void {
  for (let at = from; at && at !== host && host.contains(at); ) {
    const above: Element | null = at.parentElement;
    if (![...at.childNodes].every(isNothing) || !/^(ul|ol|li|dl|blockquote|div|figure)$/.test(at.localName))
      return;
    note?.(at);
    at.remove();
    at = above;
  }
}

/** Where a page ended between its rows, only that end is left. */
function isNothing(node: Node): boolean {
  return node instanceof Element ? isOverlayElement(node) : !(node instanceof Text && /\S/.test(node.data));
}
