/** Puts elements, and the whole page, back to markup that the history kept. */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { setSelectedElement } from '../selection/selected-element.ts';
import { clearOverlay } from '../selection/selection-chrome.ts';
import { layers } from './layers.ts';

/** On the slide or tab that is on screen. */
export const ON_STAGE_ATTR = 'data-lxp-on-stage';

/** Replaces the element and answers the new one. What is on stage stays there, also inside the element. */
export function replaceElementKeepingStage(el: Element, html: string): Element | null {
  if (el === document.body || el === document.documentElement) return takeOver(el, html);
  const { parentElement: parent, nextSibling: next } = el;
  const one = oneElement(document, html);
  keepingStage(() => {
    if (one) el.replaceWith(one);
    else el.outerHTML = html;
  });
  const now = next?.parentNode === parent && next ? next.previousSibling : (parent?.lastChild ?? null);
  return now instanceof Element ? now : null;
}

/** Runs a change of the page after which the same slides and tabs are on stage as before. */
export function keepingStage<T>(change: () => T): T {
  const staged = [...document.querySelectorAll(`[${ON_STAGE_ATTR}]`)].map((el) => ({
    el,
    id: elementIdOf(el),
    value: el.getAttribute(ON_STAGE_ATTR)!,
  }));
  const answer = change();
  for (const { el, id, value } of staged) {
    const now = el.isConnected ? el : id ? elementsHolding(document, id)[0] : undefined;
    if (now && !now.hasAttribute(ON_STAGE_ATTR)) now.setAttribute(ON_STAGE_ATTR, value);
  }
  return answer;
}

/**
 * Puts the whole document back to a snapshot. The runtime's own elements stay: its styles and tools are not part of
 * any snapshot.
 */
export function restoreDocumentFromSnapshot(html: string): void {
  const snapshot = parsePage(html);
  try {
    takeAttributes(document.documentElement, snapshot.documentElement);
    takeChildren(document.head, snapshot.head);
    takeAttributes(document.body, snapshot.body);
    takeChildren(document.body, snapshot.body);
  } finally {
    releaseParsedDocument(snapshot);
  }
  setSelectedElement(null);
  layers.forgetEditing();
  clearOverlay();
}

/** Body and root cannot be replaced: they take over the attributes and the children. */
function takeOver(el: Element, html: string): Element {
  const parsed = parsePage(html);
  try {
    if (el === document.body) {
      takeAttributes(el, parsed.body);
      takeChildren(el, parsed.body);
    } else {
      takeAttributes(el, parsed.documentElement);
      takeChildren(document.head, parsed.head);
      takeAttributes(document.body, parsed.body);
      takeChildren(document.body, parsed.body);
    }
  } finally {
    releaseParsedDocument(parsed);
  }
  return el;
}

function takeAttributes(el: Element, from: Element): void {
  for (const name of el.getAttributeNames()) el.removeAttribute(name);
  for (const { name, value } of from.attributes) el.setAttribute(name, value);
}

function takeChildren(el: Element, from: Element): void {
  for (const node of [...el.childNodes]) {
    if (!(node instanceof Element && node.hasAttribute(OVERLAY_ATTR))) node.remove();
  }
  const chrome = el.firstChild;
  for (const node of [...from.childNodes]) el.insertBefore(node, chrome);
}
