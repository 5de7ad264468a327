/** Whether a caret stands at the very start or end of a block's content. Invisible characters don't count. */

export function caretAtBlockStart(caret: Range, block: Element): boolean {
  try {
    const before = caret.cloneRange();
    before.collapse(true);
    before.setStart(block, 0);
    return holdsNothing(before);
  } catch {
    return caret.startOffset === 0;
  }
}

export function caretAtBlockEnd(caret: Range, block: Element): boolean {
  try {
    const after = caret.cloneRange();
    after.setEnd(block, block.childNodes.length);
    return holdsNothing(after);
  } catch {
    return false;
  }
}

/** A typed space or an empty line lies on that side of the caret in its block: a key deletes that first. */
export function blankBesideCaret(caret: Range, block: Element, side: 'before' | 'behind'): boolean {
  const stretch = caret.cloneRange();
  if (side === 'before') stretch.setStart(block, 0);
  else stretch.setEnd(block, block.childNodes.length);
  if (stretch.toString().includes('\u00A0')) return true;
  // The last break of a block only holds its line open.
  const breaks = [...block.querySelectorAll('br')];
  const last = breaks.at(-1);
  return breaks.some((br) => stretch.intersectsNode(br) && (br !== last || !endsBlock(br, block)));
}

/** Nothing stands between the caret and a node behind it. */
export function caretRightBefore(caret: Range, node: Node): boolean {
  if (caret.comparePoint(node, 0) <= 0) return false;
  const between = caret.cloneRange();
  between.setEndBefore(node);
  return holdsNothing(between);
}

function endsBlock(node: Node, block: Element): boolean {
  const rest = document.createRange();
  rest.selectNodeContents(block);
  rest.setStartAfter(node);
  return holdsNothing(rest) && !rest.toString().includes('\u00A0');
}

/** No words, and nothing that a person sees between them. */
function holdsNothing(range: Range): boolean {
  if (/[^\s\u200B\uFEFF]/.test(range.toString())) return false;
  return range.collapsed || !range.cloneContents().querySelector(SEEN);
}

const SEEN =
  'img, svg, video, audio, canvas, iframe, input, button, hr, [contenteditable="false"], [data-lx-object]';
