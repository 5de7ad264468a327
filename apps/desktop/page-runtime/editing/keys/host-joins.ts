/**
 * Backspace and Delete where two blocks of a caret text host meet. An empty line goes and leaves its neighbour as it
 * is; a row first leaves its list, and a paragraph its indent; what can't be joined with words is selected, so that the
 * next press deletes it.
 */
import {
  COLUMNS_ATTR,
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  FOOTNOTE_NOTE_ATTR,
} from '#shared/documents/document-markup.ts';
import { isElementIdAttr } from '#shared/page/editor-marks.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { indentBlocksByMargin } from '../blocks/margin-indent.ts';
import {
  blankBesideCaret,
  caretAtBlockEnd,
  caretAtBlockStart,
  caretRightBefore,
} from '../caret/block-edges.ts';
import { selectOrDelete } from '../caret/caret-neighbours.ts';
import { isAuthored } from '../caret/line-at-caret.ts';
import { codeRootOf, codeText, placeAtCodeOffset } from '../code/code-text.ts';
import {
  isList,
  isRow,
  liftListItem,
  listsIn,
  outdentListItem,
  takeInListBelow,
  takeInRowsBelow,
} from '../lists/list-rows.ts';
import { mayJoinUnseen } from '../review/suggestion-typing.ts';
import { suggestingAs } from '../review/suggestions.ts';
import { BESIDE_TEXT, INNER_BLOCKS, isBlank, isTextLeafBlock } from '../session/text-hosts.ts';
import { besideTyping, typedByRuntime } from '../session/text-session.ts';
import { bareCaretIn, joinRows, nextAuthored, previousAuthored, SEEN } from './block-joins.ts';
import { removeEmptied } from './emptied-blocks.ts';
import { asParagraph, leaveQuote } from './line-splits.ts';

/** Answers whether the press was handled. A key that is held down stops at what isn't text. */
export function backspaceInHost(host: HTMLElement, isHeld = false): boolean {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || !block || block === host || !host.contains(block)) return false;
  if (!caretAtBlockStart(caret, block) || blankBesideCaret(caret, block, 'before')) return false;
  const part = partAround(block, host);
  const beginsPart = part !== null && caretAtBlockStart(caret, part);
  const row = block.closest('li');
  const isInRow = row && host.contains(row) && (!beginsPart || (row !== part && part.contains(row)));
  if (isInRow && caretAtBlockStart(caret, row)) {
    if (outdentListItem(row) || liftListItem(row)) typedByRuntime(host, 'formatOutdent');
    return true;
  }
  if (Number.parseFloat(block.style.marginLeft) > 0)
    return besideTyping(() => indentBlocksByMargin([block], 'outdent'));
  if (beginsPart) return isHeld || !isRemovable(part);
  const before = previousAuthored(block);
  if (block.localName === 'blockquote' || (/^h[1-6]$/.test(block.localName) && isBlank(block) && before)) {
    asParagraph(block);
    typedByRuntime(host, 'formatBlock');
    return true;
  }
  const quote = block.parentElement;
  if (!before && quote?.localName === 'blockquote' && quote !== host) {
    leaveQuote(block, quote, 'before');
    typedByRuntime(host, 'formatOutdent');
    return true;
  }
  let edge = block;
  while (!previousAuthored(edge) && isAmongLines(edge, host)) edge = edge.parentElement!;
  const above = previousAuthored(edge);
  // A first block has nothing before it; the browser would take the block itself away, or join it with the header.
  if (!above) return isAtEdge(edge, host, previousAuthored);
  return join(host, above, block, 'deleteContentBackward', isHeld);
}

