/** Code blocks in the page: their keys and pastes, and how several blocks become one. */

import { SUGGESTED } from '#shared/documents/suggestion-marks.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { besideIt, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { nextAuthored, previousAuthored, SEEN } from '../keys/block-joins.ts';
import { asParagraph } from '../keys/line-splits.ts';
import { leaveSuggestion } from '../review/beside-suggestions.ts';
import { suggestInstead } from '../review/suggestion-typing.ts';
import { reportSuggestionsSoon, suggestingAs } from '../review/suggestions.ts';
import { BESIDE_TEXT, isBlank } from '../session/text-hosts.ts';
import { sharedEnds } from '../session/text-offsets.ts';
import { typedByRuntime } from '../session/text-session.ts';
import { type CodeEdit, closerInCode, enterInCode, pasteInCode, tabInCode } from './code-keys.ts';
import { codeLines, codeOffset, codeRootOf, codeText, placeAtCodeOffset } from './code-text.ts';

interface CodeSelection {
  block: HTMLElement;
  text: string;
  start: number;
  end: number;
}

/** The code block that holds the whole selection, or null. */
export function selectionIn(host: HTMLElement): CodeSelection | null {
  const selection = getSelection();
  if (!selection?.rangeCount) return null;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const block = blockAround(startContainer, host);
  if (!block || block !== blockAround(endContainer, host)) return null;
  const root = codeRootOf(block);
  if (!root.contains(startContainer)) return null;
  const ends = [codeOffset(root, startContainer, startOffset), codeOffset(root, endContainer, endOffset)];
  return { block, text: codeText(root), start: Math.min(...ends), end: Math.max(...ends) };
}

/** Answers whether the press belonged to a code block and was handled. */
export function handleCodeBlockKey(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.isComposing) return false;
  const command = event.ctrlKey || event.metaKey;
  const selectsAll = command && !event.shiftKey && !event.altKey && commandLetter(event) === 'a';
  // Also the keys that delete a word.
  const deletes = event.key === 'Backspace' || event.key === 'Delete';
  const leaves = !event.shiftKey && /^Arrow(Up|Down)$/.test(event.key);
  const isOurs =
    selectsAll || deletes || (!command && !event.altKey && (leaves || /^([})\]]|Enter|Tab)$/.test(event.key)));
  const code = isOurs ? selectionIn(host) : null;
  if (!code) return false;
  const { block, text, start, end } = code;
  if (deletes) return keepsApart(code, event.key, host);
  if (leaves) return leavesText(code, event.key === 'ArrowUp', host);
  if (selectsAll) {
    if (text && start === 0 && end === text.length) return false;
    getSelection()?.selectAllChildren(codeRootOf(block));
    return true;
  }
  if (event.key === 'Enter') {
    const edit = enterInCode(text, start, end);
    write(block, edit);
    if (edit.exit) leave(block);
    typedByRuntime(host, 'insertLineBreak');
    return true;
  }
  const edit =
    event.key === 'Tab'
      ? tabInCode(text, start, end, event.shiftKey)
      : closerInCode(text, start, end, event.key);
  if (!edit) return false;
  write(block, edit);
  typedByRuntime(host, 'insertText');
  return true;
}

/** Only plain text goes into code. */
export function handleCodeBlockPaste(event: ClipboardEvent, host: HTMLElement | null): boolean {
  const code = host && selectionIn(host);
  if (!code) return false;
  event.preventDefault();
  event.stopImmediatePropagation();
  const pasted = event.clipboardData?.getData('text/plain') ?? '';
  if (!pasted) return true;
  write(code.block, pasteInCode(code.text, code.start, code.end, pasted));
  typedByRuntime(host, 'insertFromPaste');
  return true;
}

/** One code block in place of neighbouring blocks; null when they are not neighbours. The caller records the change. */
export function mergeBlocksIntoCode(blocks: readonly HTMLElement[]): HTMLElement | null {
  const ordered = [...blocks].sort((a, b) =>
    a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  );
  const first = ordered[0];
  if (!first || ordered.length < 2 || ordered.some((block) => block.parentNode !== first.parentNode))
    return null;
  for (const [index, block] of ordered.slice(0, -1).entries()) {
    let next = block.nextSibling;
    while (next && next !== ordered[index + 1]) {
      if (!isOverlayElement(next) && !(next instanceof Text && !next.data.trim())) return null;
      next = next.nextSibling;
    }
    if (!next) return null;
  }
  const code = document.createElement('code');
  for (const [index, block] of ordered.entries()) code.append(index ? '\n' : '', codeLines(codeRootOf(block)));
  code.normalize();
  const merged = document.createElement('pre');
  merged.append(code);
  first.before(merged);
  for (const block of ordered) block.remove();
  return merged;
}

/**
 * At the edges of code, the browser would join a line of it with the text beside it. An empty line there goes, and code
 * without a letter becomes a paragraph.
 */
function keepsApart({ block, text, start, end }: CodeSelection, key: string, host: HTMLElement): boolean {
  const back = key === 'Backspace';
  // The last break only holds the last line open.
  const isAtEdge = back ? start === 0 : /^\n?$/.test(text.slice(start));
  if (host === block || start !== end || !isAtEdge) return false;
  const beside = back ? previousAuthored(block) : nextAuthored(block);
  const isEmptied = back && !text.trim();
  if (
    suggestingAs !== null ||
    (!isEmptied && !(beside?.localName === 'p' && isBlank(beside) && !beside.querySelector(SEEN)))
  )
    return true;
  if (isEmptied) asParagraph(block);
  else beside!.remove();
  typedByRuntime(host, back ? 'deleteContentBackward' : 'deleteContentForward');
  return true;
}

