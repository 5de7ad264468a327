/**
 * How the frame describes an element to the shell, which cannot look into the page. Layout is read at the moment of
 * the description.
 */
import {
  DESCRIBED_HTML_MAX,
  type DocObjectPlace,
  type ElementSelectionDTO,
  type FrameRect,
  type MultiContextMenu,
} from '#shared/frame/element-selection.ts';
import { EDITOR_ATTR_PREFIX, RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { docShellOn } from '../frame/frame-state.ts';
import { postToHostOr } from '../frame/host-link.ts';
import { isDynamicElement } from '../hygiene/dynamic-elements.ts';
import { getElementId, getOrAssignElementId } from '../identity/element-ids.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { extractKeyStyles } from '../identity/key-styles.ts';
import { tellSelector } from '../identity/told-selectors.ts';
import { describePlay } from '../locks/play-objects.ts';
import { computeMultiUnionViewportRect, multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';

/** The description of one of several selected elements. It gives no id to an element that has none. */
export function buildElementSelectionDTO(el: Element): ElementSelectionDTO {
  return {
    ...looksOf(el),
    ...stackingOf(el),
    isStatic: true,
    nearestStaticAncestor: findNearestStaticAncestor(el),
    veskaruneId: getElementId(el),
  };
}

/** The description that goes with a new selection. */
export function describeSelected(el: Element): ElementSelectionDTO {
  const docInElement = docInElementOf(el);
  return withoutGaps({
    ...looksOf(el),
    ...stackingOf(el),
    isStatic: !isDynamicElement(el),
    veskaruneId: getOrAssignElementId(el),
    docObject: docObjectOf(el),
    docInElement,
    docAlign: docInElement ? undefined : documents.docAlignOf(el),
    deckMotion: canvas.deckMotionOf(el),
    play: describePlay(el),
  });
}

/** The description of selected media. */
export function describeMedia(el: Element): ElementSelectionDTO {
  const looks = looksOf(el);
  if (el.hasAttribute('data-veskarune-audio')) {
    const audio = el.querySelector('audio');
    if (audio) looks.attributes.src = audio.getAttribute('src') ?? '';
  }
  return withoutGaps({
    ...looks,
    ...stackingOf(el),
    isStatic: !isDynamicElement(el),
    veskaruneId: getOrAssignElementId(el),
    deckMotion: canvas.deckMotionOf(el),
  });
}

/** What every description holds, whoever sends it. */
export function looksOf(el: Element) {
  return {
    tagName: el.tagName.toLowerCase(),
    cssSelector: tellSelector(el),
    boundingRect: rectOf(el),
    attributes: extractAttributes(el),
    computedStyles: extractKeyStyles(el),
    outerHTML: describedHtml(el),
  };
}

/** The document object that an element is, or sits on. An element inside the object's own content has none. */
export function docObjectOf(el: Element): DocObjectPlace | undefined {
  const object = el.closest('[data-lx-object]');
  return object && !documents.insideDocObject(el, object) ? placeOfDocObject(object) : undefined;
}

/** The same for the nearest object, whatever part of it was pointed at. */
export function placeOfDocObject(object: Element): DocObjectPlace | undefined {
  if (!object.closest('[data-lx-doc-tab]')) return undefined;
  return {
    selector: tellSelector(object),
    flow: object.getAttribute('data-lx-flow') ?? 'break',
    inColumns: object.closest('[data-lx-doc-columns]') !== null,
  };
}

/** The document object in whose content the element lies. */
export function docInElementOf(el: Element): { selector: string; kind: string } | undefined {
  if (!docShellOn) return undefined;
  let object: Element | null = el;
  while (object && !isDocElement(object)) object = object.parentElement;
  if (!object?.closest('[data-lx-doc-tab]') || !documents.insideDocObject(el, object)) return undefined;
  return { selector: tellSelector(object), kind: object.getAttribute('data-lx-element') ?? '' };
}

/** The element's own attributes; what the runtime keeps on it is not told. */
export function extractAttributes(el: Element): Record<string, string> {
  const attributes: Record<string, string> = {};
  for (const { name, value } of el.attributes) {
    if (!name.startsWith(RUNTIME_ATTR_PREFIX) && !name.startsWith(EDITOR_ATTR_PREFIX)) attributes[name] = value;
  }
  return attributes;
}

/** The element's markup without editor chrome, cut to what a description holds. */
export function describedHtml(el: Element): string {
  // Cleaning parses the markup, so a page-long element is cut generously first.
  return stripTransientEditorChrome(el.outerHTML.slice(0, 4 * DESCRIBED_HTML_MAX)).slice(0, DESCRIBED_HTML_MAX);
}

/** For a dynamic element, the selector of the nearest one around it that is not. */
export function findNearestStaticAncestor(el: Element): string | null {
  if (!isDynamicElement(el)) return null;
  let above = el.parentElement;
  while (above && isDynamicElement(above)) above = above.parentElement;
  return above && above !== document.body ? buildCssSelector(above) : null;
}

export function rectOf(el: Element | Range): FrameRect {
  const { x, y, width, height, top, right, bottom, left } = el.getBoundingClientRect();
  return { x, y, width, height, top, right, bottom, left };
}

/** Asks the shell for the menu over all selected elements, below the control at `anchor`. */
export function __sendMultiAIEditMenu(anchor: DOMRectReadOnly): void {
  const menu: MultiContextMenu = {
    multi: true,
    count: multiSelectedElements.length,
    groupable: canvas.canGroup(multiSelectedElements.filter((el) => el.isConnected)),
    elements: multiSelectedElements.map(buildElementSelectionDTO),
    pageTitle: document.title,
    mouseX: Math.round(anchor.left),
    mouseY: Math.round(anchor.bottom + 4),
  };
  const union = computeMultiUnionViewportRect();
  if (union) menu.unionBoundingRect = union;
  postToHostOr(
    (error) => console.warn('[multi-union] context-menu dispatch failed:', error),
    'context-menu',
    menu,
  );
}

function stackingOf(el: Element): Pick<ElementSelectionDTO, 'zOrderable' | 'zOrder' | 'ungroupable'> {
  const zOrderable = canvas.isZOrderable(el);
  return {
    zOrderable,
    ...(zOrderable ? { zOrder: canvas.zOrderState(el) } : {}),
    ungroupable: canvas.canUngroup(el),
  };
}

function isDocElement(el: Element): boolean {
  if (el.hasAttribute('data-lx-object')) return true;
  return (
    el.parentElement?.hasAttribute('data-lx-doc-tab') === true &&
    [...el.classList].some((name) => name.startsWith('lx-el-'))
  );
}

/** Fields without a value are left out, so that the shell can ask whether they are there. */
function withoutGaps<T extends object>(description: T): T {
  return Object.fromEntries(Object.entries(description).filter(([, value]) => value !== undefined)) as T;
}
