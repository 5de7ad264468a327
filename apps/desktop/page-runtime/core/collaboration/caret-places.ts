/** The caret as a place in text, which survives when the elements around it are replaced. */
import { ANCHOR_MARK, CARET_MARK, type Piece, pieceOf } from '../operations/inner-markup.ts';

/** How much of the element's clean markup, which is in `pieces`, stands before a place in it. Null when the place is elsewhere. */
export function markupBefore(
  el: Element,
  pieces: readonly Piece[],
  node: Node | null,
  offset: number,
): number | null {
  if (!node || !el.contains(node)) return null;
  const lengthOf = (some: readonly Piece[]) => some.reduce((sum, { markup }) => sum + markup.length, 0);
  if (node === el) return lengthOf(pieces.slice(0, offset));
  const path: number[] = [];
  let child = node;
  for (; child.parentNode !== el; child = child.parentNode!) {
    path.unshift([...child.parentNode!.childNodes].indexOf(child as ChildNode));
  }
  const copy = document.createElement('template').content.ownerDocument.importNode(child, true) as ChildNode;
  const place = path.reduce<Node>((at, index) => at.childNodes[index]!, copy);
  if (place instanceof CharacterData) place.insertData(offset, CARET_MARK);
  else place.insertBefore(new Text(CARET_MARK), place.childNodes[offset] ?? null);
  const within = pieceOf(copy).markup.indexOf(CARET_MARK);
  return within < 0
    ? null
    : lengthOf(
        pieces.slice(
          0,
          pieces.findIndex((piece) => piece.node === child),
        ),
      ) + within;
}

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

/**
 * Takes the marks out of the text in these nodes, and with `select` puts the caret there, or the selection where both of its ends
 * were marked: one around which nothing has changed is in none of the nodes, and the browser has kept it.
 */
export function placeCaretAtMarks(nodes: readonly Node[], select: boolean, isSelection: boolean): boolean {
  const places = new Map<string, Place>();
  for (const text of nodes.flatMap((node) => [...textsIn(node)])) {
    for (let at = text.data.search(MARKS); at >= 0; at = text.data.search(MARKS)) {
      if (!places.has(text.data[at]!)) places.set(text.data[at]!, [text, at]);
      text.deleteData(at, 1);
    }
  }
  if (!select || places.size === 0) return places.size > 0;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = document.getSelection()!;
  const caret: Place | null = places.get(CARET_MARK) ?? (focusNode && [focusNode, focusOffset]);
  const anchor: Place | null = places.get(ANCHOR_MARK) ?? (anchorNode && [anchorNode, anchorOffset]);
  if (isSelection && anchor && caret) document.getSelection()!.setBaseAndExtent(...anchor, ...caret);
  else if (caret) collapseAt(...caret);
  return true;
}

type Place = [node: Node, offset: number];

const MARKS = new RegExp(`[${CARET_MARK}${ANCHOR_MARK}]`);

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
