/**
 * Corrects where a dragged or new element would land, when the page would break there: between the cells of a row, between
 * the rows of a list, beside a document's tab, or outside the text that an object belongs to.
 */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { caretContextFor, DOC_TAB } from '../session/text-hosts.ts';

export interface DropPlacement {
  /** The element that will hold the new one. */
  parent: Element;
  /** What it goes next to; the parent itself when it goes inside. */
  target: Element;
  /** Before the target, else after it or at the end of the parent. */
  insertBefore: boolean;
  /** A place between letters. */
  caret?: { node: Text; offset: number };
  axis?: 'x' | 'y';
}

/** Table elements that hold nothing but parts of a table. */
export const CELL_ONLY_PARENTS: ReadonlySet<string> = new Set('table thead tbody tfoot tr colgroup'.split(' '));
/** Lists hold nothing but rows. */
export const ITEM_ONLY_PARENTS: ReadonlySet<string> = new Set(['ul', 'ol', 'menu']);

/** Keeps an object of a text in the paragraph that it comes from. Null: it stays where it is. */
export function clampFlowDropToOwnLine<P extends Partial<DropPlacement>>(
  placement: P | null,
  dragged: Element,
  homeParent: Element,
): P | DropPlacement | null {
  if (!placement || !caretContextFor(dragged)) return placement;
  const { caret, target, parent } = placement;
  if (caret) {
    if (homeParent.contains(caret.node)) return placement;
  } else if (target ? target !== homeParent && homeParent.contains(target) : parent === homeParent) {
    return placement;
  }
  const isBefore = caret
    ? Boolean(homeParent.compareDocumentPosition(caret.node) & Node.DOCUMENT_POSITION_PRECEDING)
    : placement.insertBefore === true;
  const edge = isBefore ? homeParent.firstElementChild : homeParent.lastElementChild;
  if (!edge || edge === dragged) return null;
  return { parent: homeParent, target: edge, insertBefore: isBefore };
}

/** What would land beside a document's tab goes into it. */
export function keepInsideDocTab<P extends Partial<DropPlacement>>(
  placement: P | null,
): P | DropPlacement | null {
  if (!placement || placement.caret) return placement;
  const { target: tab, parent, insertBefore = false } = placement;
  if (!tab || !parent || parent === tab || !tab.matches(DOC_TAB)) return placement;
  if (authored(tab).length) return placeInto(tab, insertBefore);
  const texts = [...tab.childNodes].filter(
    (node): node is Text => node instanceof Text && /\S/.test(node.data),
  );
  const text = insertBefore ? texts[0] : texts.at(-1);
  if (!text) return { parent: tab, target: tab, insertBefore: false };
  return {
    parent: tab,
    target: tab,
    insertBefore,
    caret: { node: text, offset: insertBefore ? 0 : text.length },
  };
}

/** Rows hold cells and lists hold rows; anything else goes into the cell or the row that was aimed at. */
export function keepStructureValid<P extends Partial<DropPlacement>>(
  placement: P | null,
  element: Element,
): P | DropPlacement | null {
  if (!placement?.parent || placement.caret) return placement;
  const { parent, target, insertBefore = false } = placement;
  const holds = (kind: string) => target?.closest(kind) ?? null;
  let holder: Element | null = null;
  if (CELL_ONLY_PARENTS.has(parent.localName) && !element.matches(TABLE_PARTS)) holder = holds('td, th');
  else if (ITEM_ONLY_PARENTS.has(parent.localName) && element.localName !== 'li') holder = holds('li');
  return holder ? placeInto(holder, insertBefore) : placement;
}

const TABLE_PARTS = 'tr, td, th, tbody, thead, tfoot, caption, colgroup, col';

function placeInto(holder: Element, insertBefore: boolean): DropPlacement {
  const children = authored(holder);
  const edge = insertBefore ? children[0] : children.at(-1);
  return edge
    ? { parent: holder, target: edge, insertBefore }
    : { parent: holder, target: holder, insertBefore: false };
}

function authored(el: Element): Element[] {
  return [...el.children].filter((child) => !isOverlayElement(child));
}