export function deleteInHost(host: HTMLElement, isHeld = false): boolean {
  leaveJoinedLetter();
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || !block || block === host || !host.contains(block) || !isLine(block)) return false;
  const [below] = listsIn(block);
  if (below) return caretRightBefore(caret, below) && join(host, block, below, 'deleteContentForward', isHeld);
  if (!caretAtBlockEnd(caret, block) || blankBesideCaret(caret, block, 'behind')) return false;
  const part = partAround(block, host);
  if (part && caretAtBlockEnd(caret, part)) return true;
  let edge = block;
  while (!nextAuthored(edge) && (isRow(edge) || isRow(edge.parentElement) || isAmongLines(edge, host)))
    edge = edge.parentElement!;
  const after = nextAuthored(edge);
  if (!after) return isAtEdge(edge, host, nextAuthored);
  return join(host, block, after, 'deleteContentForward', isHeld);
}

/** In a quote, or a section in columns. */
function isAmongLines({ parentElement: holder }: Element, host: Element): boolean {
  return holder !== null && holder !== host && holdsLines(holder);
}

/** Nothing of the text stands on that side of a block. */
function isAtEdge(block: Element, host: Element, besideOf: (el: Element) => Element | null): boolean {
  for (let at: Element | null = block; at && at !== host; at = at.parentElement) if (besideOf(at)) return false;
  return true;
}

/** The cell, the note, or the header or footer in which a block stands: nothing in it joins with what is beside it. */
function partAround(block: Element, host: Element): Element | null {
  const part = block.closest(`td, th, [${FOOTNOTE_NOTE_ATTR}], ${BESIDE_TEXT}`);
  return part && host.contains(part) ? part : null;
}

/** A header or footer that holds nothing any more. */
function isRemovable(part: Element): boolean {
  return (
    part.matches(`[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`) && isBlank(part) && !part.querySelector(SEEN)
  );
}

/** Both may be lists, whose nearest row is meant, or hold lines as the text itself does: then the nearest of those. */
function join(
  host: HTMLElement,
  above: HTMLElement,
  below: HTMLElement,
  inputType: string,
  isHeld: boolean,
): boolean {
  const [before, after] = [nearestIn(above, -1), nearestIn(below, 0)];
  const into = isRow(before) ? before : lastLeaf(before);
  const block = firstLeaf(after);
  const gone = inputType === 'deleteContentBackward' ? before : after;
  const hasWords = into && block && !isBlank(into) && !isBlank(block) && !mayJoinUnseen(block, into);
  if (suggestingAs !== null && (hasWords || gone.localName === 'hr')) {
    // The lines stay apart, and whoever keeps the key pressed goes on striking beyond.
    if (hasWords) passEnd(into, block, inputType);
    return true;
  }
  if (gone.localName === 'hr') {
    gone.remove();
    typedByRuntime(host, inputType);
    return true;
  }
  if (!into || !block) {
    const line = gone === before ? after : before;
    if (gone.localName === 'pre') enterCode(host, gone, line, inputType);
    else if (gone.localName !== 'table') selectOrDelete(gone, isHeld);
    else if (!isHeld) enterTable(host, gone, line, inputType);
    return true;
  }
  if (isElementLockedByAI(into) || isElementLockedByAI(block)) return true;
  const selection = getSelection();
  const row = into.closest('li');
  const keepsRow = row !== null && (row === into || row !== block.closest('li'));
  if (isBlank(into) && !keepsRow && !into.querySelector(SEEN)) {
    const holder = into.parentElement;
    into.remove();
    removeEmptied(holder, host);
    selection?.collapse(block, 0);
  } else {
    const holder = block.parentElement;
    const meet = joinRows(into, block);
    removeEmptied(holder, host);
    if (isList(before)) {
      takeInRowsBelow(before);
      takeInListBelow(before);
    }
    selection?.collapse(meet.node, meet.offset);
  }
  typedByRuntime(host, inputType);
  return true;
}

