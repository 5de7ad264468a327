/**
 * Places in text as numbers: how many UTF-16 code units of the root's text stand before them. A number survives
 * when the elements around the text are replaced; a node does not.
 *
 * White space that holds a line break is a gap between two blocks of markup. It counts, but no caret lands in it.
 */

/**
 * The text and the place in it that the offset names: between two texts the end of the earlier one, past the text its end.
 * A root without text is its own end.
 */
export function pointAt(root: Node, offset: number): { node: Node; offset: number } {
  const walker = textsIn(root);
  let left = Math.max(0, offset);
  let last: Text | null = null;
  while (walker.nextNode()) {
    last = walker.currentNode as Text;
    if (left <= last.length) return { node: last, offset: left };
    left -= last.length;
  }
  return last ? { node: last, offset: last.length } : { node: root, offset: root.childNodes.length };
}

/**
 * A bare caret at the offset; past the text, at its end. It stands beside an equation or a chip, in which nobody can write. Null when the
 * root cannot be walked.
 */
export function rangeAtTextOffset(root: Node, offset: number): Range | null {
  const doc = root.ownerDocument ?? (root as Document);
  if (typeof doc.createTreeWalker !== 'function') return null;
  const point = pointAt(root, offset);
  if (!(point.node instanceof Text)) return caretAt(doc, root, 0);
  const whole = wholeAround(point.node, root);
  if (whole) {
    const caret = caretAt(doc, whole, 0);
    if (point.offset > 0) caret.setStartAfter(whole);
    else caret.setStartBefore(whole);
    caret.collapse(true);
    return caret;
  }
  if (!isGap(point.node)) return caretAt(doc, point.node, point.offset);
  const walker = textsIn(root);
  walker.currentNode = point.node;
  while (walker.nextNode()) {
    if (!isGap(walker.currentNode as Text)) return caretAt(doc, walker.currentNode, 0);
  }
  while (walker.previousNode()) {
    const text = walker.currentNode as Text;
    if (!isGap(text)) return caretAt(doc, text, text.length);
  }
  return caretAt(doc, root, 0);
}

/** The offset of a place inside the root, or null when it lies elsewhere. */
export function textOffsetAt(root: Node, node: Node, offset: number): number | null {
  if (!root.contains(node)) return null;
  // A range that is asked for its text puts together all of a book before the place.
  const walker = textsIn(root);
  let length = 0;
  if (node instanceof Text) length = offset;
  const next = node.childNodes[offset];
  walker.currentNode = next ?? lastIn(node);
  if (!next && walker.currentNode !== node && walker.currentNode instanceof Text)
    length = walker.currentNode.length;
  while (walker.previousNode()) length += (walker.currentNode as Text).length;
  return length;
}

function lastIn(node: Node): Node {
  let last = node;
  while (last.lastChild) last = last.lastChild;
  return last;
}

/** How much two texts share at their start and, behind that, at their end. */
export function sharedEnds(before: string, after: string): { start: number; end: number } {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before[before.length - 1 - end] === after[after.length - 1 - end]) end++;
  return { start, end };
}

function textsIn(root: Node): TreeWalker {
  return (root.ownerDocument ?? (root as Document)).createTreeWalker(root, NodeFilter.SHOW_TEXT);
}

function wholeAround(text: Text, root: Node): Element | null {
  let whole: Element | null = null;
  for (let at = text.parentElement; at && at !== root; at = at.parentElement)
    if (at.getAttribute('contenteditable') === 'false') whole = at;
  return whole;
}

function isGap(text: Text): boolean {
  return /\n/.test(text.data) && !/\S/.test(text.data);
}

function caretAt(doc: Document, node: Node, offset: number): Range {
  const range = doc.createRange();
  range.setStart(node, offset);
  range.collapse(true);
  return range;
}
