import { ROWS_COMPARED } from '#shared/sheets/column-change.ts';
import { alignColumns } from './align-columns.ts';
import { differingStretch, innerPieces, type Piece } from './inner-markup.ts';
import { isSpare, settleChildren } from './settle-children.ts';

/**
 * Makes the element hold this markup. Only the stretch that differs is read and settled, and in it only the nodes that
 * differ change.
 */
export function putInner(el: Element, html: string, pieces: readonly Piece[] = innerPieces(el)): void {
  let { start, end, from, to } = differingStretch(pieces, html);
  if (start === end && from === to) return;
  const isInTable = el instanceof HTMLTableElement || el instanceof HTMLTableSectionElement;
  // The first row says how the columns stand now.
  if (isInTable && !html.slice(0, from).includes('</tr') && alignTable(el, html)) {
    pieces = innerPieces(el);
    ({ start, end, from, to } = differingStretch(pieces, html));
  }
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

/** Answers whether anything has made room for other columns. */
function alignTable(el: HTMLTableElement | HTMLTableSectionElement, html: string): boolean {
  const table = el.closest('table')!;
  let end = 0;
  for (let rows = 0; rows < ROWS_COMPARED && end >= 0; rows++) end = html.indexOf('</tr', end + 1);
  const [first] = parseInside(el, end < 0 ? html : html.slice(0, end)).filter(
    (node) => node instanceof Element,
  );
  const next = first?.parentElement as typeof el | undefined;
  return next !== undefined && alignColumns(table, next);
}

/** Parsed as if it stood in the element, where a row or a drawing's path means something. */
function parseInside(el: Element, html: string): ChildNode[] {
  if (!html) return [];
  const inert = document.createElement('template').content.ownerDocument;
  const place = inert.importNode(el, false);
  place.innerHTML = html;
  return [...place.childNodes];
}
