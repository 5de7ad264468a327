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

/** No words, and nothing that a person sees between them. */
function holdsNothing(range: Range): boolean {
  if (/[^\s\u200B\uFEFF]/.test(range.toString())) return false;
  return range.collapsed || !range.cloneContents().querySelector(SEEN);
}

const SEEN =
  'img, svg, video, audio, canvas, iframe, input, button, hr, [contenteditable="false"], [data-lx-object]';
