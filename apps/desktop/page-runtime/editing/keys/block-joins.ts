/**
 * Joining and splitting blocks. The browser's own joins keep the old look of the words that move, as styles on every
 * piece of them; here they take on the look of the block that they come into, and keep their ids.
 */
import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { isCommented } from '../../core/comments/comment-marks.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { cleanEditorChromeFrom, stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushUndo } from '../../core/operations/record-edit.ts';
import { sendReorderContentChanged } from '../../core/operations/report-reorder.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { blankBesideCaret, caretAtBlockStart } from '../caret/block-edges.ts';
import { codeContent, codeLines, codeRootOf, placeAtCodeOffset } from '../code/code-text.ts';
import { isRow, liftListItem, listsIn, outdentListItem } from '../lists/list-rows.ts';
import { editingElement, setEditingOriginalHTML } from '../session/editing-state.ts';
import { typing } from '../session/live-typing.ts';
import {
  BESIDE_TEXT,
  caretContextFor,
  INNER_BLOCKS,
  isBlank,
  isCaretTextHost,
  isTextLeafBlock,
} from '../session/text-hosts.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { healSplitBlockIds } from '../session/typed-ids.ts';
import { watchWrappers } from './emptied-blocks.ts';

/** Whether our code may split or join this block of a free page. */
export function blockSplitAllowed(block: HTMLElement): boolean {
  const parent = block.parentElement;
  if (!parent || !isTextLeafBlock(block) || isCaretTextHost(block) || isOverlayElement(parent)) return false;
  if (block.localName === 'li' && (parent.localName === 'ul' || parent.localName === 'ol')) return true;
  if (['td', 'th', 'caption', 'figcaption', 'summary'].includes(block.localName)) return false;
  return !canvas.contractProfileFor(block) && !canvas.coordinateOwnerFor(block);
}

/**
 * Moves all of a block to the end of the one before it and removes it. Answers where the two meet. Lists and other
 * blocks inside can't stand in a line of text; they come right behind it.
 */
export function joinBlocks(into: HTMLElement, block: HTMLElement): { node: Node; offset: number } {
  if (into.localName === 'pre') return joinCode(into, block);
  const last = into.lastChild;
  if (last?.nodeName === 'BR') last.remove();
  const end = into.lastChild;
  const meet =
    end instanceof Text ? { node: end, offset: end.length } : { node: into, offset: into.childNodes.length };
  if (isBlank(block)) dropOnlyBreak(block);
  const blocks =
    into.localName === 'li' ? [] : [...block.children].filter((child) => child.matches(INNER_BLOCKS));
  into.after(...blocks);
  if (/\S$/.test(into.textContent)) easeFirstSpace(block);
  if (block.hasAttribute(PAIR_ATTR) && !isBlank(block)) partFromTranslation(into);
  if (isCommented(block) && !isBlank(block)) into.append(wordsUnderTheirId(block));
  else into.append(...block.childNodes);
  block.remove();
  if (!into.firstChild) into.append(document.createElement('br'));
  return meet;
}

/** An empty line has one to be open. Behind a bold word, it stands in an element that is bold, too. */
function dropOnlyBreak(line: Element): void {
  const [lineBreak, another] = line.querySelectorAll('br');
  if (!lineBreak || another) return;
  const dropEmptied = watchWrappers(line);
  lineBreak.remove();
  dropEmptied(line);
}

/** What the joined words say stands in the other language already: following both, that would say it twice. */
function partFromTranslation(into: Element): void {
  for (const name of [PAIR_ATTR, PAIR_LANGUAGE_ATTR]) into.removeAttribute(name);
}

/** A comment finds its words by the id of what holds them. */
export function wordsUnderTheirId(block: Element): Element {
  const words = document.createElement('span');
  words.setAttribute(ELEMENT_ID_ATTR, getElementId(block)!);
  words.append(...block.childNodes);
  return words;
}

/**
 * The same where either may be a row with lists below its words. Only the words move: the rows below the joined one stay
 * below it when it was a neighbour, and else take its place.
 */
export function joinRows(into: HTMLElement, block: HTMLElement): { node: Node; offset: number } {
  if (previousAuthored(block) !== into || !isRow(into)) {
    for (const list of listsIn(block)) {
      block.after(...list.children);
      list.remove();
    }
  }
  const own = listsIn(into);
  for (const list of own) list.remove();
  const meet = joinBlocks(into, block);
  into.append(...own.filter((list) => list.firstElementChild));
  return meet;
}