function passEnd(into: HTMLElement, block: HTMLElement, inputType: string): void {
  const isBackwards = inputType === 'deleteContentBackward';
  const words = document.createRange();
  words.selectNodeContents(isBackwards ? into : block);
  // A row may have lists below its words.
  const [below] = isBackwards ? listsIn(into) : [];
  if (below) words.setEndBefore(below);
  words.collapse(!isBackwards);
  getSelection()?.collapse(words.startContainer, words.startOffset);
}

/** Words don't join code: the caret goes in, and an empty line that it leaves goes away. */
function enterCode(host: HTMLElement, code: HTMLElement, line: HTMLElement, inputType: string): void {
  const root = codeRootOf(code);
  const { node, offset } = placeAtCodeOffset(
    root,
    inputType === 'deleteContentBackward' ? codeText(root).length : 0,
  );
  getSelection()?.collapse(node, offset);
  if (!isEmptyParagraph(line)) return;
  line.remove();
  typedByRuntime(host, inputType);
}

/** Words stay beside a table. An empty line goes away, and the caret into the nearest cell. */
function enterTable(host: HTMLElement, table: HTMLElement, line: HTMLElement, inputType: string): void {
  const isBackwards = inputType === 'deleteContentBackward';
  const cell = [...table.querySelectorAll('td, th')].at(isBackwards ? -1 : 0);
  if (!cell || !isEmptyParagraph(line)) return;
  line.remove();
  getSelection()?.collapse(cell, isBackwards ? cell.childNodes.length : 0);
  typedByRuntime(host, inputType);
}

function isEmptyParagraph(line: Element): boolean {
  return line.localName === 'p' && isBlank(line) && !line.querySelector(SEEN);
}

/** A caret can be put inside an emoji of several parts; it is shown behind it. */
function leaveJoinedLetter(): void {
  const selection = getSelection();
  const text = selection?.anchorNode;
  if (!selection?.isCollapsed || !(text instanceof Text)) return;
  const letter = new Intl.Segmenter().segment(text.data).containing(selection.anchorOffset);
  if (letter && letter.index < selection.anchorOffset)
    selection.collapse(text, letter.index + letter.segment.length);
}

/** A block of words; a row may have lists below its words. */
function isLine(el: HTMLElement): boolean {
  if (!isRow(el)) return isTextLeafBlock(el);
  return [...el.children].every((child) => isList(child) || !child.matches(INNER_BLOCKS));
}

/**
 * What a quote of several lines, a section in columns or a row with a picture below its words begins or ends with; any other block is
 * meant itself.
 */
function nearestIn(el: HTMLElement, end: 0 | -1): HTMLElement {
  const holder = isList(el) ? [...el.querySelectorAll('li')].at(end) : holdsLines(el) ? el : null;
  if (!holder || isJoinable(holder)) return el;
  const inner = [...holder.childNodes].filter(isAuthored).at(end);
  return inner instanceof HTMLElement ? nearestIn(inner, end) : holder;
}

/** A division without a look of its own isn't seen, so nobody means it. */
function holdsLines(el: Element): boolean {
  return el.matches(HOLDS_LINES) || (el.localName === 'div' && el.getAttributeNames().every(isElementIdAttr));
}

const HOLDS_LINES = `:is(blockquote, dl, [${COLUMNS_ATTR}]):not([contenteditable="false"], [data-lx-object])`;

function lastLeaf(el: HTMLElement): HTMLElement | null {
  if (el.localName !== 'ul' && el.localName !== 'ol') return isJoinable(el) ? el : null;
  const rows = el.querySelectorAll<HTMLElement>('li');
  const last = rows[rows.length - 1];
  return last && isJoinable(last) ? last : null;
}

function firstLeaf(el: HTMLElement): HTMLElement | null {
  if (el.localName !== 'ul' && el.localName !== 'ol') return isJoinable(el) ? el : null;
  const first = el.querySelector<HTMLElement>('li');
  return first && isJoinable(first) ? first : null;
}

function isJoinable(el: HTMLElement): boolean {
  return isLine(el) && !el.matches('[contenteditable="false"], [data-lx-object], pre');
}
