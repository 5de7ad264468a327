/**
 * Puts pasted blocks where the caret stands. Text joins the line that it comes into: the first paragraph goes on where
 * the caret was, and what stood behind the caret goes on after the last. Everything else keeps its own block, rows of a
 * list stay in their list, and an empty line gives way to what is pasted.
 */
import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import { isElementIdAttr } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { retag } from '../blocks/block-type.ts';
import { lineBehind } from '../caret/landing-caret.ts';
import { giveCaretLine } from '../caret/line-at-caret.ts';
import { deleteAcrossBlocks } from '../keys/block-deletes.ts';
import { wordsUnderTheirId } from '../keys/block-joins.ts';
import { watchWrappers } from '../keys/emptied-blocks.ts';
import { isList, isRow } from '../lists/list-rows.ts';
import { strike } from '../review/suggestion-edits.ts';
import { reportSuggestionsSoon, suggestingAs } from '../review/suggestions.ts';
import { DOC_TAB, INNER_BLOCKS, isBlank, isCaretTextHost } from '../session/text-hosts.ts';
import { healSplitBlockIds } from '../session/typed-ids.ts';
import { easeSpaceBefore } from '../session/typed-spaces.ts';
import { isFollowed } from './cut-lines.ts';
import { wrapLooseLines } from './foreign-markup.ts';

export interface CaretPlace {
  node: Node;
  offset: number;
}

/** Takes away what is selected, or strikes it, and answers where the caret stands then, which is in a line. */
export function clearSelected(selection: Selection, host: HTMLElement): Range {
  if (suggestingAs !== null && host.matches(DOC_TAB)) strikeSelected(selection, suggestingAs);
  else if (!selection.isCollapsed && !(isCaretTextHost(host) && deleteAcrossBlocks(host))) {
    selection.getRangeAt(0).deleteContents();
  }
  if (isCaretTextHost(host)) giveCaretLine(host);
  return selection.getRangeAt(0);
}

function strikeSelected(selection: Selection, by: string): void {
  if (selection.isCollapsed) return;
  const { caret } = strike(selection.getRangeAt(0), by, false);
  // A chip can't be struck, and nothing goes into it.
  if (caret && !elementOf(caret.node)?.closest(WHOLE)) selection.collapse(caret.node, caret.offset);
  else selection.collapseToEnd();
  reportSuggestionsSoon();
}

/** What stands in the fragment as blocks; loose words get a paragraph. Null when it is all one line of text. */
export function blocksOf(fragment: DocumentFragment): HTMLElement[] | null {
  if (!fragment.querySelector(INNER_BLOCKS) && !fragment.querySelector('li, tr')) return null;
  wrapLooseLines(fragment);
  const blocks = [...fragment.children] as HTMLElement[];
  for (const block of blocks) {
    for (const each of [
      block,
      ...block.querySelectorAll<HTMLElement>('p, li, td, th, h1, h2, h3, h4, h5, h6'),
    ]) {
      if (each.matches(LINES) && !hasContent(each) && !each.querySelector('br')) {
        each.replaceChildren(each.ownerDocument.createElement('br'));
      }
    }
  }
  return blocks;
}

/**
 * What is pasted: whole lines of a page of ours, behind which the words behind the caret keep a line of their own; words of ours, which can
 * begin in the middle of a line; a `part`, which goes back to where it was cut, up to the middle of a line; or anything else.
 */
export type PastedKind = 'lines' | 'words' | 'part' | 'other';

/** Puts the blocks at the range, which lies in `destination`, and the caret behind them. */
export function pasteBlocksAtSelection(
  selection: Selection,
  range: Range,
  blocks: readonly HTMLElement[],
  destination: HTMLElement,
  kind: PastedKind = 'other',
): CaretPlace | null {
  const caret = insertBlocks(range, blocks, destination, kind);
  if (caret) selection.collapse(caret.node, caret.offset);
  return caret;
}

