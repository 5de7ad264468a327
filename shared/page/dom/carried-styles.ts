/**
 * A copied slide carries the look that its deck's own rules gave it, for other decks. Where these rules are there, as in the deck
 * that it comes from and in copies of that, it gets back what was written on it.
 */
import { flyHash } from '#shared/text/content-hash.ts';

/** Notes down on the copy what is written on the original, which is built alike. */
export function packPlainStyles(copy: Element, original: Element, page: string): void {
  const written = [original, ...original.querySelectorAll('*')].map((el) => el.getAttribute('style'));
  for (const [at, el] of [copy, ...copy.querySelectorAll('*')].entries()) {
    if (el.getAttribute('style') !== written[at]) el.setAttribute(PLAIN_ATTR, written[at] ?? '');
  }
  copy.setAttribute(FROM_ATTR, [pathOf(page), ...rulesOf(original.ownerDocument)].join(' '));
}

/** `deck` takes the slide, and `page` is its address. */
export function unpackPlainStyles(slide: Element, page: string, deck: Document): void {
  const [from, ...rules] = slide.getAttribute(FROM_ATTR)?.split(' ') ?? [];
  const known = rules.length > 0 ? rulesOf(deck) : [];
  const isBack = from === pathOf(page) || (rules.length > 0 && rules.every((one) => known.includes(one)));
  unpack(slide, isBack);
}

/** A text dresses the words of slides itself: white ones would be lost in it. */
export function dropCarriedStyles(pasted: ParentNode): void {
  for (const slide of pasted.querySelectorAll(`[${FROM_ATTR}]`)) unpack(slide, true);
}

function unpack(slide: Element, isPlain: boolean): void {
  slide.removeAttribute(FROM_ATTR);
  for (const el of [slide, ...slide.querySelectorAll(`[${PLAIN_ATTR}]`)]) {
    const written = el.getAttribute(PLAIN_ATTR);
    el.removeAttribute(PLAIN_ATTR);
    if (!isPlain || written === null) continue;
    if (written) el.setAttribute('style', written);
    else el.removeAttribute('style');
  }
}

/** What is written on an element itself, beside the look that it carries. */
export const PLAIN_ATTR = 'data-lumivex-plain-style';
const FROM_ATTR = 'data-lumivex-carried-from';

/** The same page has several hosts. */
function pathOf(page: string): string {
  return new URL(page).pathname;
}

/** A mark for each sheet of its own rules. */
function rulesOf(deck: Document): string[] {
  const sheets = deck.querySelectorAll('style:not([data-lx-deck-design], [media])');
  return Array.from(sheets, ({ textContent }) => flyHash(textContent));
}
