/** A block's text as code: every line break is "\n", and nothing that the runtime added counts. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { NO_SPELLCHECK_ATTR } from '../../core/operations/clean-markup.ts';

/** The element of a code block whose text is the code. */
export function codeRootOf(block: Element): Element {
  return block.localName === 'pre' ? (block.querySelector('code') ?? block) : block;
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
