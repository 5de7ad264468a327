/**
 * What a range holds, found by one walk from its start to its end. Asking the browser of each node whether it lies in the
 * range takes as long as the page is, and every further range object slows down every later change of the page.
 */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

/** A text of the range, and which of its letters the range covers. */
export interface TextPart {
  text: Text;
  from: number;
  to: number;
}

/** The texts of which the range covers at least one letter. The foot of a page that ends in it is none of them. */
export function textsIn(range: RangeEnds): TextPart[] {
  return [...eachText(range)];
}

/** The same one by one, for whoever may stop early. The page must not change meanwhile. */
export function* eachText(range: RangeEnds): Generator<TextPart> {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  for (const node of nodesIn(range)) {
    if (!(node instanceof Text) || isUnseen(node) || isOverlayElement(node)) continue;
    const from = node === startContainer ? startOffset : 0;
    const to = node === endContainer ? endOffset : node.length;
    if (to > from) yield { text: node, from, to };
  }
}

/** An object can have a style sheet of its own, and a form its fields: no mark or format can stand in these. */
export function isUnseen({ parentElement }: Text): boolean {
  return parentElement !== null && HOLDS_NO_MARKS.has(parentElement.localName);
}

const HOLDS_NO_MARKS = new Set(['style', 'script', 'noscript', 'textarea', 'option']);

export type RangeEnds = Pick<Range, 'startContainer' | 'startOffset' | 'endContainer' | 'endOffset'>;

/** Every node that begins in the range, in document order, and the text in which the range begins. */
export function* nodesIn(range: RangeEnds): Generator<Node> {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const end = endContainer instanceof CharacterData ? endContainer : placeOf(endContainer, endOffset);
  let node = startContainer instanceof CharacterData ? startContainer : placeOf(startContainer, startOffset);
  while (node && node !== end) {
    yield node;
    node = node.firstChild ?? nextBehind(node);
  }
  if (node && end instanceof CharacterData && endContainer === end) yield end;
}

/** The node that stands at a place between an element's children, or the first behind the element. */
function placeOf(parent: Node, offset: number): Node | null {
  return parent.childNodes[offset] ?? nextBehind(parent);
}

function nextBehind(node: Node): Node | null {
  for (let at: Node | null = node; at; at = at.parentNode) if (at.nextSibling) return at.nextSibling;
  return null;
}
