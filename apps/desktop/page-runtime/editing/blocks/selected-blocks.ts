/**
 * What a list, a heading, an alignment or an indent changes: what is selected, and nothing further around it. A picture or a
 * link stands for the line that it is in; where there is none, nothing changes.
 */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { isOverlayElement, isRuntimeWrapper } from '../../core/frame/runtime-chrome.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../session/editing-state.ts';
import { INNER_BLOCKS, isCaretTextHost, isTextLeafBlock, TEXT_LINE_BOX_TAGS } from '../session/text-hosts.ts';
import { BLOCK_TYPE_CONTAINER_BLOCKS } from './block-type.ts';
import {
  blocksForBlockCommand,
  blocksInRange,
  boxTextBlocks,
  elementAt,
  TEXT_BLOCKS,
} from './chosen-blocks.ts';

/** In open text the blocks that the selection enters, else each selected element or its line, in document order. */
export function selectedBlocks(): HTMLElement[] {
  if (multiSelectedElements.length < 2 && editingElement && isCaretTextHost(editingElement))
    return blocksInText(editingElement);
  const one = editingElement ?? selectedElement;
  const chosen = multiSelectedElements.length > 1 ? multiSelectedElements : one ? [one] : [];
  if (chosen.length) return [...new Set(chosen.flatMap((el) => blocksOf(el as HTMLElement)))];
  const selection = getSelection();
  // Words can be selected without being open. A bare caret that somebody has left is no choice.
  return selection?.rangeCount && !selection.isCollapsed
    ? blocksInRange(selection.getRangeAt(0), document.body)
    : [];
}

/** Those that can be a row of a list, or a heading: lines of text, and a selected list. Whatever holds other blocks stays what it is. */
export function selectedLines(): HTMLElement[] {
  return selectedBlocks().filter(isLine);
}

/** The lines that an element stands for when it is selected. */
export function linesOf(el: Element): HTMLElement[] {
  return blocksOf(el as HTMLElement).filter(isLine);
}

/** A command of a context menu names its element; selected text wins over it. */
export function blocksForTargetedCommand(action: ToolbarAction, textSelected: boolean): HTMLElement[] {
  if (textSelected || !action.target) return selectedBlocks();
  const block = elementAt(action.target)?.closest<HTMLElement>(TEXT_BLOCKS);
  if (!block) return selectedBlocks();
  return isCaretTextHost(block) ? [] : [block];
}

/** A card or an object within the text is one thing, unless the selection lies in it. */
function blocksInText(host: HTMLElement): HTMLElement[] {
  const blocks = blocksForBlockCommand();
  // A slide's box can be a line of text itself.
  if (!blocks.length && TEXT_LINE_BOX_TAGS.has(host.localName)) return [host];
  const selection = getSelection();
  const within = selection?.rangeCount ? selection.getRangeAt(0).commonAncestorContainer : host;
  return blocks.filter((block) => {
    for (let card = block.closest(CARD); card && card !== host; card = card.parentElement!.closest(CARD))
      if (host.contains(card) && !card.contains(within)) return false;
    return true;
  });
}

const CARD = '[contenteditable="false"], [data-lx-object]:not(table)';

function blocksOf(el: HTMLElement): HTMLElement[] {
  if (el.matches('[data-lx-shape]'))
    return [...el.querySelectorAll<HTMLElement>(':scope > [data-lx-shape-text]')];
  const box = isRuntimeWrapper(el) && el.closest<HTMLElement>('[data-lumivex-box]');
  if (box) return blocksOf(box);
  if (isCaretTextHost(el)) return TEXT_LINE_BOX_TAGS.has(el.localName) ? [el] : boxTextBlocks(el);
  if (el.matches(INLINE)) return lineAround(el);
  return hasWords(el) || el.matches(TEXT_BLOCKS) ? [el] : [];
}

/** The paragraph, the row or the cell around something that stands in a line. */
function lineAround(el: Element): HTMLElement[] {
  let at = el.parentElement;
  while (at?.matches(INLINE)) at = at.parentElement;
  if (!at || at === document.body || isOverlayElement(at)) return [];
  return at.matches(TEXT_BLOCKS) || (isTextLeafBlock(at) && hasWords(at)) ? [at as HTMLElement] : [];
}

/** A slide's box that is open stays the element that takes the typing. */
export function isLine(el: HTMLElement): boolean {
  if (el === editingElement && isCaretTextHost(el)) return false;
  if (el.matches('ul, ol, li')) return true;
  // The words of a shape have their place in it, and a slide is no line however little stands on it.
  if (el.matches('[data-lx-shape-text], [data-lumivex-slide]') || el.querySelector(INNER_BLOCKS)) return false;
  return BLOCK_TYPE_CONTAINER_BLOCKS.has(el.localName) || isTextLeafBlock(el);
}

function hasWords(el: Element): boolean {
  return /\S/.test(el.textContent);
}

const INLINE =
  'a, abbr, audio, b, bdi, bdo, br, button, canvas, cite, code, del, dfn, em, embed, font, i, iframe, img, input, ins, ' +
  'kbd, label, mark, math, object, picture, q, s, samp, select, small, span, strike, strong, sub, sup, svg, svg *, ' +
  'textarea, time, tt, u, var, video, wbr';
