/** Where a dragged block would land: between the blocks around the pointer, or between the letters under it. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { CELL_ONLY_PARENTS, type DropPlacement, ITEM_ONLY_PARENTS } from '../../editing/drops/drop-guards.ts';
import { dropSlot } from '../../editing/drops/drop-slot.ts';
import { caretContextFor } from '../../editing/session/text-hosts.ts';
import { getTextDropCaret, type TextDropCaret } from './drop-caret.ts';

export interface DropPlace extends DropPlacement {
  caret?: Omit<TextDropCaret, 'rect'> & Partial<TextDropCaret>;
}

/** These stand between other blocks; anything else can also stand in a line of text. */
export const BLOCK_LEVEL_INSERT_TAGS: ReadonlySet<string> = new Set(
  'address article aside blockquote details dialog div dl fieldset figure footer form h1 h2 h3 h4 h5 h6 header hr li main nav ol p pre section table ul'.split(
    ' ',
  ),
);

/** There is always a place; the body's end, when nothing else is near. */
export function findDropTarget(x: number, y: number, dragged: Element, placeholder: Element | null): DropPlace {
  const isBlock = BLOCK_LEVEL_INSERT_TAGS.has(dragged.localName);
  const context = isBlock ? caretContextFor(dragged) : null;
  const tab = context && dragged.closest(context.profile.container);
  // What stands in columns, in a cell or in a quotation stays there.
  const surface = tab?.contains(dragged.parentElement) ? dragged.parentElement : tab;
  const besideBlocks = surface && slotIn(surface, x, y, dragged, placeholder);
  if (besideBlocks) return { ...besideBlocks, axis: 'y' };

  const caret = isBlock && !context ? null : getTextDropCaret(x, y, dragged, placeholder);
  if (caret) {
    const parent = caret.node.parentElement!;
    return { target: parent, parent, insertBefore: true, caret };
  }
  const parent = dropParentAt(x, y, dragged, placeholder);
  return slotIn(parent, x, y, dragged, placeholder) ?? { target: parent, parent, insertBefore: false };
}

/** One more of its kind: a dragged card goes beside another card, not into it. */
export function isDragTwin(el: Element, dragged: Element): boolean {
  if (el.tagName !== dragged.tagName) return false;
  const looks = classesOf(el);
  return ALWAYS_TWINS.has(el.tagName) || (looks !== '' && looks === classesOf(dragged));
}

const ALWAYS_TWINS = new Set(['LI', 'TR', 'SECTION', 'ARTICLE', 'DETAILS']);
/** These hold letters, and what can stand among them. */
const LINES = new Set(
  'p h1 h2 h3 h4 h5 h6 pre a span em strong b i u s small code sub sup mark label summary legend dt caption'.split(
    ' ',
  ),
);
const HOLDS_NOTHING = new Set(
  'img picture video audio canvas svg path g iframe embed object input select textarea button hr br'.split(' '),
);

function classesOf(el: Element): string {
  return [...el.classList].sort().join(' ');
}

function dropParentAt(x: number, y: number, dragged: Element, placeholder: Element | null): Element {
  const under = document
    .elementsFromPoint(x, y)
    .find((el) => !dragged.contains(el) && el !== placeholder && !isOverlayElement(el));
  if (!under || under.matches('html, body')) return document.body;
  let parent = canReceive(under, dragged) && !isDragTwin(under, dragged) ? under : under.parentElement;
  // Beside a picture in a line there is still no room for a block.
  while (parent && !canHold(parent, dragged)) parent = parent.parentElement;
  return parent ?? document.body;
}

function canHold(el: Element, dragged: Element): boolean {
  return (
    canReceive(el, dragged) || (LINES.has(el.localName) && !BLOCK_LEVEL_INSERT_TAGS.has(dragged.localName))
  );
}

function canReceive({ localName }: Element, dragged: Element): boolean {
  if (ITEM_ONLY_PARENTS.has(localName)) return dragged.localName === 'li';
  if (CELL_ONLY_PARENTS.has(localName)) return dragged.matches('tr, td, th');
  return !LINES.has(localName) && !HOLDS_NOTHING.has(localName);
}

function slotIn(
  parent: Element,
  x: number,
  y: number,
  dragged: Element,
  placeholder: Element | null,
): DropPlace | null {
  const blocks = [...parent.children]
    .filter((child) => child !== dragged && child !== placeholder && !isOverlayElement(child))
    .map((block) => ({ block, box: block.getBoundingClientRect() }))
    // Scripts and hidden parts stand nowhere.
    .filter(({ box }) => box.width || box.height);
  const slot = dropSlot(
    x,
    y,
    blocks.map(({ box }) => box),
  );
  if (!slot) return null;
  return { target: blocks[slot.index]!.block, parent, insertBefore: slot.insertBefore, axis: slot.axis };
}