function blockAround(node: Node, host: HTMLElement): HTMLElement | null {
  const el = node instanceof Element ? node : node.parentElement;
  const block = el?.closest<HTMLElement>('pre');
  return block && host.contains(block) ? block : null;
}

function write(block: HTMLElement, { text, start, end }: CodeEdit): void {
  const root = codeRootOf(block);
  if (suggestingAs !== null) {
    suggestInCode(suggestingAs, root, text, start);
    return;
  }
  let moved = 0;
  if (root.querySelector(SUGGESTED)) moved = writeBesideMarks(root, text);
  else root.replaceChildren(new Text(text));
  const ends = [start, end].map((offset) => placeAtCodeOffset(root, Math.min(offset + moved, text.length)));
  getSelection()?.setBaseAndExtent(ends[0]!.node, ends[0]!.offset, ends[1]!.node, ends[1]!.offset);
}

/** What others suggest in the code stays a suggestion. Answers how much further on the first change stands: it leaves struck words. */
function writeBesideMarks(root: Element, text: string): number {
  let moved = 0;
  for (const change of differences(codeText(root), text)) {
    const stretch = stretchOf(root, change);
    stretch.deleteContents();
    leaveSuggestion(stretch);
    moved = codeOffset(root, stretch.startContainer, stretch.startOffset) - change.from;
    stretch.insertNode(new Text(change.text));
  }
  for (const mark of root.querySelectorAll(SUGGESTED)) if (!mark.textContent) mark.remove();
  root.normalize();
  return moved;
}

/** The code keeps its marks; only what differs is struck and written. */
function suggestInCode(by: string, root: Element, text: string, caret: number): void {
  const was = codeText(root);
  const changes = differences(was, text);
  for (const change of changes) suggestInstead(by, stretchOf(root, change), change.text);
  const selection = getSelection()!;
  const [last] = changes;
  if (changes.length > 1) {
    // Whoever moves several lines may move them on.
    const behind = was.length - last!.to;
    const from = placeAtCodeOffset(root, changes.at(-1)!.from);
    const to = placeAtCodeOffset(root, codeText(root).length - behind);
    selection.setBaseAndExtent(from.node, from.offset, to.node, to.offset);
  } else if (last) {
    // A break may follow that only holds the new line open.
    const back = last.from + last.text.length - caret;
    if (back > 0 && selection.anchorOffset >= back)
      selection.collapse(selection.anchorNode, selection.anchorOffset - back);
  }
  reportSuggestionsSoon();
}

/** `text` takes the place of what stood from one offset of the code to another. */
interface Difference {
  from: number;
  to: number;
  text: string;
}

/** The last one comes first, so that the offsets of the others hold. Lines that move in or out keep what stands in them. */
function differences(was: string, now: string): Difference[] {
  const [old, written] = [was.split('\n'), now.split('\n')];
  if (old.length !== written.length) return [differenceAt(0, was, now)];
  let next = 0;
  const found = old.flatMap((line, index) => {
    const at = next;
    next += line.length + 1;
    return line === written[index] ? [] : differenceAt(at, line, written[index]!);
  });
  return found.reverse();
}

function differenceAt(at: number, was: string, now: string): Difference {
  const { start, end } = sharedEnds(was, now);
  return { from: at + start, to: at + was.length - end, text: now.slice(start, now.length - end) };
}

function stretchOf(root: Element, { from, to }: Pick<Difference, 'from' | 'to'>): Range {
  const [start, end] = [from, to].map((offset) => placeAtCodeOffset(root, offset));
  const stretch = document.createRange();
  stretch.setStart(start!.node, start!.offset);
  stretch.setEnd(end!.node, end!.offset);
  return stretch;
}

/** Where a document begins or ends with code, the arrows lead to a new line beside it. */
function leavesText({ block, text, start, end }: CodeSelection, up: boolean, host: HTMLElement): boolean {
  const beside = up ? previousAuthored(block) : nextAuthored(block);
  const onTheWay = up ? text.slice(0, start) : text.slice(end).replace(/\n$/, '');
  const isEdge = block.parentElement === host && (!beside || beside.matches(BESIDE_TEXT));
  if (start !== end || !isEdge || onTheWay.includes('\n')) return false;
  // A long line may stand there as several. Where one of them begins, the caret stands before its first letter.
  const isInLine = /./.test(text.charAt(start));
  const [from, to] = up ? [0, isInLine ? start + 1 : start] : [start, start + onTheWay.length];
  const way = stretchOf(codeRootOf(block), { from, to });
  const [first] = way.getClientRects();
  if (first && way.getBoundingClientRect().height > 1.5 * first.height) return false;
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  if (up) block.before(line);
  else block.after(line);
  getSelection()?.collapse(line, 0);
  typedByRuntime(host, 'insertParagraph');
  return true;
}

/** Into the empty paragraph behind the block, or a new one. */
function leave(block: HTMLElement): void {
  let next = besideIt(block, 'nextElementSibling');
  if (next?.localName !== 'p' || !isBlank(next)) {
    next = document.createElement('p');
    next.append(document.createElement('br'));
    block.after(next);
  }
  getSelection()?.collapse(next, 0);
}
