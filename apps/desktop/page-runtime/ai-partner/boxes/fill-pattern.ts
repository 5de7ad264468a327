/** Builds a new box like one of the deck's: its look and its inside, with other words. */

import { MOTION_ATTR } from '#shared/motion/steps.ts';
import { isChromeAttrName } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { GROUP_ATTR } from '../../canvas/arranging/groups.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { renderBlocks, runsInto, type SpecialMaker } from '../placing/line-nodes.ts';
import { contentOf, slotsOf } from './slots.ts';

/** The element without what it holds, and without what makes it this one. */
export function shallowCopy(box: HTMLElement): HTMLElement {
  // The clone is shallow: the attributes come along, the children stay behind for fillBox to
  // supply.
  const copy = box.cloneNode(false) as HTMLElement;
  strip(copy);
  return copy;
}

/**
 * Tries to reuse the pattern's own inside first. When fillPattern answers null, the lines are
 * rendered as fresh blocks, and lookLike then lends them the pattern's classes and styles. The
 * blocks have to be in the copy by then, since lookLike walks its children.
 */
export function fillBox(
  copy: HTMLElement,
  pattern: HTMLElement,
  lines: readonly SuggestionLine[],
  make: SpecialMaker,
): void {
  const filled = fillPattern(pattern, lines);
  if (filled) {
    copy.append(...filled);
    return;
  }
  copy.append(...renderBlocks(copy.ownerDocument, lines, make));
  lookLike(copy, pattern);
}

/** Null when the pattern has no place for these lines. */
export function fillPattern(pattern: HTMLElement, lines: readonly SuggestionLine[]): Node[] | null {
  // These kinds need an element of their own and cannot be written into a slot as runs.
  if (lines.some(({ kind }) => kind === 'special' || kind === 'table' || kind === 'math')) return null;
  // Work goes on in a deep clone, so the pattern on the page keeps its words, and a null further
  // down leaves nothing to undo.
  const content = contentOf(pattern).cloneNode(true) as HTMLElement;
  // The list from querySelectorAll is static, so removing elements while walking it skips none.
  for (const el of content.querySelectorAll('*')) if (isOverlayElement(el)) el.remove();
  for (const el of content.querySelectorAll('*')) strip(el);
  const slots = slotsOf(content);
  const fixed = slots.filter(({ list }) => !list);
  const list = slots.find((slot) => slot.list)?.el;
  const written = lines.filter(({ runs }) => runs.length);
  const isItem = ({ kind }: SuggestionLine) => kind === 'ul' || kind === 'ol';
  const single = written.filter((line) => !isItem(line));
  const items = written.filter(isItem);
  // With a heading and one paragraph as fixed slots, two plain lines fit and three do not. List
  // items need a list, however many fixed slots are free.
  if (!slots.length || single.length > fixed.length || (items.length > 0 && !list)) return null;
  // Lines go into the fixed slots in document order. With three slots and two lines, the third
  // slot is taken out, so none of the pattern's old words remain there.
  fixed.forEach(({ el }, at) => {
    const line = single[at];
    if (!line) el.remove();
    else runsInto(emptied(el), line.runs);
  });
  if (list) {
    // There is an li for sure: slotsOf marks an element as a list when it meets an li directly
    // inside it. This first item is the model for the new ones.
    const item = list.querySelector('li')!;
    const made = items.map(({ runs }) => runsInto(emptied(item.cloneNode(true) as HTMLElement), runs));
    if (made.length) list.replaceChildren(...made);
    else list.remove();
  }
  return [...content.childNodes];
}

/** Each new block takes the look of the pattern's block of its kind. */
export function lookLike(box: HTMLElement, pattern: HTMLElement): void {
  const models = [...contentOf(pattern).children];
  const seen = new Map<string, number>();
  for (const child of box.children) {
    // Blocks are matched by tag and by their turn within that tag. If the pattern has two
    // paragraphs, the first two new ones take their looks in order, and a third finds no model at
    // index 2 and takes the last one.
    const at = seen.get(child.tagName) ?? 0;
    seen.set(child.tagName, at + 1);
    const alike = models.filter(({ tagName }) => tagName === child.tagName);
    const model = alike[at] ?? alike.at(-1);
    for (const name of ['class', 'style']) {
      const value = model?.getAttribute(name);
      // What a block brings itself wins. A tag the pattern lacks has no model, so the block stays
      // as it is.
      if (value && !child.hasAttribute(name)) child.setAttribute(name, value);
    }
  }
}

function emptied(el: HTMLElement): HTMLElement {
  el.replaceChildren();
  return el;
}

/**
 * An id or group name copied along would tie the new element to the one it was copied from.
 */
function strip(el: Element): void {
  for (const name of [...ELEMENT_ID_ATTRS, 'id', GROUP_ATTR, MOTION_ATTR]) el.removeAttribute(name);
  for (const name of el.getAttributeNames()) if (isChromeAttrName(name)) el.removeAttribute(name);
  el.classList.remove('editing-active');
  // Taking out the last class leaves an empty attribute behind, so that goes too.
  if (!el.classList.length) el.removeAttribute('class');
}
