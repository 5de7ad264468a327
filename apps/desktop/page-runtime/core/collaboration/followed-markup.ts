/**
 * Knows what stands inside the element being typed in without reading it again with every keystroke. A document is
 * one element of perhaps ten thousand paragraphs: the browser's own records say which of them changed, and only
 * those are read.
 */
import { innerPieces, type Piece, pieceOf } from '../operations/inner-markup.ts';

/** The element's clean markup, child by child. The list is never changed afterwards; the next answer is a new one. */
export function followedPieces(el: Element): readonly Piece[] {
  if (following?.el !== el) {
    following?.observer.disconnect();
    following = { el, observer: new MutationObserver(note), pieces: innerPieces(el) };
    changed.clear();
    relisted = false;
    following.observer.observe(el, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
    });
    return following.pieces;
  }
  note(following.observer.takeRecords());
  if (relisted) {
    following.pieces = relistedPieces(el, following.pieces);
  } else if (changed.size) {
    following.pieces = following.pieces.map((piece) => (changed.has(piece.node) ? pieceOf(piece.node) : piece));
  }
  changed.clear();
  relisted = false;
  return following.pieces;
}

/** Children come and go in one place mostly: the ones before and after it keep their pieces. */
function relistedPieces(el: Element, known: readonly Piece[]): Piece[] {
  const nodes = [...el.childNodes];
  const still = (piece: Piece | undefined, node: ChildNode) => piece?.node === node && !changed.has(node);
  let start = 0;
  while (start < nodes.length && still(known[start], nodes[start]!)) start++;
  let tail = 0;
  while (start + tail < nodes.length && still(known.at(-1 - tail), nodes.at(-1 - tail)!)) tail++;
  const between = new Map(known.slice(start, known.length - tail).map((piece) => [piece.node, piece]));
  const middle = nodes.slice(start, nodes.length - tail).map((node) => {
    const piece = changed.has(node) ? undefined : between.get(node);
    return piece ?? pieceOf(node);
  });
  return [...known.slice(0, start), ...middle, ...known.slice(known.length - tail)];
}

let following: { el: Element; observer: MutationObserver; pieces: readonly Piece[] } | null = null;

/** Children of the element in which something changed since its pieces were last asked for. */
const changed = new Set<Node>();
/** Whether children came, went or moved since then. */
let relisted = false;

function note(records: readonly MutationRecord[]): void {
  for (const { target, type } of records) {
    if (target === following?.el) {
      relisted ||= type === 'childList';
      continue;
    }
    let node: Node | null = target;
    while (node && node.parentNode !== following?.el) node = node.parentNode;
    if (node) changed.add(node);
  }
}