/** Code holds nothing but text, and what is suggested in it. */
function joinCode(into: HTMLElement, block: HTMLElement): { node: Node; offset: number } {
  const root = codeRootOf(into);
  const code = codeLines(root);
  const { length } = code.textContent;
  code.append(codeContent(codeRootOf(block)));
  code.normalize();
  root.replaceChildren(code);
  block.remove();
  return placeAtCodeOffset(root, length);
}

/** Backspace at the start of a block of a free page: one undo step for the parent. */
export function mergeTextBlockBackwards(block: HTMLElement): boolean {
  const parent = block.parentElement;
  const into = previousAuthored(block);
  const caret = bareCaretIn(block);
  if (!parent || !caret || !blockSplitAllowed(block) || !caretAtBlockStart(caret, block)) return false;
  if (blankBesideCaret(caret, block, 'before') || !isTextLeafBlock(into) || isElementLockedByAI(into))
    return false;
  try {
    typing?.commit();
    changeStructure(parent, () => {
      if (editingElement === block) {
        setEditingOriginalHTML(block.outerHTML);
        stopTextEditing();
      }
      const meet = joinBlocks(into, block);
      deselectElement();
      startTextEditing(into);
      getSelection()?.collapse(meet.node, meet.offset);
    });
    return true;
  } catch {
    return false;
  }
}

/** Enter in a block of a free page: what stands behind the caret becomes a block of its own, which is edited next. */
export function splitTextBlock(block: HTMLElement): boolean {
  const parent = block.parentElement;
  const selection = getSelection();
  const maySplit = blockSplitAllowed(block) || isOnlyLineOfBox(block);
  if (!parent || !selection?.rangeCount || !maySplit || isDrawnAsBox(block)) return false;
  typing?.commit();
  if (isRow(block) && isBlank(block) && !block.querySelector(SEEN)) return leaveList(block);
  changeStructure(parent, () => {
    selection.deleteFromDocument();
    const next = splitOff(block, selection.getRangeAt(0));
    if (editingElement === block) {
      setEditingOriginalHTML(block.outerHTML);
      stopTextEditing();
    }
    startTextEditing(canvas.deckTextBodyFor(next));
    selection.collapse(next, 0);
  });
  return true;
}

/** An empty row moves one level out, and from the outermost it becomes a paragraph. */
function leaveList(row: HTMLElement): boolean {
  const holder = row.parentElement!.parentElement!;
  changeStructure(holder.localName === 'li' ? holder.parentElement! : holder, () => {
    if (editingElement === row) {
      setEditingOriginalHTML(row.outerHTML);
      stopTextEditing();
    }
    const line = outdentListItem(row) ? row : liftListItem(row);
    if (!line) return;
    startTextEditing(line);
    getSelection()?.collapse(line, 0);
  });
  return true;
}

/** The first paragraph of a slide's text box is open alone; from the second on the whole box is written in. */
function isOnlyLineOfBox(block: HTMLElement): boolean {
  return block.localName === 'p' && isTextLeafBlock(block) && caretContextFor(block.parentElement) !== null;
}

/** A card, a tile, a label in a row: another one beside it is not what Enter means there. */
function isDrawnAsBox(block: HTMLElement): boolean {
  if (block.localName !== 'div') return false;
  const { borderTopStyle, backgroundColor, boxShadow } = getComputedStyle(block);
  const isFilled = !/^(transparent|rgba\(.*, 0\))$/.test(backgroundColor);
  const inRow = /flex|grid/.test(getComputedStyle(block.parentElement!).display);
  return inRow || isFilled || borderTopStyle !== 'none' || boxShadow !== 'none';
}

/**
 * Moves what stands behind a place in a block into a new block like it, which comes right behind. What follows the end of a
 * heading is a paragraph. Where nothing stands before the place, an empty block comes before this one, so that links and
 * comments still lead to the words. Answers the block that begins there.
 */