/** Puts nodes of a line at the range, and answers where they end. */
export function insertInline(range: Range, content: DocumentFragment): CaretPlace | null {
  const place = elementOf(range.startContainer);
  // Bold words that come back into bold ones are bold already.
  for (const mark of content.querySelectorAll('strong, em, b, i, u, s'))
    if (place?.closest(mark.localName) && mark.getAttributeNames().every(isElementIdAttr) && !isFollowed(mark))
      mark.replaceWith(...mark.childNodes);
  const last = content.lastChild;
  if (!last) return null;
  const filler = place && isBlank(place) && !hasContent(place) ? place.querySelector('br') : null;
  const link = content.querySelector('a') && place?.closest('a');
  if (link) {
    // No link stands in another: the one around the caret ends here and goes on behind what is pasted.
    const rest = link.cloneNode(false) as Element;
    forgetIdentity(rest);
    rest.append(takeBehind(range, link));
    link.after(content, ...(hasContent(rest) ? [rest] : []));
    if (!hasContent(link)) link.remove();
  } else {
    const first = content.firstChild!;
    range.insertNode(content);
    if (/^\S/.test(first.textContent ?? '')) easeSpaceBefore(first);
  }
  filler?.remove();
  return endOf(last);
}

export function asListItem(doc: Document, node: Node): HTMLLIElement {
  if (node instanceof HTMLLIElement) return node;
  const item = doc.createElement('li');
  if (node instanceof HTMLElement && isLine(node)) {
    const id = getElementId(node);
    if (id) item.setAttribute(ELEMENT_ID_ATTR, id);
    item.append(...node.childNodes);
  } else item.append(node);
  return item;
}

/** Blocks that are one line of text, whatever kind of line. */
const LINES = 'p, h1, h2, h3, h4, h5, h6, div, li, blockquote, address, dt, dd, td, th, figcaption';
/** Blocks that are never taken apart; what is pasted goes inside. */
const KEPT_WHOLE =
  'td, th, caption, figcaption, summary, dt, dd, section, article, div, aside, main, header, footer, [data-lx-fn-note]';

function isLine(block: Element): boolean {
  return block.matches(LINES) && !block.matches(WHOLE) && !block.querySelector(INNER_BLOCKS);
}

/** Equations and other objects, whatever element they are. */
const WHOLE = '[data-lx-equation], [data-lx-object], [contenteditable="false"]';

function hasContent(node: ParentNode & Node): boolean {
  return (
    !isBlank(node) || node.querySelector('img, svg, video, audio, iframe, hr, math, [data-lx-object]') !== null
  );
}

function insertBlocks(
  range: Range,
  given: readonly HTMLElement[],
  destination: HTMLElement,
  kind: PastedKind,
): CaretPlace | null {
  const ended = isRow(destination) && !given.every(isRowLike) ? endedList(destination) : null;
  if (ended) {
    // An empty list was a place to write in, and an empty last entry ends its list, as with Enter. What is no list has no use for them.
    const line = destination.ownerDocument.createElement('p');
    ended.after(line);
    const list = destination.parentElement!;
    (hasContent(list) ? destination : list).remove();
    range.setStart(line, 0);
    range.collapse(true);
    return insertBlocks(range, given, line, kind);
  }
  const inList = isRow(destination);
  const blocks = inList ? given.flatMap((block) => rowsOf(block)) : [...given];
  if (!blocks.length) return null;
  if (destination.matches(KEPT_WHOLE) || isCaretTextHost(destination))
    return insertInside(range, blocks, destination);

  const behind = takeBehind(range, destination);
  const hasTextBefore = hasContent(destination);
  const hasTextBehind = hasContent(behind) || (inList && behind.querySelector('ul, ol') !== null);
  const isAlone = blocks.length === 1;
  const endsLine = kind === 'lines';
  // Half a heading that was cut goes back to its other half.
  const mayJoin = kind === 'words' || kind === 'part' ? ['p', destination.localName] : ['p'];
  const joins = (block: HTMLElement | undefined): block is HTMLElement =>
    block !== undefined && isLine(block) && (inList || isAlone || mayJoin.includes(block.localName));

  if (!hasTextBefore && !hasTextBehind) {
    destination.after(...blocks);
    handOver(destination, blocks[0]!);
    destination.remove();
    return caretBehind(blocks.at(-1)!);
  }
  if (!hasTextBefore) {
    const last = !endsLine && joins(blocks.at(-1)) ? blocks.pop()! : null;
    const meets = last?.lastChild;
    destination.replaceChildren(...(last ? wordsOf(last) : []), ...behind.childNodes);
    destination.before(...blocks);
    return meets ? endOf(meets) : { node: destination, offset: 0 };
  }
  let last = destination;
  let meets: ChildNode | null = null;
  if (joins(blocks[0])) {
    if (destination.lastChild?.nodeName === 'BR') destination.lastChild.remove();
    const first = blocks.shift()!;
    meets = first.lastChild;
    destination.append(...wordsOf(first));
  }
  destination.after(...blocks);
  if (blocks.length) last = blocks.at(-1)!;
  if (!hasTextBehind) return last === destination && meets ? endOf(meets) : caretBehind(last);
  // The other half of the line that was cut last goes back to it, whatever line that is.
  const parted = kind === 'part' && last !== destination ? lastLineIn(last) : null;
  if (parted) {
    meets = parted.lastChild;
    parted.append(...behind.childNodes);
    goOnWithList(last);
    return meets && endOf(meets);
  }
  if (!endsLine && (last === destination ? meets : joins(last))) {
    meets = last === destination ? meets : last.lastChild;
    // Half a text is no translation any more. Rows below a row are texts of their own.
    const isParted = [...behind.childNodes].some((node) => !isList(node as Element) && !isBlank(node));
    if (last !== destination && isParted)
      for (const name of [PAIR_ATTR, PAIR_LANGUAGE_ATTR]) destination.removeAttribute(name);
    last.append(...behind.childNodes);
    return meets && endOf(meets);
  }
  const rest = destination.cloneNode(false) as HTMLElement;
  forgetIdentity(rest);
  rest.append(...behind.childNodes);
  // A line that is parted is one task and one translation still, as after Enter.
  destination.after(rest);
  healSplitBlockIds([rest]);
  last.after(rest);
  return { node: rest, offset: 0 };
}

