/**
 * Places in text as numbers: how many UTF-16 code units of the root's text stand before them. A number survives
 * when the elements around the text are replaced; a node does not.
 *
 * White space that holds a line break is a gap between two blocks of markup. It counts, but no caret lands in it.
 */

/** A bare caret at the offset; past the text, at its end. Null when the root cannot be walked. */
export function rangeAtTextOffset(root: Node, offset: number): Range | null {
  const doc = root.ownerDocument ?? (root as Document);
  if (typeof doc.createTreeWalker !== 'function') return null;
  let left = Math.max(0, offset);
  let reached = false;
  let last: Text | null = null;
  const walker = doc.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    const gap = isGap(node);
    if (!gap) last = node;
    if (reached) {
      if (!gap) return caretAt(doc, node, 0);
    } else if (left > node.length) {
      left -= node.length;
    } else if (gap) {
      reached = true;
    } else {
      return caretAt(doc, node, left);
    }
  }
  return last ? caretAt(doc, last, last.length) : caretAt(doc, root, 0);
}

/** The offset of a place inside the root, or null when it lies elsewhere. */
export function textOffsetAt(root: Node, node: Node, offset: number): number | null {
  if (!root.contains(node)) return null;
  const range = (root.ownerDocument ?? (root as Document)).createRange();
  range.selectNodeContents(root);
  range.setEnd(node, offset);
  return range.toString().length;
}

/** Where the changed stretch between two texts ends, counted in the text after. */
export function changedOffset(before: string, after: string): number {
  return after.length - sharedEnds(before, after).end;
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

export interface ChromeRules {
  /** True for an element inside the runtime's chrome: the walk never passes it. */
  isChrome(element: Element): boolean;
  /** True for an element that is chrome itself: it does not count among its siblings. */
  isChromeSelf(element: Element): boolean;
}

/** The element at a path of child indexes, counted without the runtime's own elements. */
export function resolveDomPathIn(path: readonly number[], rules: ChromeRules, root: Element): Element | null {
  let current = root;
  for (const index of path) {
    if (index < 0 || rules.isChrome(current)) return null;
    const next = [...current.children].filter((child) => !rules.isChromeSelf(child))[index];
    if (!next) return null;
    current = next;
  }
  return current;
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
