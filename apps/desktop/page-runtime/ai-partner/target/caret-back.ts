/** Gives the caret and the keyboard back to the text around a place where something landed or was taken away. */

import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';

/** Answers whether something is being edited now, with the caret there. */
export function editAtRange(range: Range): boolean {
  if (__EDITOR_READONLY) return false;
  const at = elementOf(range.startContainer);
  const target =
    at?.closest<HTMLElement>(DOC_TAB) ??
    at?.closest<HTMLElement>('[data-lumivex-box]') ??
    at?.closest<HTMLElement>(LINES);
  if (!target) return false;
  if (editingElement !== target || target.getAttribute('contenteditable') !== 'true')
    startTextEditing(target, { quiet: true, keepCaret: true });
  writeAt(editingElement ?? target);
  select(range);
  return editingElement !== null;
}

/** `index` counts the parent's authored children: what stands there now followed what was taken away. */
export function returnCaretBeside(parent: Element, index: number): void {
  try {
    const children = authoredChildren(parent);
    const isBefore = children[index - 1] !== undefined;
    const block = children[index - 1] ?? children[index];
    if (!block) return;
    takeKeyboard(block);
    const texts = textsIn(block);
    const text = isBefore ? texts.at(-1) : texts[0];
    const range = document.createRange();
    range.selectNodeContents(text ?? block);
    range.collapse(!isBefore);
    select(range);
  } catch (error) {
    console.warn('[pending] caret not returned', String(error).slice(0, 120));
  }
}

/** Whoever went on writing elsewhere is left there. */
export function keyboardBackAfterLanded(parent: Element, index: number): void {
  // Whoever writes in the shell by now comes back to where they wrote here.
  if (!document.hasFocus()) return;
  const focused = document.activeElement;
  const isBusy = focused && focused !== document.body && focused !== document.documentElement;
  if (isBusy || !parent.closest(DOC_TAB)) return;
  const next = authoredChildren(parent)
    .slice(index + 1)
    .find((el) => el.matches('p, h1, h2, h3, h4, h5, h6, ul, ol, blockquote'));
  if (!next) {
    // What is still being made takes no words.
    if (!authoredChildren(parent)[index]?.hasAttribute(PENDING_ATTR)) returnCaretBeside(parent, index + 1);
    return;
  }
  try {
    const line = next.matches('ul, ol') ? (next.querySelector('li') ?? next) : next;
    takeKeyboard(line);
    const range = document.createRange();
    range.selectNodeContents(textsIn(line)[0] ?? line);
    range.collapse(true);
    select(range);
  } catch (error) {
    console.warn('[pending] keyboard not returned after landing', String(error).slice(0, 120));
  }
}

const LINES = 'p, li, h1, h2, h3, h4, h5, h6, td, th, blockquote';

function takeKeyboard(el: Element): void {
  documents.armDocumentWritingSurface();
  writeAt(el.closest<HTMLElement>('[contenteditable="true"]'));
}

function textsIn(el: Element): Text[] {
  const walker = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  return texts.filter(({ data }) => data.trim());
}

function select(range: Range): void {
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}
