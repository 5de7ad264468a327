/** Writes words at the caret that do not take on the marks of the words before them. */
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { nearestListBlock } from '../../editing/blocks/chosen-blocks.ts';
import { healTypedIdCopies } from '../../editing/session/typed-ids.ts';

/** Behind "**bold**" plain words follow; behind "**bo**" the rest of the word is bold. */
export function insertPlain(text: string): void {
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0) : null;
  if (caret && isBehindMark(caret)) {
    const words = new Text(text);
    caret.insertNode(words);
    selection!.collapse(words, words.length);
    return;
  }
  const marked = caret && outermostMark(caret.startContainer);
  if (!caret || !marked || continuesWord(caret, text)) {
    document.execCommand('insertText', false, text);
    return;
  }
  const behind = caret.cloneRange();
  behind.setEndAfter(marked);
  const rest = behind.extractContents();
  const words = new Text(text.replace(/\s$/, '\u00A0'));
  marked.after(words);
  // A space that no longer ends the line need not be kept there.
  const last = lastText(marked);
  if (last && /\S\u00A0$/.test(last.data)) last.replaceData(last.length - 1, 1, ' ');
  if (rest.textContent) words.after(rest);
  if (!marked.textContent) marked.remove();
  const block = nearestListBlock(words);
  if (rest && block) healTypedIdCopies(block);
  selection!.collapse(words, words.length);
}

const MARKS =
  'b, strong, i, em, u, s, strike, del, ins, mark, font, a[href], span[style]:not([data-lx-var], [contenteditable])';

/** The browser would go back into it. */
function isBehindMark({ startContainer, startOffset }: Range): boolean {
  const before = startContainer.childNodes[startOffset - 1];
  return before instanceof Element && before.matches(MARKS);
}

function outermostMark(node: Node): Element | null {
  let found: Element | null = null;
  for (let at = elementOf(node)?.closest(MARKS); at; at = at.parentElement?.closest(MARKS)) found = at;
  const block = nearestListBlock(node);
  return found && block?.contains(found) && found !== block ? found : null;
}

function continuesWord({ startContainer, startOffset }: Range, text: string): boolean {
  const letter = /[\p{L}\p{N}\p{M}]/u;
  const before = startContainer instanceof Text ? startContainer.data.slice(0, startOffset).at(-1) : undefined;
  return before !== undefined && letter.test(before) && letter.test(text[0] ?? '');
}

function lastText(el: Element): Text | null {
  const texts = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  let last: Text | null = null;
  while (texts.nextNode()) last = texts.currentNode as Text;
  return last;
}
