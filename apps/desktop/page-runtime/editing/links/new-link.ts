/** Makes links of words. No letter is cut in two, no link lies in another, and the text stays what it was. */
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { dedupeElementIds } from '../../core/identity/element-ids.ts';
import { documentEditor } from '../paragraphs/document-editor.ts';
import { textNodesIn } from '../words/word-range.ts';
import { __stampLinkAttrs } from './link-look.ts';

/** The words that a range covers in one block, without the spaces around them. */
export interface BlockWords {
  block: HTMLElement;
  first: Text;
  from: number;
  last: Text;
  to: number;
}

export function wordsPerBlock(range: Range): BlockWords[] {
  const found: BlockWords[] = [];
  for (const text of textNodesIn(range)) {
    const from = text === range.startContainer ? range.startOffset : 0;
    const to = text === range.endContainer ? range.endOffset : text.length;
    const block = documentEditor.blockOf(text);
    if (to <= from || !block) continue;
    const words = found.at(-1);
    if (words?.block === block) Object.assign(words, { last: text, to });
    else found.push({ block, first: text, from, last: text, to });
  }
  return found.map(withoutOuterSpaces).filter(({ first, from, last, to }) => first !== last || from < to);
}

/** Makes one link in each block. Words inside a link give that one the address. Answers the last link. */
export function linkEach(
  blocks: readonly BlockWords[],
  href: string,
  newTab?: boolean,
): HTMLAnchorElement | null {
  let last: HTMLAnchorElement | null = null;
  // One range serves all: each one that is alive slows the page's changes down.
  const words = document.createRange();
  for (const { first, from, last: end, to } of blocks) {
    words.setStart(first, from);
    words.setEnd(end, to);
    const around = linkAround(words.commonAncestorContainer);
    if (around) __stampLinkAttrs(around, href, newTab);
    last = around ?? __wrapRangeInAnchor(words, href, newTab) ?? last;
  }
  return last;
}

/** Whether a new link is meant for the range, and not for all of the host or for a link that is there. */
export function __isUsablePartialRange(range: Range | null, host: Element): boolean {
  try {
    if (!range || range.collapsed) return false;
    const common = range.commonAncestorContainer;
    if (!document.body.contains(common) || !host.contains(common)) return false;
    if (linkAround(range.startContainer) || linkAround(range.endContainer)) return false;
    const words = range.toString().trim();
    return words !== '' && words !== host.textContent.trim();
  } catch {
    return false;
  }
}

/** Widens a range whose ends lie inside a letter: an emoji of several signs, a letter with its marks. */
export function __snapRangeOffGraphemeSplit(range: Range): void {
  try {
    const { startContainer: first, startOffset, endContainer: last, endOffset } = range;
    if (first instanceof Text) range.setStart(first, letterEdge(first.data, startOffset, -1));
    if (last instanceof Text) range.setEnd(last, letterEdge(last.data, endOffset, 1));
  } catch {
    // The range stays as it was.
  }
}

/** Null when no link could be made; the page is as it was then. */
export function __wrapRangeInAnchor(range: Range, href: string, newTab?: boolean): HTMLAnchorElement | null {
  const common = range.commonAncestorContainer;
  const host = elementOf(common) ?? document.body;
  const text = host.textContent;
  const markup = host.innerHTML;
  __snapRangeOffGraphemeSplit(range);
  if (range.collapsed) return null;
  takeWholeElements(range);
  const link = document.createElement('a');
  try {
    try {
      range.surroundContents(link);
    } catch {
      link.append(range.extractContents());
      range.insertNode(link);
      // An element that was split has two halves with one id.
      dedupeElementIds(link);
    }
  } catch {
    return null;
  }
  if (host.textContent !== text) {
    host.innerHTML = markup;
    return null;
  }
  for (const beside of [link.previousSibling, link.nextSibling]) {
    if (beside instanceof Text && !beside.length) beside.remove();
  }
  for (const inner of link.querySelectorAll('a')) inner.replaceWith(...inner.childNodes);
  __stampLinkAttrs(link, href, newTab);
  return link;
}

export function linkAround(node: Node | null): HTMLAnchorElement | null {
  return elementOf(node)?.closest<HTMLAnchorElement>('a[href]') ?? null;
}

/** A double click often takes the space behind a word along. */
function withoutOuterSpaces(words: BlockWords): BlockWords {
  const { first, last } = words;
  let { from, to } = words;
  while (from < (first === last ? to : first.length) && /\s/.test(first.data[from]!)) from++;
  while (to > (first === last ? from : 0) && /\s/.test(last.data[to - 1]!)) to--;
  return { ...words, from, to };
}

const STEPS = 64;
const JOINER = 0x200d;

/** Moves an offset out of a letter, backwards or forwards. */
function letterEdge(text: string, offset: number, direction: -1 | 1): number {
  let at = offset;
  for (let step = 0; step < STEPS && at > 0 && at < text.length; step++) {
    const before = text.charCodeAt(at - 1);
    if (isHigh(before) && isLow(text.charCodeAt(at))) {
      at += direction;
      continue;
    }
    const next = text.codePointAt(at)!;
    if (!joins(next) && before !== JOINER) break;
    if (direction > 0) at += next > 0xffff ? 2 : 1;
    else at -= isLow(before) && isHigh(text.charCodeAt(at - 2)) ? 2 : 1;
  }
  return at;
}

/** Signs that belong to the one before them. A flag is made of two of the last kind. */
function joins(codePoint: number): boolean {
  return (
    codePoint === JOINER ||
    (codePoint >= 0xfe00 && codePoint <= 0xfe0f) ||
    (codePoint >= 0x300 && codePoint <= 0x36f) ||
    codePoint === 0x20e3 ||
    (codePoint >= 0x1f3fb && codePoint <= 0x1f3ff) ||
    (codePoint >= 0x1f1e6 && codePoint <= 0x1f1ff)
  );
}

function isHigh(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdbff;
}

function isLow(unit: number): boolean {
  return unit >= 0xdc00 && unit <= 0xdfff;
}

/** An element whose words are all in the range is taken whole, so that it is neither split nor left behind empty. */
function takeWholeElements(range: Range): void {
  const common = range.commonAncestorContainer;
  for (let node = range.startContainer; node !== common; node = range.startContainer) {
    if (range.startOffset === 0) range.setStartBefore(node as ChildNode);
    else if (range.startOffset === lengthOf(node)) range.setStartAfter(node as ChildNode);
    else break;
  }
  for (let node = range.endContainer; node !== common; node = range.endContainer) {
    if (range.endOffset === lengthOf(node)) range.setEndAfter(node as ChildNode);
    else if (range.endOffset === 0) range.setEndBefore(node as ChildNode);
    else break;
  }
}

function lengthOf(node: Node): number {
  return node instanceof CharacterData ? node.length : node.childNodes.length;
}
