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
  // A point in the blank space beside a line can yield a caret too, so the boxes of the words
  // decide.
  if (!isOnGlyphs(node, x, y)) return null;
  const offset = Math.min(range.startOffset, node.length);
  range.setStart(node, offset);
  range.collapse(true);
  return { node, offset, rect: caretBox(range, parent) };
}

const GLYPH_REACH_PX = 3;

function isOnGlyphs(node: Text, x: number, y: number): boolean {
  try {
    const words = document.createRange();
    words.selectNodeContents(node);
    // There is a rectangle for each line of the text, so the blank end of a short line does not
    // count even if another line is longer. A line from 0 to 48 is hit from -3 to 51.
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
  // A collapsed range may have no box, or one without height. The parent then lends its top and
  // height, or 18 px if it has no height either.
  if (box?.height) return box;
  const around = parent.getBoundingClientRect();
  return new DOMRect(box?.left ?? around.left, around.top, 0, around.height || 18);
}