export function splitOff(block: HTMLElement, { startContainer, startOffset }: Range): HTMLElement {
  const rest = document.createRange();
  rest.setStart(startContainer, startOffset);
  rest.setEnd(block, block.childNodes.length);
  const isEmpty = (part: ParentNode & Node) => !/\S/.test(part.textContent ?? '') && !part.querySelector(SEEN);
  const above = document.createRange();
  above.setStart(block, 0);
  above.setEnd(startContainer, startOffset);
  if (isEmpty(above.cloneContents()) && !isEmpty(rest.cloneContents())) {
    const line = block.cloneNode(false) as HTMLElement;
    cleanEditorChromeFrom(line);
    above.deleteContents();
    line.append(document.createElement('br'));
    block.before(line);
    healSplitBlockIds([line]);
    return block;
  }
  const words = rest.extractContents();
  const endsHeading = /^h[1-6]$/.test(block.localName) && isEmpty(words);
  const next = endsHeading ? document.createElement('p') : (block.cloneNode(false) as HTMLElement);
  cleanEditorChromeFrom(next);
  next.append(words);
  for (const each of [block, next]) {
    if (isEmpty(each) && !each.querySelector('br')) each.replaceChildren(document.createElement('br'));
  }
  block.after(next);
  holdFirstSpace(next);
  healSplitBlockIds([next, ...next.querySelectorAll('*')]);
  return next;
}

/** The browser shows no plain space at the start of a line, and drops it with the first letter that is typed in front of it. */
export function holdFirstSpace(line: Element): void {
  const first = spaceAtStart(line);
  // A wide one, and any that holds its place already, is shown there.
  const [plain] = /^[ \t\n\r\f]+/.exec(first?.spaces ?? '') ?? [];
  if (plain && !/^(?:pre|break)/.test(getComputedStyle(line).whiteSpace))
    first!.text.replaceData(0, plain.length, NO_BREAK);
}

/** Between words it is a plain one again. */
function easeFirstSpace(line: Element): void {
  const first = spaceAtStart(line);
  if (first?.spaces === NO_BREAK) first.text.replaceData(0, 1, ' ');
}

const NO_BREAK = '\u00A0';

/** What stands in front of the words of a line; null for one that begins with them, or has none. */
function spaceAtStart(line: Element): { text: Text; spaces: string } | null {
  const nodes = document.createTreeWalker(line);
  let text = nodes.nextNode();
  while (text?.hasChildNodes() || (text instanceof Text && !text.length)) text = nodes.nextNode();
  const [spaces] = (text instanceof Text && /^\s+/.exec(text.data)) || [];
  if (!spaces) return null;
  const { nextSibling: next } = text as Text;
  const isWord = next instanceof Element && !next.matches(`br, ${INNER_BLOCKS}`);
  return isWord || spaces.length < (text as Text).length ? { text: text as Text, spaces } : null;
}

/** The caret, when it stands in the block and nothing is selected. */
export function bareCaretIn(block: Element): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount || !selection.isCollapsed) return null;
  const caret = selection.getRangeAt(0);
  return block.contains(caret.startContainer) ? caret : null;
}

export function previousAuthored(el: Element): HTMLElement | null {
  let before = el.previousElementSibling;
  while (before && isPassedOver(before)) before = before.previousElementSibling;
  return before as HTMLElement | null;
}

export function nextAuthored(el: Element): HTMLElement | null {
  let after = el.nextElementSibling;
  while (after && isPassedOver(after)) after = after.nextElementSibling;
  return after as HTMLElement | null;
}

export function cellAround(node: Node | null): HTMLTableCellElement | null {
  const el = node instanceof Element ? node : node?.parentElement;
  return el?.closest<HTMLTableCellElement>('td, th') ?? null;
}

/** What is seen without words. */
export const SEEN = 'img, svg, video, audio, canvas, iframe, input, [contenteditable="false"], sup[data-lx-fn]';

/** Runs a change of a parent's children as one undo step of the parent. */
function changeStructure(parent: Element, change: () => void): void {
  const elementSelector = buildCssSelector(parent);
  const before = parent.innerHTML;
  change();
  const inner = (html: string) => `<PARENT_INNER>${stripTransientEditorChrome(html)}`;
  pushUndo({ elementSelector, previousHTML: inner(before), newHTML: inner(parent.innerHTML) });
  sendReorderContentChanged(parent, before);
}

function isPassedOver(el: Element): boolean {
  return isOverlayElement(el) || el.matches(`script, style, ${BESIDE_TEXT}`);
}
