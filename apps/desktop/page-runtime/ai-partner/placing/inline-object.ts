/** Lets the next letter stand behind an element that was just put into a line, instead of in it. */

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

function isBehind(caret: Range, el: Element): boolean {
  const gap = document.createRange();
  gap.selectNodeContents(el);
  gap.collapse(false);
  if (caret.compareBoundaryPoints(Range.START_TO_START, gap) < 0) return false;
  gap.setStartAfter(el);
  return caret.compareBoundaryPoints(Range.START_TO_START, gap) <= 0;
}
