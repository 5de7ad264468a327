/** A block's text as code: every line break is "\n", and nothing that the runtime added counts. */
import { SUGGESTED } from '#shared/documents/suggestion-marks.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { NO_SPELLCHECK_ATTR } from '../../core/operations/clean-markup.ts';

/** The element of a code block whose text is the code: the block itself where some of it stands outside of the inner one. */
export function codeRootOf(block: Element): Element {
  const code = block.localName === 'pre' ? block.querySelector('code') : null;
  const isAll = code && codeText(code).trim().length === codeText(block).trim().length;
  return isAll ? code : block;
}

export function codeText(root: Node): string {
  let text = '';
  for (const node of root.childNodes) {
    if (node instanceof Text) text += node.data;
    else if (node.nodeName === 'BR') text += '\n';
    else if (!isOverlayElement(node)) text += codeText(node);
  }
  return text;
}

/** The same for another block to hold. What is suggested in it stays a suggestion. */
export function codeContent(root: Node): DocumentFragment {
  const content = document.createDocumentFragment();
  addCode(root, content);
  content.normalize();
  return content;
}

/** Less one last break, which only holds the last line open. */
export function codeLines(root: Node): DocumentFragment {
  const content = codeContent(root);
  let last: Node | null = content.lastChild;
  while (last?.lastChild) last = last.lastChild;
  if (last instanceof Text && last.data.endsWith('\n')) last.deleteData(last.length - 1, 1);
  content.normalize();
  return content;
}

function addCode(from: Node, into: ParentNode): void {
  for (const node of from.childNodes) {
    if (node instanceof Text) into.append(node.data);
    else if (node.nodeName === 'BR') into.append('\n');
    else if (node instanceof Element && !isOverlayElement(node)) {
      if (node.matches('[contenteditable="false"]')) {
        into.append(node.cloneNode(true));
        continue;
      }
      const mark = node.matches(SUGGESTED) ? (node.cloneNode(false) as Element) : null;
      if (mark) into.append(mark);
      addCode(node, mark ?? into);
    }
  }
}

/** How much of the code stands before a place in it; all of it for a place elsewhere. */
export function codeOffset(root: Element, node: Node, offset: number): number {
  if (!root.contains(node)) return codeText(root).length;
  const before = document.createRange();
  before.selectNodeContents(root);
  before.setEnd(node, offset);
  return codeText(before.cloneContents()).length;
}

/** The place where so much of the code ends; past its end, the end. */
export function placeAtCodeOffset(root: Node, offset: number): { node: Node; offset: number } {
  let left = offset;
  for (const [index, node] of [...root.childNodes].entries()) {
    const length = node.nodeName === 'BR' ? 1 : node instanceof Text ? node.length : codeText(node).length;
    const isLast = node === root.lastChild;
    if (left < length || (left === length && node.nodeName !== 'BR') || isLast) {
      if (node instanceof Text) return { node, offset: Math.min(left, node.length) };
      if (node.nodeName !== 'BR') return placeAtCodeOffset(node, left);
      return { node: root, offset: index + (left >= length ? 1 : 0) };
    }
    left -= length;
  }
  return { node: root, offset: 0 };
}

/** Code is no prose: the browser does not underline its words. */
export function markCodeNoSpellcheck(root: ParentNode): void {
  for (const code of root.querySelectorAll(':is(pre, code):not([spellcheck])')) {
    code.setAttribute('spellcheck', 'false');
    code.setAttribute(NO_SPELLCHECK_ATTR, '');
  }
}
