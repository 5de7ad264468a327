/** The changes that links make in the page, each with its undo step. A tool host records them. */

import { drawCodeAnew } from '#shared/exports/dom/qr-code.ts';
import { isElementIdAttr } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { getOrAssignElementId, renewElementId } from '../../core/identity/element-ids.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import type { DocToolHost } from '../paragraphs/document-editor.ts';
import { __stampLinkAttrs, dropLinkStyle } from './link-look.ts';
import { linkEach, wordsPerBlock } from './new-link.ts';

export interface LinkAddress {
  href: string;
  newTab?: boolean;
}

/** Links the words of the range. Answers the last link, or null when no words lie in it. */
export function linkWords(host: DocToolHost, range: Range, { href, newTab }: LinkAddress): HTMLElement | null {
  const words = wordsPerBlock(range);
  let link: HTMLElement | null = null;
  recorded(
    host,
    words.map(({ block }) => block),
    'Add link',
    () => {
      link = linkEach(words, href, newTab);
    },
  );
  return link;
}

/** Puts a link with words of its own at a bare caret. */
export function insertLinkText(
  host: DocToolHost,
  caret: Range,
  name: string,
  { href, newTab }: LinkAddress,
): HTMLElement {
  const link = document.createElement('a');
  link.textContent = name;
  const block = host.blockOf(caret.startContainer);
  recorded(host, [block], 'Add link', () => {
    const holder = block?.childNodes.length === 1 ? block.querySelector(':scope > br') : null;
    caret.insertNode(link);
    holder?.remove();
    __stampLinkAttrs(link, href, newTab);
  });
  return link;
}

/** Gives the element's link the address, or makes the whole element one. Null for one in which no link can stand. */
export function linkElement(host: DocToolHost, el: HTMLElement, address: LinkAddress): HTMLElement | null {
  const there = el.closest<HTMLAnchorElement>('a[href]') ?? el.querySelector<HTMLAnchorElement>('a[href]');
  if (there) return changeLink(host, there, address);
  const link = document.createElement('a');
  if (el.matches(PICTURES)) {
    const before = el.outerHTML;
    // The link takes the picture's place, and so its id.
    link.setAttribute(ELEMENT_ID_ATTR, getOrAssignElementId(el));
    renewElementId(el);
    el.replaceWith(link);
    link.append(el);
    __stampLinkAttrs(link, address.href, address.newTab);
    host.commit([{ el: link, before }], 'Add link');
    return link;
  }
  if (!/\S/.test(el.textContent) || el.matches(NO_WORDS) || el.querySelector(HOLDS_NO_LINK)) return null;
  recorded(host, [el], 'Add link', () => {
    link.append(...el.childNodes);
    el.append(link);
    __stampLinkAttrs(link, address.href, address.newTab);
  });
  return link;
}

export function changeLink(
  host: DocToolHost,
  link: HTMLAnchorElement,
  { href, newTab }: LinkAddress,
): HTMLElement {
  recorded(host, [link], 'Edit link', () => {
    __stampLinkAttrs(link, href, newTab);
    drawCodeAnew(link, href);
  });
  return link;
}

/** Leaves the words, and the element too when it is more than a link: a button, a bookmark. */
export function removeLink(host: DocToolHost, link: HTMLAnchorElement): void {
  const block = host.blockOf(link);
  recorded(host, [block ?? link], 'Remove link', () => {
    for (const name of ['href', 'target', 'rel']) link.removeAttribute(name);
    dropLinkStyle(link);
    dropEmptyStyle(link);
    if (!block || !link.getAttributeNames().every(isElementIdAttr)) return;
    withSelectionPreserved(() => link.replaceWith(...link.childNodes));
  });
}

const PICTURES = 'img, picture, svg';
const NO_WORDS = 'ul, ol, dl, table, thead, tbody, tfoot, tr';
const HOLDS_NO_LINK = 'button, input, select, textarea, label, details, iframe, video, audio';

/** Runs a change inside these elements and records those that it changed. */
function recorded(
  host: DocToolHost,
  elements: readonly (HTMLElement | null)[],
  label: string,
  change: () => void,
): void {
  const before = elements.flatMap((el) => (el ? [{ el, before: el.outerHTML }] : []));
  change();
  host.commit(
    before.filter((each) => each.el.outerHTML !== each.before),
    label,
  );
}
