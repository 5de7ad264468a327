/**
 * A copied slide carries the look that its deck's own rules gave it, for other decks. Where it comes from these rules are there,
 * and it gets back what was written on it.
 */

/** Notes down on the copy what is written on the original, which is built alike. */
export function packPlainStyles(copy: Element, original: Element, page: string): void {
  const written = [original, ...original.querySelectorAll('*')].map((el) => el.getAttribute('style'));
  for (const [at, el] of [copy, ...copy.querySelectorAll('*')].entries()) {
    if (el.getAttribute('style') !== written[at]) el.setAttribute(PLAIN_ATTR, written[at] ?? '');
  }
  copy.setAttribute(FROM_ATTR, pathOf(page));
}

/** `page` is the address of the deck that takes the slide. */
export function unpackPlainStyles(slide: Element, page: string): void {
  const isBack = slide.getAttribute(FROM_ATTR) === pathOf(page);
  slide.removeAttribute(FROM_ATTR);
  for (const el of [slide, ...slide.querySelectorAll(`[${PLAIN_ATTR}]`)]) {
    const written = el.getAttribute(PLAIN_ATTR);
    el.removeAttribute(PLAIN_ATTR);
    if (!isBack || written === null) continue;
    if (written) el.setAttribute('style', written);
    else el.removeAttribute('style');
  }
}

const PLAIN_ATTR = 'data-lumivex-plain-style';
const FROM_ATTR = 'data-lumivex-carried-from';

/** The same page has several hosts. */
function pathOf(page: string): string {
  return new URL(page).pathname;
}
