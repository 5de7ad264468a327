/**
 * Backspace and Delete where two blocks of a caret text host meet. An empty line goes and leaves its neighbour as it
 * is; a row first leaves its list; what can't be joined with words is selected, so that the next press deletes it.
 */
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { caretAtBlockEnd, caretAtBlockStart } from '../caret/block-edges.ts';
import { isRow, liftListItem, outdentListItem } from '../lists/list-rows.ts';
import { isBlank, isTextLeafBlock } from '../session/text-hosts.ts';
import { typedByRuntime } from '../session/text-session.ts';
import { removeEmptied } from './block-deletes.ts';
import { bareCaretIn, cellAround, joinBlocks, nextAuthored, previousAuthored } from './block-joins.ts';
import { asParagraph } from './line-splits.ts';

/** Answers whether the press was handled. */
export function backspaceInHost(host: HTMLElement): boolean {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || !block || block === host || !host.contains(block)) return false;
  if (!caretAtBlockStart(caret, block)) return false;
  const cell = cellAround(block);
  if (cell && host.contains(cell) && caretAtBlockStart(caret, cell)) return true;
  const row = block.closest('li');
  if (row && host.contains(row) && caretAtBlockStart(caret, row)) {
    if (outdentListItem(row) || liftListItem(row)) typedByRuntime(host, 'formatOutdent');
    return true;
  }
  const before = previousAuthored(block);
  if (block.localName === 'blockquote' || (/^h[1-6]$/.test(block.localName) && isBlank(block) && before)) {
    asParagraph(block);
    typedByRuntime(host, 'formatBlock');
    return true;
  }
  // A first block has nothing before it; the browser would take the block itself away.
  if (!before) return block.parentElement === host;
  return join(host, before, block, 'deleteContentBackward');
}

export function deleteInHost(host: HTMLElement): boolean {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || !block || block === host || !host.contains(block) || !isTextLeafBlock(block)) return false;
  if (!caretAtBlockEnd(caret, block)) return false;
  const cell = cellAround(block);
  if (cell && host.contains(cell) && caretAtBlockEnd(caret, cell)) return true;
  const edge = isRow(block) && !nextAuthored(block) ? (block.parentElement as HTMLElement) : block;
  const after = nextAuthored(edge);
  if (!after) return edge.parentElement === host;
  return join(host, block, after, 'deleteContentForward');
}

/** Both may be lists, whose nearest row is meant. */
function join(host: HTMLElement, before: HTMLElement, after: HTMLElement, inputType: string): boolean {
  const into = lastLeaf(before);
  const block = firstLeaf(after);
  const gone = inputType === 'deleteContentBackward' ? before : after;
  if (gone.localName === 'hr') {
    gone.remove();
    typedByRuntime(host, inputType);
    return true;
  }
  if (!into || !block) {
    if (gone.localName === 'table') return true;
    selectElementForEdit(gone);
    return true;
  }
  if (isElementLockedByAI(into) || isElementLockedByAI(block)) return true;
  const selection = getSelection();
  if (isBlank(into) && !isRow(into)) {
    into.remove();
    selection?.collapse(block, 0);
  } else {
    const holder = block.parentElement;
    const meet = joinBlocks(into, block);
    removeEmptied(holder, host);
    selection?.collapse(meet.node, meet.offset);
  }
  typedByRuntime(host, inputType);
  return true;
}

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
  return isTextLeafBlock(el) && !el.matches('[contenteditable="false"], [data-lx-object], pre');
}
