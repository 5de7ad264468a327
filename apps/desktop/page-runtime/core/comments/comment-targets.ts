/**
 * What a comment is about. Some things are commented on as a whole even when the person points into them: an equation,
 * a picture, a chart. Otherwise it is the selected elements, or the block with the caret.
 */
import { getElementId } from '../identity/element-ids.ts';
import { docObjectPress } from '../input/document-press.ts';

/** A document tab that is written in as one text. It is never what a comment is about. */
export const WRITING_SURFACE = '[data-lx-doc-tab]';

/** The thing around an element that takes a comment as a whole. */
export function commentAnchorFor(el: Element): Element | null {
  const thing = el.closest(WHOLE_THINGS);
  if (thing) return thing;
  const object = el.closest('[data-lx-object]');
  if (!object) return null;
  const drawing = el.closest(DRAWINGS);
  return el === object || (drawing !== null && object.contains(drawing)) ? object : null;
}

export function caretBlock(doc: Document): Element | null {
  const { anchorNode, anchorOffset } = doc.getSelection() ?? {};
  if (!anchorNode) return null;
  let at = anchorNode instanceof Element ? anchorNode : anchorNode.parentElement;
  if (anchorNode === at && at.matches(WRITING_SURFACE)) {
    const child = at.childNodes[anchorOffset ?? 0] ?? at.lastChild;
    if (child instanceof Element) at = child;
  }
  return withId(at);
}

/** The nearest element with an id that is neither a writing surface nor around one. */
export function withId(el: Element | null): Element | null {
  for (let at = el; at && !at.matches(WRITING_SURFACE); at = at.parentElement) {
    if (getElementId(at)) return at.querySelector(WRITING_SURFACE) ? null : at;
  }
  return null;
}

export function targetsFor(doc: Document, selected: readonly Element[]): Element[] {
  const targets = stillThere(selected).map((el) => commentAnchorFor(el) ?? el);
  if (!targets.length && docObjectPress?.isConnected) targets.push(docObjectPress);
  const block = targets.length ? null : caretBlock(doc);
  if (block) targets.push(block);
  return [...new Set(targets)];
}

/** The selected elements that are on the page, without the writing surface. */
export function stillThere(selected: readonly Element[]): Element[] {
  return selected.filter((el) => el.isConnected && !el.matches(WRITING_SURFACE));
}

/** Selects the word around the caret. Answers whether there is one. */
export function selectWordAtCaret(doc: Document): boolean {
  const selection = doc.getSelection();
  const node = selection?.anchorNode;
  if (!selection?.isCollapsed || selection.rangeCount !== 1 || !(node instanceof Text)) return false;
  const caret = selection.anchorOffset;
  const start = caret - (/[\p{L}\p{N}\p{M}_'’-]+$/u.exec(node.data.slice(0, caret))?.[0].length ?? 0);
  const end = caret + (/^[\p{L}\p{N}\p{M}_'’-]+/u.exec(node.data.slice(caret))?.[0].length ?? 0);
  if (start === end) return false;
  selection.setBaseAndExtent(node, start, node, end);
  return true;
}

/** Whether the selected text lies in a thing that takes the comment as a whole. Of objects, only a chart's drawing does. */
export function selectionInThing(doc: Document): boolean {
  const selection = doc.getSelection();
  if (!selection?.rangeCount) return false;
  const around = selection.getRangeAt(0).commonAncestorContainer;
  const el = around instanceof Element ? around : around.parentElement;
  if (!el || !commentAnchorFor(el)) return false;
  return el.closest(WHOLE_THINGS) !== null || Boolean(el.closest(DRAWINGS)?.closest('[data-lx-viz]'));
}

const WHOLE_THINGS = '[data-lx-equation], input, select, textarea, button, img, video, audio, iframe';
const DRAWINGS = 'svg, canvas';
