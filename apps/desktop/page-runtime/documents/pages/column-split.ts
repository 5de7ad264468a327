/**
 * A column section that crosses the end of a page. Its columns fill what is left of the page; the blocks that don't fit
 * stand in a continuation behind it, which is never saved: before anything but typing, and before markup leaves the
 * frame, the parts are joined again.
 */
import { COL_SPLIT_ATTR, COLUMNS_ATTR } from '#shared/documents/document-markup.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS, quotedForSelector } from '#shared/page/element-id.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';

/** Fills the section's columns up to a height, and answers the new continuation; null when it is not split. */
export function splitColumnSection(section: HTMLElement, availableH: number): HTMLElement | null {
  if (availableH <= LOWEST_PART_PX) return null;
  const id = section.getAttribute(COL_SPLIT_ATTR) ?? getOrAssignElementId(section);
  section.setAttribute(OWN_STYLE_ATTR, section.getAttribute('style') ?? '');
  section.style.height = `${Math.floor(availableH)}px`;
  section.style.columnFill = 'auto';
  const { right } = section.getBoundingClientRect();
  const blocks = [...section.children].filter((el) => !isOverlayElement(el));
  let over = blocks.findIndex((el) => {
    const box = el.getBoundingClientRect();
    const isTorn = el.getClientRects().length > 1 && getComputedStyle(el).breakInside === 'avoid';
    return isTorn || box.left > right - 1 || box.right > right + 1;
  });
  // Headings go along with what they are about.
  while (over > 0 && /^h[1-6]$/.test(blocks[over - 1]!.localName)) over--;
  if (over < 1) {
    freeHeight(section);
    return null;
  }
  const rest = document.createElement('div');
  for (const { name, value } of section.attributes) {
    if (name !== 'id' && name !== 'style' && name !== OWN_STYLE_ATTR && !IDS.includes(name))
      rest.setAttribute(name, value);
  }
  rest.setAttribute(COL_SPLIT_ATTR, id);
  const all = [...section.childNodes];
  section.after(rest);
  keepingSelection(() => rest.append(...all.slice(all.indexOf(blocks[over]!))));
  return rest;
}

/**
 * Puts the blocks of continuations back into the sections that they were split from, with the selection where it was.
 * Answers whether there were any.
 */
export function joinColumnParts(within: ParentNode = document): boolean {
  const parts = [...within.querySelectorAll<HTMLElement>(`[${COL_SPLIT_ATTR}]`)];
  if (parts.length) {
    keepingSelection(() => {
      for (const part of parts) {
        try {
          joinPart(part, within);
        } catch {
          // The other parts are joined all the same.
        }
      }
    });
  }
  for (const section of within.querySelectorAll<HTMLElement>(`[${OWN_STYLE_ATTR}]`)) freeHeight(section);
  return parts.length > 0;
}

/** Below this, no line of a column would fit. */
const LOWEST_PART_PX = 40;
/** The inline style that the author gave a section which has a height for now. */
const OWN_STYLE_ATTR = 'data-lxp-own-style';
const IDS: readonly string[] = ELEMENT_ID_ATTRS;

function joinPart(part: HTMLElement, within: ParentNode): void {
  const id = quotedForSelector(part.getAttribute(COL_SPLIT_ATTR)!);
  const section = within.querySelector(`[${COLUMNS_ATTR}][${ELEMENT_ID_ATTR}=${id}]`);
  if (section) section.append(...part.childNodes);
  else part.before(...part.childNodes);
  part.remove();
}

function freeHeight(section: HTMLElement): void {
  const own = section.getAttribute(OWN_STYLE_ATTR);
  if (own) section.setAttribute('style', own);
  else section.removeAttribute('style');
  section.removeAttribute(OWN_STYLE_ATTR);
}

/** Moves nodes, which would lose the ends of the selection that lie in them. */
export function keepingSelection(move: () => void): void {
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = getSelection() ?? {};
  const anchor = anchorNode && placeAfterMoves(anchorNode, anchorOffset);
  const focus = focusNode && placeAfterMoves(focusNode, focusOffset);
  move();
  if (!anchorNode?.isConnected || !focusNode?.isConnected) return;
  const [from, to] = [anchor!(), focus!()];
  const now = getSelection()!;
  const isKept =
    now.anchorNode === from[0] &&
    now.anchorOffset === from[1] &&
    now.focusNode === to[0] &&
    now.focusOffset === to[1];
  if (!isKept) now.setBaseAndExtent(...from, ...to);
}

/** A place between blocks is told by the one behind it. */
function placeAfterMoves(node: Node, offset: number): () => [node: Node, offset: number] {
  const next = node.childNodes[offset];
  return () => {
    if (next?.parentNode?.isConnected) return [next.parentNode, [...next.parentNode.childNodes].indexOf(next)];
    return [node, Math.min(offset, node instanceof CharacterData ? node.length : node.childNodes.length)];
  };
}
