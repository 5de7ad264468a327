/**
 * Knows what stands inside the element being typed in without reading it again with every keystroke. A document is
 * one element of perhaps ten thousand paragraphs: the browser's own records say which of them changed, and only
 * those are read.
 */
import { LAYOUT_NOTES, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { innerPieces, type Piece, pieceOf } from '../operations/inner-markup.ts';

/** The element's clean markup, child by child. The list is never changed afterwards; the next answer is a new one. */
export function followedPieces(el: Element): readonly Piece[] {
  if (following?.el !== el) {
    following?.observer.disconnect();
    following = { el, observer: new MutationObserver(note), pieces: innerPieces(el) };
    changed.clear();
    moves = [];
    following.observer.observe(el, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
    });
    return following.pieces;
  }
  note(following.observer.takeRecords());
  if (moves.length) {
    following.pieces =
      (moves.length <= FEW ? splicedPieces(el, following.pieces) : null) ??
      relistedPieces(el, following.pieces);
  }
  if (changed.size) following.pieces = refreshedPieces(following.pieces);
  changed.clear();
  moves = [];
  return following.pieces;
}

/** The same where it costs nothing to know: null for an element that isn't followed. */
export function knownPieces(el: Element): readonly Piece[] | null {
  return following?.el === el ? followedPieces(el) : null;
}

/** With more than so many changes, going through the whole list once is quicker than looking for each place. */
const FEW = 12;

/** Only the stretch that the records name is read. Null when they don't tell where it lies. */
function splicedPieces(el: Element, known: readonly Piece[]): Piece[] | null {
  const touched = new Set(moves.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]));
  const placeOf = (node: Node) => known.findIndex((piece) => piece.node === node);
  let [from, to] = [known.length, 0];
  for (const { previousSibling, nextSibling } of moves) {
    // What has come, gone or moved itself stands between others that are named, too.
    if (!previousSibling || !touched.has(previousSibling))
      from = Math.min(from, previousSibling ? placeOf(previousSibling) + 1 : 0);
    if (!nextSibling || !touched.has(nextSibling))
      to = Math.max(to, nextSibling ? placeOf(nextSibling) : known.length);
  }
  if (from > to) return null;
  const between = new Map(known.slice(from, to).map((piece) => [piece.node, piece]));
  const middle: Piece[] = [];
  const end = known[to]?.node ?? null;
  let node = from ? known[from - 1]!.node.nextSibling : el.firstChild;
  for (; node && node !== end; node = node.nextSibling) middle.push(between.get(node) ?? pieceOf(node));
  return node === end ? known.slice(0, from).concat(middle, known.slice(to)) : null;
}

/** Whatever hasn't come, gone or moved keeps its piece, and its place among the others like it. */
function relistedPieces(el: Element, known: readonly Piece[]): Piece[] {
  const touched = new Set<Node>();
  for (const { addedNodes, removedNodes } of moves) {
    for (const node of addedNodes) touched.add(node);
    for (const node of removedNodes) touched.add(node);
  }
  const moved = new Map<Node, Piece>();
  const stayed: Piece[] = [];
  for (const piece of known) {
    if (touched.has(piece.node)) moved.set(piece.node, piece);
    else stayed.push(piece);
  }
  const pieces: Piece[] = [];
  let at = 0;
  for (let node = el.firstChild; node; node = node.nextSibling)
    pieces.push(touched.has(node) ? (moved.get(node) ?? pieceOf(node)) : stayed[at++]!);
  return pieces;
}

/** The list with those read again in which something changed. */
function refreshedPieces(known: readonly Piece[]): Piece[] {
  if (changed.size > FEW) return known.map((piece) => (changed.has(piece.node) ? pieceOf(piece.node) : piece));
  const pieces = known.slice();
  for (const node of changed) {
    const at = known.findIndex((piece) => piece.node === node);
    if (at >= 0) pieces[at] = pieceOf(known[at]!.node);
  }
  return pieces;
}

let following: { el: Element; observer: MutationObserver; pieces: readonly Piece[] } | null = null;

/** Children of the element in which something changed since its pieces were last asked for. */
const changed = new Set<Node>();
/** How children came, went or moved since then. */
let moves: MutationRecord[] = [];

function note(records: readonly MutationRecord[]): void {
  for (const record of records) {
    const { target, type, attributeName } = record;
    if (target === following?.el) {
      if (type === 'childList') moves.push(record);
      continue;
    }
    // Hundreds of them come and go whenever the pages of a book move.
    if (attributeName !== null && SAYS_NOTHING.has(attributeName)) continue;
    let node: Node | null = target;
    while (node && node.parentNode !== following?.el) node = node.parentNode;
    if (node && (attributeName === OVERLAY_ATTR || !isDrawn(node))) changed.add(node);
  }
}

const SAYS_NOTHING: ReadonlySet<string> = new Set(Object.values(LAYOUT_NOTES));

/** Nothing in it is a part of the markup. */
function isDrawn(node: Node): boolean {
  return node instanceof Element && node.hasAttribute(OVERLAY_ATTR);
}
