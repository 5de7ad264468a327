/** A caret that is found again after the page was drawn anew, and whether its words are still the same. */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { elementOf, releaseDetachedCopy } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../../editing/blocks/chosen-blocks.ts';

export interface CaretPlace {
  /** Which block of the root. */
  block: number;
  /** How its text began. */
  head: string;
  /** How far into the text. */
  chars: number;
}

/** Tells two states of a page's visible words apart. */
export function printOf(doc: Document): string {
  const root = doc.body;
  if (!root) return '';
  const copy = root.cloneNode(true) as HTMLElement;
  releaseDetachedCopy(copy);
  for (const el of copy.querySelectorAll(`[${OVERLAY_ATTR}], style, script`)) el.remove();
  const text = oneLine(copy.textContent);
  let hash = 0;
  for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return `${text.length}:${hash}`;
}

export function placeOf(root: Element, node: Node, offset: number): CaretPlace | null {
  const block = elementOf(node)?.closest(TEXT_BLOCKS);
  if (!block || !root.contains(block)) return null;
  try {
    const range = document.createRange();
    range.setStart(block, 0);
    range.setEnd(node, offset);
    return {
      block: [...root.querySelectorAll(TEXT_BLOCKS)].indexOf(block),
      head: block.textContent.slice(0, 40),
      chars: range.toString().length,
    };
  } catch {
    return null;
  }
}

/** The block of a place, if it is still there: by its number, else by how it began. */
export function blockAt(root: Element, { block, head }: CaretPlace): Element | null {
  const blocks = [...root.querySelectorAll(TEXT_BLOCKS)];
  const begins = (el: Element | undefined) => el?.textContent.slice(0, 40) === head;
  return (begins(blocks[block]) ? blocks[block] : blocks.find(begins)) ?? null;
}

export function pointIn(block: Element, chars: number): { node: Node; offset: number } {
  const walker = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  let last: Text | null = null;
  let left = chars;
  while (walker.nextNode()) {
    last = walker.currentNode as Text;
    if (last.length >= left) return { node: last, offset: left };
    left -= last.length;
  }
  return last ? { node: last, offset: last.length } : { node: block, offset: block.childNodes.length };
}
