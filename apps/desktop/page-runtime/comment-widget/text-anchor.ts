/**
 * Words that a comment is about. They are kept with a little of what stands before them, and found again by both: the
 * text around them may have changed, and the same words may stand there more than once.
 */

import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { CommentPlace } from './threads.ts';

/** `shown` is the text as it is to be read. Null when there is none, or when no element around it has an id. */
export function describeText(range: Range, shown = range.toString()): CommentPlace | null {
  const text = oneLine(shown);
  const ids = elementsIn(range).map(idOf);
  if (!text || !ids.length) return null;
  const before = range.cloneRange();
  before.setStart(holderOf(range.startContainer)!, 0);
  before.setEnd(range.startContainer, range.startOffset);
  return {
    anchorElementId: ids[0]!,
    anchorElementIds: ids.length > 1 ? ids : null,
    anchorMode: 'TEXT',
    anchorText: text.slice(0, TEXT_MAX),
    anchorLabel: null,
    anchorContext: { before: bare(before.toString()).slice(-CONTEXT) },
  };
}

/** The words of a place in the elements that hold them; null when they are not there any more. */
export function findText(elements: Element[], place: CommentPlace): Range | null {
  const wanted = bare(place.anchorText ?? '');
  const first = elements[0];
  if (!wanted || !first) return null;
  const { text, at } = readBare(elements);
  const before = wordsBefore(place);
  const places: number[] = [];
  for (let i = text.indexOf(wanted); i >= 0; i = text.indexOf(wanted, i + 1)) places.push(i);
  const best = places.reduce<number | null>(
    (found, i) =>
      found === null || sameEnd(text.slice(0, i), before) > sameEnd(text.slice(0, found), before) ? i : found,
    null,
  );
  if (best === null) return null;
  const range = first.ownerDocument.createRange();
  const start = at[best]!;
  const end = at[best + wanted.length - 1]!;
  range.setStart(start.node, start.offset);
  range.setEnd(end.node, end.offset + 1);
  return range;
}

export interface BareBlock {
  block: Element;
  text: string;
}

/** Read once for all places that are looked for: a book has thousands. */
export function bareBlocks(blocks: Iterable<Element>): BareBlock[] {
  return Array.from(blocks, (block) => ({ block, text: bare(block.textContent ?? '') }));
}

/**
 * The element that holds the words of a place now, when their line was parted, joined to another one or put somewhere else.
 * Null when they are gone, and when several places may be meant.
 */
export function findMoved(blocks: Iterable<BareBlock>, place: CommentPlace): Element | null {
  const wanted = bare(place.anchorText ?? '');
  const before = wordsBefore(place);
  let found: Element | null = null;
  if (!wanted) return null;
  for (const { block, text } of blocks) {
    for (let i = text.indexOf(wanted); i >= 0; i = text.indexOf(wanted, i + 1)) {
      const known = Math.min(i, before.length);
      const isSame = known === 0 || text.slice(i - known, i) === before.slice(-known);
      if (!isSame || known + wanted.length < TELLING) continue;
      if (found) return null;
      found = block;
    }
  }
  const words = found && findText([found], place);
  return words && holderOf(words.startContainer);
}

/** The page's text in a node: the element around it that has an id. */
export function holderOf(node: Node): Element | null {
  for (let at = node instanceof Element ? node : node.parentElement; at; at = at.parentElement) {
    if (at.hasAttribute(OVERLAY_ATTR)) return null;
    if (idOf(at)) return at;
  }
  return null;
}

export function idOf(el: Element): string {
  for (const name of ELEMENT_ID_ATTRS) {
    const id = el.getAttribute(name);
    if (id) return id;
  }
  return '';
}

const TEXT_MAX = 2000;
const CONTEXT = 40;
/** So many letters hardly stand somewhere else by chance. */
const TELLING = 8;

function wordsBefore({ anchorContext }: CommentPlace): string {
  return bare(String((anchorContext as { before?: unknown } | null)?.before ?? ''));
}

const ELEMENTS_MAX = 50;

/** The elements whose words the range holds: one, or those between its ends. */
function elementsIn(range: Range): Element[] {
  const start = holderOf(range.startContainer);
  const end = holderOf(range.endContainer);
  if (!start || !end) return [];
  if (start.contains(end)) return [start];
  if (end.contains(start)) return [end];
  const found = new Set<Element>();
  const texts = document.createTreeWalker(range.commonAncestorContainer, NodeFilter.SHOW_TEXT);
  while (texts.nextNode() && found.size < ELEMENTS_MAX) {
    const node = texts.currentNode as Text;
    if (!range.intersectsNode(node) || !/\S/.test(node.data)) continue;
    const holder = holderOf(node);
    if (holder) found.add(holder);
  }
  return [...found];
}

/** Without white space, which depends on how the page is written and laid out. */
function bare(text: string): string {
  return text.replace(/\s+/g, '');
}

function readBare(elements: Element[]): { text: string; at: { node: Text; offset: number }[] } {
  let text = '';
  const at: { node: Text; offset: number }[] = [];
  for (const el of elements) {
    const texts = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const node = texts.currentNode as Text;
      for (const { index } of node.data.matchAll(/\S/g)) at.push({ node, offset: index });
      text += bare(node.data);
    }
  }
  return { text, at };
}

/** How many characters two texts have in common at their ends. */
function sameEnd(a: string, b: string): number {
  let n = 0;
  while (n < a.length && n < b.length && a.at(-1 - n) === b.at(-1 - n)) n++;
  return n;
}
