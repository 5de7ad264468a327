/**
 * Which element takes the typing. A document tab and a slide's text box are edited with a free caret that moves
 * between their blocks (a caret text host); anything else is edited as one block. An empty box gets a paragraph to
 * write in, which stays only when something is written.
 */

import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR, FOOTNOTES_ATTR } from '#shared/documents/document-markup.ts';
import { FIT_WRAPPER_ATTR, RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import { isOverlayElement, isRuntimeWrapper } from '../../core/frame/runtime-chrome.ts';
import { EDITABLE_TAGS } from '../../core/hover/text-block.ts';
import { aroundAllWords } from '../../core/identity/key-styles.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { type CaretContext, canvas } from '../../core/neighbours/canvas.ts';

/** Boxes that are one line of text themselves. */
export const TEXT_LINE_BOX_TAGS = new Set('p h1 h2 h3 h4 h5 h6 li blockquote pre figcaption td th'.split(' '));

/** On a paragraph that was put into an empty box to write in. */
export const NEW_TEXT_ATTR = `${RUNTIME_ATTR_PREFIX}new-text`;

/** What such a paragraph remembers, as object properties. */
export interface ConjuredText {
  __lxConjuredIn?: { box: HTMLElement; prev: string };
  /** On a host: the line break that holds its caret while it is empty. */
  __lxCaretBr?: HTMLBRElement;
}

export const DOC_TAB = '[data-lx-doc-tab]';
/** What stands in the margins of a document's pages. No key leads there from the text, and what is done to all of the text isn't meant for it. */
export const BESIDE_TEXT = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}], [${FOOTNOTES_ATTR}]`;

/** Ends the text with the element. Notes and the footer stay behind it. */
export function appendToText(host: Element, el: Element): void {
  const below = host.querySelector(`:scope > :is([${FOOTNOTES_ATTR}], [${DOC_FOOTER_ATTR}])`);
  if (below) below.before(el);
  else host.append(el);
}

const SLIDE_BOX = '[data-lumivex-slide] [data-lumivex-box]';
const DRAWN = '[data-lx-shape], [data-lx-line]';
/** Each question of a form is written by itself. */
const NO_TEXT_BOX = `${DRAWN}, form`;
const NOT_TEXT =
  'img, svg, picture, video, audio, canvas, iframe, table, form, figure, [data-lx-object], [data-lx-stage], [data-lx-draw]';

export function isCaretTextHost(el: Element | null): boolean {
  if (!el) return false;
  if (el.matches(DOC_TAB)) return true;
  return el.matches(SLIDE_BOX) && !el.matches(NO_TEXT_BOX) && !el.querySelector(NOT_TEXT);
}

/** The caret text host at or above an element, with the page's editor profile; null outside one. */
export function caretContextFor(el: Element | null): CaretContext | null {
  for (let at = el; at; at = at.parentElement) {
    if (!isCaretTextHost(at)) continue;
    return { container: at as HTMLElement, profile: canvas.contractProfileFor(at) ?? DOC_V1.editorProfile };
  }
  return null;
}

const LINES = 'h1, h2, h3, h4, h5, h6, p, li, blockquote, figcaption';

/** The element that takes typing in a box, or null when the box has none yet. */
export function textHostIn(box: HTMLElement): HTMLElement | null {
  // A shape is written in where its words stand; a line has none.
  if (box.matches(DRAWN)) return box.querySelector(':scope > [data-lx-shape-text]');
  const oneLine = TEXT_LINE_BOX_TAGS.has(box.localName) && !authoredElements(box).length;
  if (ownsInlineText(box) || oneLine) return box;
  return authoredMatches(box, 'h1, h2, h3, h4, h5, h6, p, li, blockquote, span, figcaption, th, td')[0] ?? null;
}

/** Of a box with several lines, the one nearest to a height in the window; null for a box with fewer than two. */
export function textHostNear(box: HTMLElement, y: number): HTMLElement | null {
  if (ownsInlineText(box)) return null;
  const lines = authoredMatches(box, LINES).filter(
    (line) => !line.querySelector('p, li, h1, h2, h3, h4, h5, h6'),
  );
  if (lines.length < 2) return null;
  const far = (line: HTMLElement) => {
    const { top, bottom } = line.getBoundingClientRect();
    return Math.max(top - y, y - bottom, 0);
  };
  return lines.reduce((nearest, line) => (far(line) < far(nearest) ? line : nearest));
}

/** The element that takes typing in a box. An empty box gets a paragraph. */
export function ensureTextHost(box: HTMLElement): HTMLElement | null {
  const host = textHostIn(box);
  if (host) return host;
  if (!box.isConnected || box.matches(DRAWN)) return null;
  const prev = box.outerHTML;
  const line = document.createElement('p');
  line.setAttribute(NEW_TEXT_ATTR, '');
  (line as ConjuredText).__lxConjuredIn = { box, prev };
  (box.querySelector(`[${FIT_WRAPPER_ATTR}]`) ?? box).append(line);
  return line;
}

/** The text under a point, looked for inside the scope. */
export function textHostAtPoint(x: number, y: number, scope: HTMLElement): HTMLElement | null {
  try {
    const place = document.caretPositionFromPoint(x, y);
    const node = place?.offsetNode;
    let at = node instanceof Element ? node : (node?.parentElement ?? null);
    if (!at || !scope.contains(at)) return null;
    for (; at && at !== scope; at = at.parentElement) {
      if (isRuntimeWrapper(at) || !EDITABLE_TAGS.has(at.localName)) continue;
      if (!canvas.isCoordinateContainer(at) && canvas.coordinateOwnerFor(at) !== at) return at as HTMLElement;
    }
    return ownsInlineText(scope) ? scope : null;
  } catch {
    return null;
  }
}

/** Puts the caret into a host without words. An element without content gets a line break to hold it. */
export function placeCaretInEmptyHost(host: HTMLElement): void {
  try {
    if (!isBlank(host)) return;
    const fitted = [...host.children].find((child) => child.hasAttribute(FIT_WRAPPER_ATTR) && isBlank(child));
    const holder = aroundAllWords(fitted ?? host);
    if (!holder.firstChild) {
      const br = document.createElement('br');
      holder.append(br);
      (host as ConjuredText).__lxCaretBr = br;
    }
    getSelection()?.collapse(holder, 0);
    writeAt(host.closest<HTMLElement>('[contenteditable="true"]') ?? host);
  } catch {
    // Without a selection there is no caret to place.
  }
}

/** The positioned unit around the element being edited. */
export function rimUnitOf(editing: Element | null): Element | null {
  return editing && canvas.coordinateOwnerFor(editing);
}

/** Words stand directly in the element, between its inline elements. */
export function ownsInlineText(el: Element): boolean {
  for (const node of el.childNodes) if (node instanceof Text && /\S/.test(node.data)) return true;
  return false;
}

/** No words; white space and zero width spaces don't count. */
export function isBlank(el: Node): boolean {
  return !/[^\s\u200B\uFEFF]/.test(el.textContent ?? '');
}

function authoredElements(el: Element): Element[] {
  return [...el.children].filter((child) => !isOverlayElement(child) && !isRuntimeWrapper(child));
}

function authoredMatches(box: Element, selector: string): HTMLElement[] {
  return [...box.querySelectorAll<HTMLElement>(selector)].filter(
    (el) => !isOverlayElement(el) && !isRuntimeWrapper(el),
  );
}

const LEAF_TAGS = new Set(
  'p h1 h2 h3 h4 h5 h6 li blockquote pre td th figcaption caption dt dd div address summary'.split(' '),
);
/** Blocks that can't stand in a line of text. */
export const INNER_BLOCKS =
  'p, h1, h2, h3, h4, h5, h6, ul, ol, dl, table, blockquote, pre, figure, details, div, section, article, form, hr, [data-lx-object]';

/** A block that holds text and no other block. */
export function isTextLeafBlock(el: Element | null): el is HTMLElement {
  return el !== null && LEAF_TAGS.has(el.localName) && !el.querySelector(INNER_BLOCKS);
}
