/** What a deletion leaves standing with nothing in it. */

/** A deletion leaves the elements around the words that it took, with nothing in them. */
export function dropEmptyWrappers(block: Element): void {
  for (const wrapper of [...block.querySelectorAll(WRAPPERS)].reverse()) {
    if (!wrapper.textContent && !wrapper.querySelector('br, img, svg')) wrapper.remove();
  }
}

const WRAPPERS =
  'b, strong, i, em, u, s, strike, sub, sup, mark, small, code, font, span:not([contenteditable]), a[href]';

/** Lists, rows and quotes that a deletion left without anything in them. */
export function removeEmptied(from: Element | null, host: Element): void {
  for (let at = from; at && at !== host && host.contains(at); ) {
    const above: Element | null = at.parentElement;
    if (
      at.firstElementChild ||
      /\S/.test(at.textContent ?? '') ||
      !/^(ul|ol|dl|blockquote|div)$/.test(at.localName)
    )
      return;
    at.remove();
    at = above;
  }
}
