/** Commands for whole blocks: their type, checklists, and how far they are indented. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { commitMultiEdit } from '../../core/multi-selection/multi-edit.ts';
import { reportMultiApplyOutcome } from '../../core/multi-selection/multi-format.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { resolveBlockTypeTarget, resolveDesiredBlockTag, retag } from '../blocks/block-type.ts';
import { indentBlocksByMargin } from '../blocks/margin-indent.ts';
import { blocksForTargetedCommand, isLine, selectedBlocks, selectedLines } from '../blocks/selected-blocks.ts';
import { openAtInsertCaret } from '../caret/insert-caret.ts';
import { mergeBlocksIntoCode } from '../code/code-block.ts';
import { codeOffset, codeRootOf, placeAtCodeOffset } from '../code/code-text.ts';
import { SEEN } from '../keys/block-joins.ts';
import { chosenRows } from '../lists/list-rows.ts';
import { toggleChecklist } from '../lists/list-toggle.ts';
import { changeListedLines } from '../lists/listed-line.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping, changeAsStep, startTextEditing, stopTextEditing } from '../session/text-session.ts';
import type { ToolbarCommands } from './dispatcher.ts';
import { formatSelection } from './format-command.ts';
import { queryFormattingState } from './formatting-report.ts';

export const BLOCK_COMMANDS: ToolbarCommands = {
  setBlockType,
  insertChecklist: () => {
    if (blockedByReadOnly()) return;
    openAtInsertCaret();
    inHostOrWhole('insertChecklist', () => toggleChecklist());
  },
  indent: changeIndent,
  outdent: changeIndent,
};

const STYLES = ['title', 'subtitle'];

/** A title and a subtitle are paragraphs with a style of that name. */
function setBlockType(action: ToolbarAction): void {
  if (!action.target) openAtInsertCaret();
  const wanted = (action.value ?? '').toLowerCase();
  const style = STYLES.includes(wanted) ? wanted : null;
  const chosen = blocksForTargetedCommand(action, getSelection()?.isCollapsed === false).filter(isLine);
  // Code is text alone: pictures and footnotes would be gone.
  const targetOf = (block: HTMLElement) => {
    const target = resolveBlockTypeTarget(block);
    return wanted === 'pre' && target?.querySelector(SEEN) ? null : target;
  };
  const targets = [...new Set(chosen.map(targetOf))].filter((block) => block !== null);
  const tag = resolveDesiredBlockTag(style ? 'p' : wanted, targets);
  if (!tag || blockedByReadOnly()) return;
  // A table, a picture or a card is selected.
  const isNone = !chosen.length && selectedElement !== null;
  const skipped = isNone ? 1 : chosen.filter((block) => !targetOf(block)).length;
  reportMultiApplyOutcome(targets.length, skipped, i18n('multiFormat.blockNeedsText'));
  if (!targets.length) return;
  const convert = (block: HTMLElement): HTMLElement => {
    const el = keepingPlaceInText(block, () => retag(block, tag) ?? block);
    if (style) el.setAttribute('data-lx-style', style);
    else el.removeAttribute('data-lx-style');
    return el;
  };
  if (editingElement && isCaretTextHost(editingElement)) {
    changeAsStep('setBlockType', () => {
      const code = tag === 'pre' ? mergeBlocksIntoCode(targets) : null;
      if (code) getSelection()?.selectAllChildren(codeRootOf(code));
      else targets.forEach(convert);
    });
  } else {
    convertOnPage(targets, convert);
  }
  queryFormattingState();
}

/** On a free page a block itself may be open for typing; its successor is opened in its place. */
function convertOnPage(blocks: readonly HTMLElement[], convert: (block: HTMLElement) => HTMLElement): void {
  const open = blocks.find((block) => block === editingElement);
  const caret = open ? placeInText(open) : null;
  if (open) stopTextEditing();
  const ops: UndoEntry[] = [];
  const made = blocks.map((block) => {
    const before = block.outerHTML;
    const el = convert(block);
    if (el.outerHTML !== before) {
      ops.push(buildElementReplaceOp(el, keepLeadingLineFeeds(before), 'setBlockType'));
    }
    return el;
  });
  commitMultiEdit(ops, 'setBlockType', made);
  const next = open && made[blocks.indexOf(open)];
  if (!next) return;
  startTextEditing(next);
  caret?.(next);
}

/** Rows of lists move by a level, other blocks by their margin. */
function changeIndent(action: ToolbarAction): void {
  if (blockedByReadOnly()) return;
  const direction = action.command === 'outdent' ? 'outdent' : 'indent';
  const blocks = selectedBlocks();
  if (!chosenRows().length && besideTyping(() => indentBlocksByMargin(blocks, direction)))
    queryFormattingState();
  else formatSelection(action);
}

/** In a text host the blocks that changed are recorded; elsewhere the element around them is. */
function inHostOrWhole(label: string, change: () => void): void {
  if (editingElement && isCaretTextHost(editingElement)) {
    changeAsStep(label, change);
  } else {
    const lines = selectedLines();
    if (!lines.length) return;
    changeListedLines(label, lines, change);
  }
  queryFormattingState();
}

function keepingPlaceInText(block: HTMLElement, change: () => HTMLElement): HTMLElement {
  const place = placeInText(block);
  const el = change();
  if (el !== block) place?.(el);
  return el;
}

/** Where the selection stands in the block's text, to be set again in the block that takes its place. */
function placeInText(block: HTMLElement): ((el: HTMLElement) => void) | null {
  const selection = getSelection();
  if (!selection?.rangeCount) return null;
  // Of a whole book that is selected, only two blocks hold an end.
  if (![selection.anchorNode, selection.focusNode].some((end) => block.contains(end))) return null;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const ends = [
    { node: startContainer, offset: startOffset },
    { node: endContainer, offset: endOffset },
  ].map((end) => ({
    ...end,
    inText: block.contains(end.node) ? codeOffset(block, end.node, end.offset) : null,
  }));
  if (ends.every(({ inText }) => inText === null)) return null;
  return (el) => {
    const [start, end] = ends.map((each) => (each.inText === null ? each : placeAtCodeOffset(el, each.inText)));
    selection.setBaseAndExtent(start!.node, start!.offset, end!.node, end!.offset);
  };
}
