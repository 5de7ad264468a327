/**
 * Where commented elements are: marked over the page with a border and a badge each, brought into view and selected for
 * the shell, and told to it, so that it can lay out comments beside the page.
 */

import { DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import type { CommentElementPosition } from '#shared/frame/frame-channels.ts';
import { OVERLAY_ATTR, RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR, selectorForElementId } from '#shared/page/element-id.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { __asInternal, chromeStyle } from '../frame/runtime-chrome.ts';
import { setGesturePhase } from '../hover/gesture-phase.ts';
import { getElementId } from '../identity/element-ids.ts';
import { flashElements } from '../multi-selection/flash-rings.ts';
import { clearMultiSelection } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { setSelectedElement } from '../selection/selected-element.ts';
import { showSelectionOverlay } from '../selection/selection-chrome.ts';
import { buildElementSelectionDTO } from '../selection/selection-description.ts';

export function installCommentPlaces(): void {
  onHostMessage('comment:scroll-to-element', scrollToCommented);
  onHostMessage('comment:select-element', selectCommented);
  onHostMessage('comment:pulse-element', (id) => {
    const el = elementById(id);
    if (!el) return;
    flashElements([el], {
      overlayAttr: OVERLAY_ATTR,
      overlayKind: 'comment-pulse',
      color: TEAL,
      ms: 1400,
      scroll: true,
      asInternal: __asInternal,
    });
  });
  onHostMessage('comment:get-element-positions', (ids) => {
    postToHost('comment:element-positions', ids.map(positionOf));
  });
  addEventListener('scroll', () => {
    clearTimeout(reporting);
    // Writing scrolls the page, too: a long one is measured when nothing else waits.
    reporting = window.setTimeout(() => requestIdleCallback(reportInView, { timeout: 1000 }), REPORT_AFTER_MS);
  });
}

export function elementById(id: string): Element | null {
  return typeof id === 'string' && id ? document.querySelector(selectorForElementId(id)) : null;
}

/** Brings an element into view and outlines it for a moment. */
export function scrollToCommented(id: string): void {
  const el = elementById(id);
  if (!el) return;
  intoView(el);
  chromeStyle(
    'lx-comment-target',
    'comment-target',
    `[${TARGET_ATTR}] { outline: 2px solid ${TEAL} !important; outline-offset: 2px !important }`,
  );
  el.setAttribute(TARGET_ATTR, '');
  setTimeout(() => el.removeAttribute(TARGET_ATTR), OUTLINED_MS);
}

const TEAL = '#0d9488';
const TARGET_ATTR = `${RUNTIME_ATTR_PREFIX}comment-target`;
const OUTLINED_MS = 2000;
const REPORT_AFTER_MS = 100;
const LONG_LIST = 50;
const TOLD_ATTRIBUTES = ['id', 'class', 'src', 'alt', 'href', 'type', 'role'];

let reporting = 0;

/** As if the person had clicked it. In a read-only frame nothing can be selected: it is shown. */
function selectCommented(id: string): void {
  const el = elementById(id);
  if (!el) return;
  if (__EDITOR_READONLY) {
    scrollToCommented(id);
    return;
  }
  intoView(el);
  if (multiSelectedElements.length) clearMultiSelection();
  setSelectedElement(el);
  setGesturePhase('selected', el);
  showSelectionOverlay(el);
  const deckMotion = canvas.deckMotionOf(el);
  postToHost('element-selected', {
    ...buildElementSelectionDTO(el),
    ...(deckMotion ? { deckMotion } : {}),
    nearestStaticAncestor: null,
    veskaruneId: id,
  });
}

function intoView(el: Element): void {
  const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
  __asInternal(() => el.scrollIntoView({ block: 'center', behavior }));
}

function positionOf(elementId: string): CommentElementPosition {
  const el = elementById(elementId);
  if (!el) return { elementId, top: Number.POSITIVE_INFINITY, tagName: '', textPreview: '', attrs: {} };
  const attrs: Record<string, string> = {};
  for (const name of TOLD_ATTRIBUTES) {
    const value = el.getAttribute(name);
    if (value) attrs[name] = value;
  }
  return {
    elementId,
    top: el.getBoundingClientRect().top + scrollY,
    tagName: el.localName,
    textPreview: oneLine(el.textContent ?? '').slice(0, 60),
    attrs,
  };
}

function reportInView(): void {
  const ids: string[] = [];
  gatherInView(document.body, ids);
  postToHost('comment:viewport-elements', ids);
}

/** The content of a long list's rows is looked at only where the row itself is in view. */
function gatherInView(parent: Element, ids: string[]): void {
  const { children } = parent;
  const isLong = children.length > LONG_LIST;
  const isText = isLong && parent.hasAttribute(DOC_TAB_ATTR) && getComputedStyle(parent).columnCount === 'auto';
  for (let at = isText ? firstNearView(children) : 0; at < children.length; at++) {
    const el = children[at]!;
    const { top, bottom, height } = el.getBoundingClientRect();
    if (isText && height && top > innerHeight) break;
    const inView = bottom >= 0 && top <= innerHeight;
    const id = inView && el.hasAttribute(ELEMENT_ID_ATTR) ? getElementId(el) : null;
    if (id) ids.push(id);
    if (el.firstElementChild && (inView || !isLong || height === 0)) gatherInView(el, ids);
  }
}

/** Blocks of a text stand one below the other: the first in view is found by halves. A picture may hang down from above it. */
function firstNearView(blocks: HTMLCollection): number {
  const first = firstWhere(blocks, (_, place) => {
    // What isn't shown says nothing.
    for (let at = place; at < blocks.length; at++) {
      const { height, bottom } = blocks[at]!.getBoundingClientRect();
      if (height) return bottom >= 0;
    }
    return true;
  });
  return Math.max(0, first - LONG_LIST);
}