/** The outermost list that ends with this empty row, or that has nothing but empty ones. */
function endedList(row: Element): Element | null {
  let list = row.parentElement;
  if (!list || hasContent(row)) return null;
  const isInner = isRow(list.parentElement) || isList(list.parentElement);
  if (!isInner && !hasContent(list)) return list;
  let last = row;
  while (list && !last.nextElementSibling) {
    const outer: Element | null = list.parentElement;
    // Lists of Word files stand right in others.
    if (!isRow(outer) && !isList(outer)) return list;
    if (list.nextElementSibling) return null;
    last = isRow(outer) ? outer : list;
    list = last.parentElement;
  }
  return null;
}

/** What a pasted line brings into another one. */
function wordsOf(line: Element): Node[] {
  return isFollowed(line) && !isBlank(line) ? [wordsUnderTheirId(line)] : [...line.childNodes];
}

function isRowLike(block: Element): boolean {
  return block.matches('p, ul, ol, li');
}

function rowsOf(block: HTMLElement): HTMLElement[] {
  return isList(block) ? ([...block.children] as HTMLElement[]) : [asListItem(block.ownerDocument, block)];
}

/**
 * Puts the blocks into an element that stays one. Where only words may stand, and in cells for as long as words are all
 * there is, several lines are parted by line breaks.
 */
export function insertInside(
  range: Range,
  blocks: readonly HTMLElement[],
  destination: HTMLElement,
): CaretPlace | null {
  const content = document.createDocumentFragment();
  const isHost = isCaretTextHost(destination);
  const holdsBlocks = destination.matches(KEPT_WHOLE) || destination.matches('li, blockquote');
  const takesBlocks = (isHost || holdsBlocks) && !destination.matches('p, h1, h2, h3, h4, h5, h6');
  if (!takesBlocks || (!isHost && blocks.every(isLine))) {
    for (const [index, line] of blocks.flatMap(linesIn).entries()) {
      if (index) content.append(document.createElement('br'));
      if (hasContent(line)) content.append(...wordsOf(line));
    }
    return insertInline(range, content);
  }
  content.append(...blocks);
  if (isHost || range.startContainer === destination) {
    if (destination.childNodes.length === 1 && destination.firstChild?.nodeName === 'BR')
      destination.replaceChildren();
    range.insertNode(content);
  } else {
    // Marks around the caret end before the blocks and go on behind them.
    const behind = takeBehind(range, destination);
    destination.append(content, ...(hasContent(behind) ? behind.childNodes : []));
  }
  return caretBehind(blocks.at(-1)!);
}

