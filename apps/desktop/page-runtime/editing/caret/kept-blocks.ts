/** Selections that run across blocks which the text around them must not break into: equations, signatures, objects. */
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { joinRows } from '../keys/block-joins.ts';
import { removeEmptied, watchWrappers } from '../keys/emptied-blocks.ts';
import { appendToText, BESIDE_TEXT, DOC_TAB, INNER_BLOCKS } from '../session/text-hosts.ts';
import { caretAtBlockEnd, caretAtBlockStart } from './block-edges.ts';

const ISLAND = '[contenteditable="false"]';
/** What is selected within one of these, such as the question of a field, is written over where it stands. */
const OWN_TEXT = 'figure, label, legend';

/** The selection in the host when it touches such a block, else null. */
export function rangeAcrossKeptBlocks(host: Element, selection: Selection | null): Range | null {
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  if (!host.contains(range.commonAncestorContainer)) return null;
  // What is drawn where a page ends keeps nothing apart.
  const isKept = (island: Element) => range.intersectsNode(island) && !isOverlayElement(island);
  return [...host.querySelectorAll(ISLAND)].some(isKept) ? range : null;
}

/**
 * The selection in a document when it begins or ends outside of all lines, before a picture or behind a rule, or when it runs from
 * or into code; else null.
 */
export function rangeBesideLines(host: HTMLElement, selection: Selection | null): Range | null {
  if (!selection?.rangeCount || selection.isCollapsed || !host.matches(DOC_TAB)) return null;
  const range = selection.getRangeAt(0).cloneRange();
  const ends = [range.startContainer, range.endContainer];
  const around = elementOf(range.commonAncestorContainer)!;
  const isOutside = (node: Node) => !textBlockOf(node, host);
  // Words that stand loose between the blocks are a line.
  if (!host.contains(around) || ends.some((node) => node instanceof Text && isOutside(node))) return null;
  const isAcrossCode =
    ends.some((node) => textBlockOf(node, host)?.localName === 'pre') && !around.closest('pre');
  if (!(isAcrossCode || ends.some(isOutside)) || around.closest(OWN_TEXT)) return null;
  if (around !== host && !around.querySelector(INNER_BLOCKS)) return null;
  // A figure that is selected from its start goes whole.
  while (range.startOffset === 0 && isOutside(range.startContainer) && range.startContainer !== around)
    range.setStartBefore(range.startContainer);
  return range;
}

/** The selection when it is all of a line that ends in a link, which the browser would take away with its words; else null. */
export function rangeOfLinkedLine(host: Element, selection: Selection | null): Range | null {
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const line = textBlockOf(range.commonAncestorContainer, host);
  if (!line?.querySelector('a[href]') || !caretAtBlockStart(range, line)) return null;
  const end = range.cloneRange();
  end.collapse(false);
  return caretAtBlockEnd(end, line) ? range : null;
}

/** Deletes the range and joins the blocks at its ends. Answers the block that holds the caret then. */
export function deleteRangeInHost(host: HTMLElement, range: Range): HTMLElement {
  const node = range.startContainer;
  const offset = range.startOffset;
  const first = textBlockOf(node, host);
  const last = textBlockOf(range.endContainer, host);
  const dropEmptied = watchWrappers(first, last);
  range.deleteContents();
  for (const end of [first, last]) if (end?.isConnected) dropEmptied(end);
  let meet: { node: Node; offset: number } | null = null;
  if (first && last && first !== last && !last.contains(first) && first.isConnected && last.isConnected) {
    const holder = last.parentElement;
    meet = joinRows(first, last);
    removeEmptied(holder, host);
  }
  const block = first?.isConnected ? first : blockAfter(host, range);
  if (!/\S/.test(block.textContent ?? '') && !block.querySelector('br, img')) {
    block.append(document.createElement('br'));
  }
  const length = node instanceof Text ? node.length : node.childNodes.length;
  if (block === first && block.contains(node)) getSelection()?.collapse(node, Math.min(offset, length));
  else if (block === first && meet) getSelection()?.collapse(meet.node, meet.offset);
  else getSelection()?.collapse(block, 0);
  return block;
}

function textBlockOf(node: Node, host: Element): HTMLElement | null {
  const el = node instanceof Element ? node : node.parentElement;
  const block = el?.closest<HTMLElement>(TEXT_BLOCKS);
  return block && block !== host && host.contains(block) ? block : null;
}

/** The first block at or behind the place of the deletion; a new paragraph when there is none. */
function blockAfter(host: HTMLElement, place: Range): HTMLElement {
  for (const block of host.querySelectorAll<HTMLElement>(TEXT_BLOCKS)) {
    if (block.closest(BESIDE_TEXT)) continue;
    const start = document.createRange();
    start.selectNode(block);
    if (start.compareBoundaryPoints(Range.START_TO_START, place) >= 0) return block;
  }
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  if (place.startContainer === host) place.insertNode(line);
  else appendToText(host, line);
  return line;
}
