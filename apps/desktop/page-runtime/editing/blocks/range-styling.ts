/**
 * One style on a stretch of text, as a `span` in each block that the stretch crosses. Styling the same words again
 * changes their span instead of adding another.
 */

import { elementIdOf, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { type TextPart, textsIn } from './range-nodes.ts';
import { takeOutOfStyle } from './style-around.ts';

/** Formats that are set this way, and the property that each stands for. */
export const SPAN_FORMATS = {
  fontSize: 'fontSize',
  fontName: 'fontFamily',
  foreColor: 'color',
  backColor: 'backgroundColor',
} as const;

export type SpanFormat = keyof typeof SPAN_FORMATS;
type SpanProperty = (typeof SPAN_FORMATS)[SpanFormat];

export function styleRange(range: Range, format: SpanFormat, value: string): HTMLElement[] {
  const property = SPAN_FORMATS[format];
  // A copy has its style at once; for ten thousand blocks, reading the same value anew takes a while.
  const styled = document.createElement('span');
  styled.style[property] = value;
  // What stands in the cells of a large sheet has no ids.
  const isInSheet = elementOf(range.commonAncestorContainer)?.closest('[data-lx-sheet-tab]') != null;
  const makeSpan = () => {
    const span = styled.cloneNode() as HTMLElement;
    if (!isInSheet) getOrAssignElementId(span);
    return span;
  };
  const spans: HTMLElement[] = [];
  for (const { first, last } of piecesPerBlock(range)) {
    piece.setStart(first.text, first.from);
    piece.setEnd(last.text, last.to);
    const span = wrapPiece(piece, property, value, makeSpan);
    if (!span) continue;
    spans.push(span);
    // Words without a style still show that of an element around them.
    if (!value || value === 'transparent') takeOutOfStyle(span, property, blockAround(span));
  }
  piece.setStart(document, 0);
  piece.collapse(true);
  return spans;
}

/** One range object serves all pieces: each one that is alive slows the page's changes down. */
const piece = new Range();

function piecesPerBlock(range: Range): { first: TextPart; last: TextPart }[] {
  const pieces: { block: Element | null; first: TextPart; last: TextPart }[] = [];
  for (const part of textsIn(range)) {
    if (isGapBetweenBlocks(part.text) || part.text.parentElement!.closest(HOLDS_NO_SPANS)) continue;
    const block = blockAround(part.text);
    const piece = pieces.at(-1);
    if (piece?.block === block) piece.last = part;
    else pieces.push({ block, first: part, last: part });
  }
  return pieces;
}

/** The span that holds exactly these words and sets only this property. */
export function exactWrapper(range: Range, property: SpanProperty): HTMLElement | null {
  const common = range.commonAncestorContainer;
  const el = common instanceof Text ? common.parentElement : (common as HTMLElement);
  if (el?.localName !== 'span' || el.style.length !== 1 || !el.style[property]) return null;
  return el.textContent === range.toString() ? el : null;
}

/** Styles a range that lies in one block; null when there is nothing to style. */
function wrapPiece(
  range: Range,
  property: SpanProperty,
  value: string,
  makeSpan: () => HTMLElement,
): HTMLElement | null {
  if (range.collapsed) return null;
  const own = exactWrapper(range, property);
  if (own) {
    own.style[property] = value;
    return own;
  }
  const span = makeSpan();
  takeInWholeElements(range);
  try {
    if (!wrapWholeNodes(range, span)) range.surroundContents(span);
  } catch {
    try {
      const cut = [range.startContainer, range.endContainer].flatMap((end) => elementsCutAt(end, range));
      span.append(range.extractContents());
      range.insertNode(span);
      // What was cut in two is there twice, and the half that stayed is the element.
      const ids = new Set(cut.map(elementIdOf));
      for (const half of span.querySelectorAll('*')) if (ids.has(elementIdOf(half))) removeElementIds(half);
    } catch {
      return null;
    }
  }
  for (const inner of span.querySelectorAll<HTMLElement>('[style]')) {
    if (!inner.style?.[property]) continue;
    inner.style[property] = '';
    if (!inner.style.length) inner.removeAttribute('style');
    if (inner.localName === 'span' && !inner.attributes.length) inner.replaceWith(...inner.childNodes);
  }
  return span;
}

/** Nodes that are taken whole only move, which is several times quicker than cutting them out. */
function wrapWholeNodes(
  { startContainer, startOffset, endContainer, endOffset }: Range,
  span: Element,
): boolean {
  if (startContainer !== endContainer) return false;
  const isWholeText = startContainer instanceof Text && !startOffset && endOffset === startContainer.length;
  if (!isWholeText && !(startContainer instanceof Element)) return false;
  const nodes = isWholeText ? [startContainer] : [...startContainer.childNodes].slice(startOffset, endOffset);
  const parent = nodes[0]?.parentNode;
  if (!parent) return false;
  const next = nodes.at(-1)!.nextSibling;
  span.append(...nodes);
  parent.insertBefore(span, next);
  return true;
}

/** An end at the very edge of a link or another element moves out of it: cutting there would leave an empty one. */
function takeInWholeElements(range: Range): void {
  const around = range.commonAncestorContainer;
  const isAtEnd = (node: Node, offset: number) =>
    offset === (node instanceof Text ? node.length : node.childNodes.length);
  while (range.startContainer !== around && range.startOffset === 0) range.setStartBefore(range.startContainer);
  while (range.endContainer !== around && isAtEnd(range.endContainer, range.endOffset))
    range.setEndAfter(range.endContainer);
}

function elementsCutAt(end: Node, range: Range): Element[] {
  const cut: Element[] = [];
  for (let at = end; at !== range.commonAncestorContainer; at = at.parentNode!)
    if (at instanceof Element) cut.push(at);
  return cut;
}

const HOLDS_NO_SPANS = 'math, svg, [data-lx-equation]';

const BLOCKS = new Set(
  (
    'address article aside blockquote body caption dd details div dl dt fieldset figcaption figure footer form ' +
    'h1 h2 h3 h4 h5 h6 header hr li main nav ol p pre section summary table tbody td tfoot th thead tr ul'
  ).split(' '),
);

function isGapBetweenBlocks(text: Text): boolean {
  if (/\S/.test(text.data)) return false;
  return [text.previousSibling, text.nextSibling].some(isBlock);
}

function isBlock(node: Node | null): boolean {
  return node instanceof Element && BLOCKS.has(node.localName);
}

function blockAround(node: Node): Element | null {
  let at = node.parentElement;
  while (at && !BLOCKS.has(at.localName)) at = at.parentElement;
  return at;
}
