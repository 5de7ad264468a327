/** Places between letters, for what is dropped into a line of text. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { caretRangeAtPoint } from '../../core/input/caret-range.ts';

export interface TextDropCaret {
  node: Text;
  offset: number;
  /** In the window, without width. */
  rect: DOMRect;
}

/** Only where the pointer is on words, and these are not the dragged element's own. */
export function getTextDropCaret(
  x: number,
  y: number,
  dragged: Element,
  placeholder: Element | null,
): TextDropCaret | null {
  const range = caretRangeAtPoint(x, y);
  const node = range?.startContainer;
  const parent = node?.parentElement;
  if (!range || !(node instanceof Text) || !parent || !/\S/.test(node.data)) return null;
  if (dragged.contains(parent) || parent === placeholder || isOverlayElement(parent)) return null;
  if (!isOnGlyphs(node, x, y)) return null;
  const offset = Math.min(range.startOffset, node.length);
  range.setStart(node, offset);
  range.collapse(true);
  return { node, offset, rect: caretBox(range, parent) };
}

/**
 * A caret that has landed on a picture, a table or another object of a text belongs into the line below or above it, by
 * which half the pointer is on. Where there is no such line, an empty one is made.
 */
export function caretOutOfObject(range: Range, y: number, host: HTMLElement): Range {
  const start = range.startContainer;
  const anchor = start instanceof Element ? start : start.parentElement;
  if (!anchor || anchor.closest('figcaption')) return range;
  const object = anchor.closest(OBJECT) ?? objectAbove(anchor, y, host);
  if (!object || object === host || !host.contains(object)) return range;
  const holdsTable = object.matches('table') || object.querySelector(':scope > table') !== null;
  if (holdsTable && object.contains(anchor)) return range;

  const { top, height } = object.getBoundingClientRect();
  const isBelow = y >= top + height / 2;
  const line = lineBeside(object, isBelow) ?? newLine(object, isBelow);
  const caret = document.createRange();
  caret.selectNodeContents(line);
  caret.collapse(isBelow);
  return caret;
}

const OBJECT = 'figure, [data-lx-object]';
const TEXT_BLOCKS = 'p, li, h1, h2, h3, h4, h5, h6, blockquote, pre, td, th, figcaption';
const GLYPH_REACH_PX = 3;

function isOnGlyphs(node: Text, x: number, y: number): boolean {
  try {
    const words = document.createRange();
    words.selectNodeContents(node);
    return [...words.getClientRects()].some(
      ({ left, right, top, bottom }) =>
        x >= left - GLYPH_REACH_PX &&
        x <= right + GLYPH_REACH_PX &&
        y >= top - GLYPH_REACH_PX &&
        y <= bottom + GLYPH_REACH_PX,
    );
  } catch {
    return false;
  }
}

function caretBox(range: Range, parent: Element): DOMRect {
  const [box] = range.getClientRects();
  if (box?.height) return box;
  const around = parent.getBoundingClientRect();
  return new DOMRect(box?.left ?? around.left, around.top, 0, around.height || 18);
}

/** The browser puts a caret beside an object into what is around it. */
function objectAbove(anchor: Element, y: number, host: Element): Element | null {
  if (anchor.closest(TEXT_BLOCKS)) return null;
  const above = [...anchor.children].findLast(
    (child) => !isOverlayElement(child) && child.getBoundingClientRect().bottom <= y + 1,
  );
  return above?.matches(`${OBJECT}, hr, nav, table`) && host.contains(above) ? above : null;
}

function lineBeside(object: Element, isBelow: boolean): Element | null {
  let at: Element | null = object;
  do at = isBelow ? at.nextElementSibling : at.previousElementSibling;
  while (at && isOverlayElement(at));
  return at?.matches('p, h1, h2, h3, h4, h5, h6, blockquote, li') ? at : null;
}

function newLine(object: Element, isBelow: boolean): Element {
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  if (isBelow) object.after(line);
  else object.before(line);
  return line;
}
