/**
 * All of a document's text, without what stands in the margins of its pages. The browser would choose that along with it, and
 * nothing at all where the text begins or ends with a picture.
 */
import { commandLetter } from '#shared/frame/command-letter.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { BESIDE_TEXT, DOC_TAB } from '../session/text-hosts.ts';
import { caretAtBlockEnd, caretAtBlockStart } from './block-edges.ts';

/** Ctrl+A. In a header, a footer or the notes, their words are meant. Answers whether the press was handled. */
export function selectAllKey(event: KeyboardEvent, host: HTMLElement): boolean {
  const isAsked = (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey;
  if (!isAsked || commandLetter(event) !== 'a' || !host.matches(DOC_TAB)) return false;
  const selection = getSelection()!;
  const all = textAround(selection.anchorNode, host);
  if (!all) return false;
  selection.setBaseAndExtent(all.startContainer, all.startOffset, all.endContainer, all.endOffset);
  return true;
}

/** The text of the document, or the margin of its pages that holds the node. */
export function textAround(node: Node | null, host: Element): Range | null {
  const margin = elementOf(node)?.closest(BESIDE_TEXT);
  return margin && host.contains(margin) ? rangeOf(margin, margin) : wholeText(host);
}

/** Null for a document without text. */
export function wholeText(host: Element): Range | null {
  const first = textBlockFrom(host.firstElementChild, true);
  const last = textBlockFrom(host.lastElementChild, false);
  return first && last && rangeOf(first, last);
}

/** The line in which the content of a block ends; null where a picture ends it. */
export function lineThatEnds(block: Element): Element | null {
  const own = block.matches(TEXT_BLOCKS) ? block : null;
  const line = [...block.querySelectorAll(TEXT_BLOCKS)].at(-1) ?? own;
  const isLast = line && !line.closest(ISLAND) && caretAtBlockEnd(placeIn(line, line.childNodes.length), block);
  return isLast ? line : own;
}

function lineThatBegins(block: Element): Element | null {
  let line = block.matches(TEXT_BLOCKS) ? block : null;
  for (const inner of block.querySelectorAll(TEXT_BLOCKS)) {
    if (inner.closest(ISLAND) || !caretAtBlockStart(placeIn(inner, 0), block)) break;
    line = inner;
  }
  return line;
}

const ISLAND = '[contenteditable="false"]';

/** From the first letter to the last one, as the browser has it. */
function rangeOf(first: Element, last: Element): Range {
  const range = document.createRange();
  const [start, end] = [lineThatBegins(first), lineThatEnds(last)];
  if (start) range.setStart(start.firstChild instanceof Text ? start.firstChild : start, 0);
  else range.setStartBefore(first);
  if (end) setToEndOf(end, range);
  else range.setEndAfter(last);
  return range;
}

/** A break that holds the last line open is no letter: the browser would fetch the next words in its place. */
function setToEndOf(line: Element, range: Range): void {
  let at: Node = line;
  while (at.lastChild && !(at.lastChild instanceof Element && at.lastChild.matches(`br, ${ISLAND}`)))
    at = at.lastChild;
  if (at instanceof Text) range.setEnd(at, at.length);
  else range.setEnd(at, at.childNodes.length - (at.lastChild?.nodeName === 'BR' ? 1 : 0));
}

function textBlockFrom(start: Element | null, isForwards: boolean): Element | null {
  let block = start;
  while (block && (isOverlayElement(block) || block.matches(`${BESIDE_TEXT}, script, style`)))
    block = isForwards ? block.nextElementSibling : block.previousElementSibling;
  return block;
}

function placeIn(line: Element, offset: number): Range {
  const place = document.createRange();
  place.setStart(line, offset);
  return place;
}
