/** Links that lead to another place of the same document. */

import {
  BOOKMARK_LABEL_ATTR,
  DOC_TAB_ATTR,
  LANDED_ATTR,
  ON_STAGE_ATTR,
} from '#shared/documents/document-markup.ts';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { decoded } from '#shared/text/decoded.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { __asInternal, chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { showTab } from '../tab-operations.ts';

/** What a link that begins with "#" leads to. */
export function docFragmentTarget(link: Element): HTMLElement | null {
  const written = link.getAttribute('href')?.trim() ?? '';
  return written.startsWith('#') ? placeWithId(decoded(written.slice(1))) : null;
}

/** The name of that place; null when there is none. */
export function docLinkDestination(link: Element): string | null {
  const target = docFragmentTarget(link);
  if (!target) return null;
  const label = target.getAttribute(BOOKMARK_LABEL_ATTR)?.trim();
  if (label) return label;
  const text = oneLine(target.textContent ?? '');
  return (text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text) || target.id || null;
}

/** Brings the place with this id, or element id, on stage and into view. */
export function docGoToAnchor(id: string): boolean {
  const target = placeWithId(id);
  if (!target) return false;
  const tab = target.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
  if (tab && !tab.hasAttribute(ON_STAGE_ATTR)) {
    showTab(tab);
    // The caret would stay behind in a tab that nobody sees.
    if (target.isContentEditable) getSelection()?.collapse(target, 0);
  }
  if (tab) markLanded(target);
  const scroll = () => __asInternal(() => centre(target));
  scroll();
  requestAnimationFrame(scroll);
  return true;
}

/** A link of another page, or of this one by its name, has led to a place here. */
export function goToPlace({ id, takesCaret }: { id: string; takesCaret?: boolean }): void {
  const target = placeWithId(id);
  if (docGoToAnchor(id) && takesCaret && target?.isContentEditable) getSelection()?.collapse(target, 0);
}

/**
 * A click on an entry of the contents, or on any link in the document that is not being written in. The browser alone
 * doesn't find what stands in another tab, and would go back through every place before it left the page.
 */
export function followInDocument(event: MouseEvent): void {
  const link = elementOf(event.target)?.closest('a[href]');
  if (!docShellOn || !link || event.defaultPrevented || event.button !== 0) return;
  if (!link.closest(`[${DOC_TAB_ATTR}]`) || (link as HTMLElement).isContentEditable) return;
  const target = docFragmentTarget(link);
  if (target && docGoToAnchor(target.id || (getElementId(target) ?? ''))) event.preventDefault();
}

/** What scrolls around an element, from the inside. */
export function deckScrollers(el: Element): Element[] {
  const scrollers: Element[] = [];
  const page = document.scrollingElement;
  for (let at = el.parentElement; at; at = at.parentElement) {
    if (at !== page && /auto|scroll|overlay/.test(getComputedStyle(at).overflowY) && overflows(at))
      scrollers.push(at);
  }
  return page && overflows(page) ? [...scrollers, page] : scrollers;
}

const LONGEST = 60;
const LANDED_MS = 1300;

let landed: ReturnType<typeof setTimeout> | undefined;

function placeWithId(id: string): HTMLElement | null {
  if (!id) return null;
  return document.getElementById(id) ?? (elementsHolding(document, id)[0] as HTMLElement | undefined) ?? null;
}

function markLanded(target: HTMLElement): void {
  chromeStyle('lx-doc-landed', 'doc-landed', LOOK);
  for (const old of document.querySelectorAll(`[${LANDED_ATTR}]`)) old.removeAttribute(LANDED_ATTR);
  // Laid out without the mark, the page begins its animation anew.
  void target.offsetWidth;
  target.setAttribute(LANDED_ATTR, '');
  clearTimeout(landed);
  landed = setTimeout(() => target.removeAttribute(LANDED_ATTR), LANDED_MS);
}

function centre(target: HTMLElement): void {
  target.scrollIntoView({ block: 'center', behavior: 'instant' });
  for (const scroller of deckScrollers(target)) {
    const box = target.getBoundingClientRect();
    const around =
      scroller === document.scrollingElement
        ? { top: 0, height: innerHeight }
        : scroller.getBoundingClientRect();
    const away = box.top + box.height / 2 - around.top - around.height / 2;
    if (Math.abs(away) < 4) return;
    scroller.scrollBy({ top: away, behavior: 'instant' });
    const { top } = target.getBoundingClientRect();
    if (top >= 0 && top < innerHeight) return;
  }
}

function overflows(el: Element): boolean {
  return el.scrollHeight > el.clientHeight + 2;
}

const LOOK = `
[${LANDED_ATTR}] { animation: lx-doc-landed ${LANDED_MS}ms ease-out; }
@keyframes lx-doc-landed {
  0%, 45% { background-color: color-mix(in srgb, var(--lx-doc-link, #0c716b) 18%, transparent); }
}`;
