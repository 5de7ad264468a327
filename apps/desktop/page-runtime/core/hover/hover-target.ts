/** What a click at the pointer would be about: the innermost element that means something to the person. */
import { isElementLockedByAI } from '../ai-edits/ai-locks.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { isDynamicElement } from '../hygiene/dynamic-elements.ts';
import {
  __lxInsideClickable,
  findInteractiveElement,
  INTERACTIVE_ROLES,
  INTERACTIVE_TAGS,
} from '../hygiene/interactive-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { isPageLevelShell } from './page-shell.ts';
import { __lxInnermostEditable, isInline } from './text-block.ts';

/** The element under the pointer that hover chrome frames, fitted to the box that a click would take. */
export function hoverTargetFor(target: Element, x?: number, y?: number): Element | null {
  const candidate =
    __lxResolveInnermostTarget(target) ?? __lxResolveEditableText(target) ?? (isCard(target) ? target : null);
  return canvas.clampToCoordinateBox(target, candidate, x, y);
}

export function __lxResolveInnermostTarget(target: Element): Element | null {
  // What a script of its own has drawn is one thing.
  if (target.shadowRoot && !isOutOfReach(target)) return target;
  const picture = target.closest('img, picture');
  if (picture)
    return picture.parentElement?.closest(CROP_BOX) === picture.parentElement ? picture.parentElement : picture;
  const interactive = findInteractiveElement(target);
  if (interactive && __lxIsLeafInteractive(interactive)) return interactive;
  if (target instanceof SVGElement) return outermostSvg(target);
  if (target.localName === 'hr') return target;
  const text = __lxInnermostEditable(target);
  if (text && hasText(text) && !isOutOfReach(text) && !INTERACTIVE_TAGS.has(text.localName)) return text;
  return interactive;
}

/** The text block around the pointer, unless a click there would use something. */
export function __lxResolveEditableText(target: Element): Element | null {
  const text = __lxInnermostEditable(target);
  if (!text || !hasText(text)) return null;
  if (findInteractiveElement(text) || __lxInsideClickable(target) || isOutOfReach(text)) return null;
  return text;
}

/** A control or link that is one thing to use, not a card that holds text of its own. */
export function __lxIsLeafInteractive(el: Element): boolean {
  if (LEAF_INTERACTIVE_TAGS.has(el.localName)) return true;
  const role = (el.getAttribute('role') ?? '').toLowerCase();
  return INTERACTIVE_ROLES.has(role) && !el.querySelector(HOLDS_TEXT_OF_ITS_OWN);
}

/** The page's element at a point, under whatever the runtime shows there. */
export function pageElementAt(x: number, y: number): Element | null {
  for (const el of document.elementsFromPoint(x, y)) if (!isOverlayElement(el)) return el;
  return null;
}

const LEAF_INTERACTIVE_TAGS = new Set(['a', 'button', 'input', 'select', 'textarea', 'summary']);
const HOLDS_TEXT_OF_ITS_OWN = 'h1, h2, h3, h4, h5, h6, p, li, blockquote, ul, ol, figure';
const CROP_BOX = '[data-lx-crop]';

/** Something on the page that holds others, and not the page's frame: a click beside what it holds means all of it. */
export function isCard(el: Element): boolean {
  return (
    !isInline(el) &&
    (hasText(el) || el.querySelector('img, svg, video') !== null) &&
    !isPageLevelShell(el) &&
    !__lxInsideClickable(el) &&
    !isOutOfReach(el)
  );
}

function hasText(el: Element): boolean {
  return /\S/.test(el.textContent);
}

/** What is written there would not stay, or an AI edit is writing there now. */
function isOutOfReach(el: Element): boolean {
  try {
    return isDynamicElement(el) || isElementLockedByAI(el);
  } catch {
    return false;
  }
}

function outermostSvg(el: Element): Element {
  let svg = el.closest('svg')!;
  for (let above = svg.parentElement?.closest('svg'); above; above = svg.parentElement?.closest('svg'))
    svg = above;
  return svg;
}
