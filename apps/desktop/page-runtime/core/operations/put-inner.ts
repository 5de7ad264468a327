import { differingStretch, innerPieces, type Piece } from './inner-markup.ts';
import { isSpare, settleChildren } from './settle-children.ts';

/**
 * Makes the element hold this markup. Only the stretch that differs is read and settled, and in it only the nodes that
 * differ change.
 */
export function putInner(el: Element, html: string, pieces: readonly Piece[] = innerPieces(el)): void {
  let { start, end, from, to } = differingStretch(pieces, html);
  if (start === end && from === to) return;
  // What is new at the end of a sheet comes into its spare rows, not behind them.
  while (start > 0 && isSpare(pieces[start - 1]!.node)) start--;
  while (end < pieces.length && isSpare(pieces[end]!.node)) end++;
  settleChildren(
    el,
    pieces.slice(start, end),
    parseInside(el, html.slice(from, to)),
    pieces[end]?.node ?? null,
  );
}

/** Parsed as if it stood in the element, where a row or a drawing's path means something. */
function parseInside(el: Element, html: string): ChildNode[] {
  if (!html) return [];
  const inert = document.createElement('template').content.ownerDocument;
  const place = inert.importNode(el, false);
  place.innerHTML = html;
  return [...place.childNodes];
}
