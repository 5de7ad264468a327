/** Puts one element into a line, and lets the next letter stand behind it instead of in it. */

import { writeAt } from '../../core/input/write-at.ts';
export interface InlineHost {
  caret(): Range | null;
  blockOf(node: Node): HTMLElement | null;
  /** Records the changed blocks as one undo step. */
  commit(changed: { el: HTMLElement; before: string }[], label: string): void;
}

/** Answers whether the element was placed. `prepare` may change the range first. */
export function placeInlineObject(
  host: InlineHost,
  el: HTMLElement,
  label: string,
  prepare: (range: Range) => void = () => {},
): boolean {
  const caret = host.caret();
  const block = caret && host.blockOf(caret.startContainer);
  if (!caret || !block) return false;
  const before = block.outerHTML;
  const range = caret.cloneRange();
  if (!range.collapsed) range.deleteContents();
  const { startContainer: node, startOffset: offset } = range;
  if (node instanceof Text && !node.data.slice(offset).trim() && endsParent(node)) {
    range.setStart(node, node.length);
    range.collapse(true);
  }
  prepare(range);
  range.insertNode(el);
  caretBehind(el);
  leaveInline(el);
  host.commit([{ el: block, before }], label);
  requestAnimationFrame(() => {
    writeAt(block.closest<HTMLElement>('[contenteditable="true"]'));
    if (el.isConnected) caretBehind(el);
  });
  return true;
}

/** The next letter is written behind the element. Browsers would put it into the element's last word. */
export function leaveInline(el: Element): void {
  if (el.getAttribute('contenteditable') !== 'false') escapeAfter = el;
}

/** Answers whether it wrote the letter. One key is all that an element waits for. */
export function escapeInlineRun(event: KeyboardEvent): boolean {
  const el = escapeAfter;
  escapeAfter = null;
  const { key, metaKey, ctrlKey, altKey, isComposing } = event;
  if (!el?.isConnected || [...key].length !== 1 || metaKey || ctrlKey || altKey || isComposing) return false;
  const selection = getSelection();
  if (selection?.rangeCount !== 1 || !selection.isCollapsed || !isBehind(selection.getRangeAt(0), el))
    return false;
  event.preventDefault();
  event.stopPropagation();
  const next = el.nextSibling;
  const text = next instanceof Text ? next : el.ownerDocument.createTextNode('');
  if (text !== next) el.after(text);
  text.insertData(0, key === ' ' && !text.data ? '\u00A0' : key);
  selection.collapse(text, key.length);
  el.parentElement
    ?.closest('[contenteditable="true"]')
    ?.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: key }));
  return true;
}

let escapeAfter: Element | null = null;

function endsParent(node: Node): boolean {
  const next = node.nextSibling;
  return !next || (next.nodeName === 'BR' && !next.nextSibling);
}

function isBehind(caret: Range, el: Element): boolean {
  const gap = document.createRange();
  gap.selectNodeContents(el);
  gap.collapse(false);
  if (caret.compareBoundaryPoints(Range.START_TO_START, gap) < 0) return false;
  gap.setStartAfter(el);
  return caret.compareBoundaryPoints(Range.START_TO_START, gap) <= 0;
}

function caretBehind(el: Element): void {
  const range = document.createRange();
  range.setStartAfter(el);
  range.collapse(true);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}
