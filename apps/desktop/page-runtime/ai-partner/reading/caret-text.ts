/** The text around the caret. */
import { notationOf } from '#shared/page/suggestion/dom/notation.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { BLOCKS } from './page-entries.ts';

/** The block that a node belongs to: never less than a paragraph, never more than the host. */
export function blockOf(node: Node, host: HTMLElement): HTMLElement {
  const block = elementOf(node)?.closest<HTMLElement>(BLOCKS);
  if (block && host.contains(block)) return block;
  for (let at = elementOf(node); at && at !== host && host.contains(at); at = at.parentElement) {
    if (at.localName === 'div' && !at.querySelector(BLOCKS)) return at as HTMLElement;
  }
  return host;
}

/** Spaces read as spaces, and letters without a width are left out. */
export function splitAtCaret(block: Element, caret: Range): { before: string; after: string } {
  const read = (isBefore: boolean) => {
    const range = block.ownerDocument.createRange();
    range.selectNodeContents(block);
    if (isBefore) range.setEnd(caret.startContainer, caret.startOffset);
    else range.setStart(caret.endContainer, caret.endOffset);
    return plainText(range.toString());
  };
  return { before: read(true), after: read(false) };
}

export function plainText(text: string): string {
  return text.replaceAll('\u200B', '').replaceAll('\u00A0', ' ');
}

/** Within a word its marks say nothing of use to whoever completes it. */
export function markedBefore(block: Element, caret: Range, before: string): string {
  if (!before.trim() || /[\p{L}\p{N}\p{M}]$/u.test(before)) return before;
  const marked = notationOf(contentsBefore(block, caret), isOverlayElement);
  return marked ? marked + /\s*$/.exec(before)![0] : before;
}

/** Whether the caret is at the start of a line that somebody began by a break. */
export function atLineStart(block: Element, caret: Range): boolean {
  try {
    let line = '';
    const walk = (node: Node) => {
      if (node instanceof Text) line += node.data;
      else if (node instanceof Element) {
        if (node.matches('br, p, div, li, h1, h2, h3, h4, h5, h6, blockquote, section')) line = '';
        if (!isOverlayElement(node)) node.childNodes.forEach(walk);
      }
    };
    contentsBefore(block, caret).childNodes.forEach(walk);
    return !/[^\s\u00A0\u200B]/.test(line);
  } catch {
    return false;
  }
}

function contentsBefore(block: Element, caret: Range): HTMLElement {
  const range = block.ownerDocument.createRange();
  range.selectNodeContents(block);
  range.setEnd(caret.startContainer, caret.startOffset);
  const holder = block.ownerDocument.createElement('div');
  holder.append(range.cloneContents());
  return holder;
}