/** The lines of text in a block, or the one that it is itself. */
export function linesIn(block: HTMLElement): HTMLElement[] {
  if (isLine(block)) return [block];
  // Code has lines of its own.
  if (block.localName === 'pre') return [retag(block, 'p')!];
  for (const line of block.querySelectorAll<HTMLElement>('pre, caption')) retag(line, 'p');
  for (const row of [...block.querySelectorAll('tr')].reverse()) row.replaceWith(...lineOfRow(row));
  // Words can stand beside inner blocks, as those of a row above the rows below it.
  for (const each of [block, ...block.querySelectorAll<HTMLElement>(LINES)])
    if (each.matches(LINES) && !each.matches(WHOLE) && !isLine(each)) wrapLooseLines(each);
  return [...block.querySelectorAll<HTMLElement>(LINES)].filter(isLine);
}

/** What belongs together in a table stays in one line; an empty row is none. */
function lineOfRow(row: HTMLTableRowElement): HTMLElement[] {
  const line = row.ownerDocument.createElement('p');
  for (const words of [...row.cells].flatMap(linesIn).filter(hasContent)) {
    if (line.hasChildNodes()) line.append(' ');
    line.append(...words.childNodes);
  }
  for (const br of line.querySelectorAll('br')) br.replaceWith(' ');
  return line.hasChildNodes() ? [line] : [];
}

/** Cuts out what stands behind the range in the block. Marks around the caret are then there twice, but not their ids. */
function takeBehind(range: Range, block: Element): DocumentFragment {
  const rest = document.createRange();
  rest.setStart(range.startContainer, range.startOffset);
  rest.setEnd(block, block.childNodes.length);
  const dropEmptied = watchWrappers(block);
  const behind = rest.extractContents();
  for (let copy = behind.firstChild; copy instanceof Element; copy = copy.firstChild) forgetIdentity(copy);
  dropEmptied(block);
  dropEmptied(behind);
  return behind;
}

function forgetIdentity(copy: Element): void {
  copy.removeAttribute('id');
  removeElementIds(copy);
}

/** What takes the place of an empty line is that line for whoever knows it by its id. */
function handOver(line: HTMLElement, block: HTMLElement): void {
  const id = getElementId(line);
  if (id && !getElementId(block)) block.setAttribute(ELEMENT_ID_ATTR, id);
  if (line.id && !block.id) block.id = line.id;
  line.removeAttribute('id');
}

function lastLineIn(block: Element): Element | null {
  let last = block;
  while (!isLine(last) && (isList(last) || last.matches('li, blockquote')) && last.lastElementChild) {
    last = last.lastElementChild;
  }
  return isLine(last) ? last : null;
}

/** The rows that were below the last one are right behind it. */
function goOnWithList(list: Element): void {
  const next = list.nextElementSibling;
  if (!isList(list) || next?.localName !== list.localName) return;
  next.prepend(...list.children);
  list.remove();
}

function caretBehind(block: HTMLElement): CaretPlace {
  const last = lastLineIn(block);
  if (last) return endOf(last.lastChild ?? last);
  if (!isRow(block)) return { node: lineBehind(block), offset: 0 };
  const row = asListItem(block.ownerDocument, block.ownerDocument.createElement('br'));
  block.after(row);
  return { node: row, offset: 0 };
}

/** Right behind a node; in a text at its end, so that what is typed next belongs to it. */
function endOf(node: Node): CaretPlace {
  if (node instanceof Text) return { node, offset: node.length };
  if (
    node instanceof Element &&
    node.localName !== 'br' &&
    node.lastChild &&
    !node.matches('[contenteditable="false"], svg')
  )
    return endOf(node.lastChild);
  const parent = node.parentNode;
  if (!parent) return { node, offset: 0 };
  const index = [...parent.childNodes].indexOf(node as ChildNode);
  return { node: parent, offset: node.nodeName === 'BR' && !node.nextSibling ? index : index + 1 };
}
