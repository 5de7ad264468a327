/** The caret as a place in text, which survives when the elements around it are replaced. */
import { CARET_MARK } from '../operations/inner-markup.ts';

/** How much of the element's text stands before the caret, or null when the caret is elsewhere. */
export function caretTextOffset(el: Element): number | null {
  const selection = document.getSelection();
  const focus = selection?.focusNode;
  if (!selection || !focus || !el.contains(focus)) return null;
  try {
    const before = document.createRange();
    before.setStart(el, 0);
    before.setEnd(focus, selection.focusOffset);
    return before.toString().length;
  } catch {
    return null;
  }
}

/** On the border of two texts the caret stands at the end of the first; past all text, at the end of the last. */
export function placeCaretAtTextOffset(el: Element, offset: number): void {
  let left = offset;
  let last: Text | null = null;
  for (const text of textsIn(el)) {
    last = text;
    if (text.length >= left) break;
    left -= text.length;
  }
  if (last) collapseAt(last, Math.min(left, last.length));
}

/** Takes the caret marks out of the text in a node, and with `select` puts the caret there. */
export function placeCaretAtMark(node: Node, select: boolean): boolean {
  let found = false;
  for (const text of [...textsIn(node)]) {
    const at = text.data.indexOf(CARET_MARK);
    if (at < 0) continue;
    found = true;
    for (let mark = at; mark >= 0; mark = text.data.indexOf(CARET_MARK))
      text.deleteData(mark, CARET_MARK.length);
    if (select) collapseAt(text, at);
  }
  return found;
}

/** Puts the caret at a point of the viewport. Answers whether there is text that takes one. */
export function placeCaretAtPoint(x: number, y: number): boolean {
  const place = document.caretPositionFromPoint?.(x, y);
  if (!place?.offsetNode) return false;
  collapseAt(place.offsetNode, place.offset);
  return true;
}

/** Puts the caret at the place in the host's text that is nearest to a point, also when the point is beside it. */
export function placeCaretNearest(host: Element, x: number, y: number): boolean {
  const box = host.getBoundingClientRect();
  const insideX = Math.min(Math.max(x, box.left + 1), box.right - 1);
  const insideY = Math.min(Math.max(y, box.top + 1), box.bottom - 1);
  const place = document.caretPositionFromPoint?.(insideX, insideY);
  if (place && host.contains(place.offsetNode)) {
    collapseAt(place.offsetNode, place.offset);
    return true;
  }
  const lines = [...textsIn(host)].flatMap((text) => {
    const range = document.createRange();
    range.selectNodeContents(text);
    return [...range.getClientRects()].map((rect) => ({ text, rect }));
  });
  if (!lines.length) return false;
  const away = ({ rect }: { rect: DOMRect }) =>
    Math.max(rect.top - y, 0, y - rect.bottom) * 1000 + Math.max(rect.left - x, 0, x - rect.right);
  const { text, rect } = lines.reduce((best, line) => (away(line) < away(best) ? line : best));
  collapseAt(text, nearestOffset(text, rect, x));
  return true;
}

/** The caret place of a text on one of its lines that is nearest to x. */
function nearestOffset(text: Text, line: DOMRect, x: number): number {
  const range = document.createRange();
  let best = 0;
  let bestAway = Number.POSITIVE_INFINITY;
  for (let offset = 0; offset <= text.length; offset++) {
    range.setStart(text, offset);
    range.collapse(true);
    const caret = range.getBoundingClientRect();
    const offLine = caret.bottom < line.top || caret.top > line.bottom;
    const away = offLine ? Number.POSITIVE_INFINITY : Math.abs(caret.left - x);
    if (away < bestAway) [best, bestAway] = [offset, away];
  }
  return best;
}

function collapseAt(node: Node, offset: number): void {
  try {
    document.getSelection()?.collapse(node, offset);
  } catch {
    // The element keeps its content; the caret stays where the browser put it.
  }
}

function* textsIn(root: Node): Generator<Text> {
  if (root instanceof Text) yield root;
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) yield node as Text;
}
