/** Puts a table, a divider or a picture into the page as a block of its own, behind the one that the person is at. */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { clearInsertCaret } from '../caret/insert-caret.ts';
import { bestInsertCaretRange } from '../caret/insert-caret-place.ts';
import { insertsOutOfSight, placeOnCoordinatePage, recordInsertedElement } from '../caret/inserted-blocks.ts';
import { isEmptyLine, lineBehind, revealInserted } from '../caret/landing-caret.ts';
import { placeInText } from '../caret/place-in-text.ts';
import { noteWriting } from '../caret/writing-on.ts';
import { nextAuthored } from '../keys/block-joins.ts';
import { editingElement } from '../session/editing-state.ts';
import { caretContextFor, DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping, changeAsStep, startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { formatSelection } from '../toolbar/format-command.ts';
import { queryFormattingState } from '../toolbar/formatting-report.ts';
import { blockAnchorFor, buildPageDivider, buildPageTable, placeAfterBlock } from './page-table.ts';

/** "insertTable" takes its rows and columns as "4x2"; any other command makes a divider. */
export function insertPageBlock({ command, value = '' }: ToolbarAction): void {
  if (blockedByReadOnly()) return;
  const size = /^\s*(\d+)\s*[x×]\s*(\d+)\s*$/i.exec(value);
  const block =
    command === 'insertTable'
      ? buildPageTable(document, ...((size?.slice(1).map(Number) ?? []) as [number?, number?]))
      : buildPageDivider(document);
  insertBlock(block, command);
  enter(block);
  queryFormattingState();
}

/** In a text with lines the rule is one of them. Elsewhere it stands beside what is written or selected, never in its place. */
export function insertRule(action: ToolbarAction): void {
  if (!editingElement) documents.armDocumentWritingSurface();
  // Beside a selected object of a document, nothing is open that would take the rule down.
  const text = document.querySelector(DOC_TAB)
    ? editingElement
    : caretContextFor(editingElement ?? selectedElement)?.container;
  if (text && text.localName !== 'table') formatSelection(action);
  else insertPageBlock(action);
}

/** Places the block as one undo step; `placed` is part of it. */
export function insertBlock(block: HTMLElement, label: string, placed: () => void = () => {}): void {
  if (insertsOutOfSight()) {
    besideTyping(() => {
      placeOnCoordinatePage(block);
      placed();
      recordInsertedElement(block, { inPlace: true });
    });
    return;
  }
  const start = startingPoint();
  if (openTextFor(start)) {
    changeAsStep(label, () => {
      placePageBlock(block, start);
      placed();
      takeEmptyLine(block, start);
      if (!nextAuthored(block)) lineBehind(block);
    });
  } else {
    const noteInserted = noteWriting();
    stopTextEditing();
    if (placeOnCoordinatePage(block)) revealInserted(block);
    else placePageBlock(block, start);
    placed();
    recordInsertedElement(block);
    noteInserted(block);
  }
  clearInsertCaret();
}

/** The open text that a new block joins. Null where it comes beside it: a table on a slide is open itself, and takes no block. */
export function openTextFor(start: Node | null): HTMLElement | null {
  const host = editingElement && isCaretTextHost(editingElement) ? editingElement : null;
  if (!host || (start && !host.contains(start))) return null;
  return blockAnchorFor(placeInText(start), isOverlayElement) === host ? null : host;
}

/** Places the block and shows it. The caller records it. */
export function placePageBlock(block: HTMLElement, start: Node | null = startingPoint()): void {
  const page = document.querySelector<HTMLElement>('[data-lx-doc-tab], main') ?? document.body;
  placeAfterBlock(block, blockAnchorFor(placeInText(start), isOverlayElement), page);
  revealInserted(block);
}

/** The block takes the place of the empty line that it was put behind. */
export function takeEmptyLine(block: HTMLElement, start: Node | null): void {
  const line = block.previousElementSibling;
  if (line?.localName === 'p' && line.contains(start) && isEmptyLine(line)) line.remove();
}

/** The selected element, else where the person writes or last wrote, else what they look at. */
export function startingPoint(): Node | null {
  if (selectedElement?.isConnected && selectedElement !== document.body && !isCaretTextHost(selectedElement)) {
    return selectedElement;
  }
  const range = bestInsertCaretRange();
  const caret = range && nodeBefore(range);
  if (editingElement) {
    const places = [caret, endOfSelection()];
    return places.find((node) => node && editingElement!.contains(node)) ?? editingElement;
  }
  if (caret?.isConnected) return caret;
  return (
    document.elementsFromPoint(innerWidth / 2, innerHeight * 0.4).find((el) => !isOverlayElement(el)) ?? null
  );
}

function endOfSelection(): Node | null {
  const selection = getSelection();
  const end = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  end?.collapse();
  return end && nodeBefore(end);
}

/** Between two blocks, the first of them. */
function nodeBefore({ startContainer, startOffset }: Range): Node {
  return startContainer.childNodes[startOffset - 1] ?? startContainer;
}

function enter(block: HTMLElement): void {
  const cell = block.querySelector<HTMLElement>('th, td');
  try {
    if (!cell) {
      selectElementForEdit(block);
      return;
    }
    deselectElement();
    const host = caretContextFor(cell)?.container ?? cell;
    startTextEditing(host, { keepCaret: true });
    if (host.isContentEditable) {
      writeAt(host);
      getSelection()?.collapse(cell, 0);
    }
  } catch {
    // The block stands; a press opens it.
  }
}
