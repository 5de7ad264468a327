/**
 * The editable text of a page in one string, with a mark between its blocks, and the way back from a stretch of it to the
 * text node that holds it. Words in chips can be read there, but a stretch with them leads nowhere.
 */

import { TOC_ATTR } from '#shared/documents/document-markup.ts';
import { CHIP } from '#shared/documents/dom/chips.ts';
import type { Place } from '#shared/documents/linked/places.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { isInline } from '../../core/hover/text-block.ts';
import { NOT_WRITTEN } from './linkable-text.ts';

export interface FlatText {
  text: string;
  /** The place in its text node; null for a stretch that no single free text node holds. */
  find(place: Place): (Place & { node: Text }) | null;
}

export function flatText(root: Element, isEditable: (node: Node) => boolean): FlatText {
  const nodes: { start: number; node: Text }[] = [];
  const pieces: string[] = [];
  const blockOf = rememberedBlocks(root);
  let length = 0;
  let block: Element | null = null;
  const add = (piece: string) => {
    pieces.push(piece);
    length += piece.length;
  };
  const breakBlock = () => {
    if (length && pieces.at(-1) !== BLOCK_BREAK) add(BLOCK_BREAK);
  };
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const parent = node.parentElement;
    const chip = parent?.closest(CHIP);
    if (!parent || (chip ?? parent).closest(NO_LINK) || !isEditable(node)) {
      breakBlock();
      block = null;
      continue;
    }
    const own = blockOf(parent);
    if (own !== block) breakBlock();
    block = own;
    if (!chip && node.length) nodes.push({ start: length, node });
    if (node.length) add(node.data.replace(/[\t\n\r\f]/g, ' '));
  }
  return {
    text: pieces.join(''),
    find({ at, len }) {
      const { node, start } = nodes[firstWhere(nodes, (one) => one.start > at) - 1] ?? { start: 0 };
      return node && at + len <= start + node.length ? { node, at: at - start, len } : null;
    },
  };
}

/** No text holds it, so that nothing is found across the end of a block. */
const BLOCK_BREAK = '\u2029';
const NO_LINK = `${NOT_WRITTEN}, [${TOC_ATTR}], pre, code, button, select, svg, math`;

/** Looking up whether an element stands in a line costs a style each time. */
function rememberedBlocks(root: Element): (el: Element) => Element {
  const known = new Map<Element, Element>();
  const blockOf = (el: Element): Element => {
    const block =
      known.get(el) ?? (el !== root && isInline(el) ? blockOf(elementOf(el.parentNode) ?? root) : el);
    known.set(el, block);
    return block;
  };
  return blockOf;
}
