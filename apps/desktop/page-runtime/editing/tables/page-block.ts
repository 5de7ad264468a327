/** Puts a table, a divider or a picture into the page as a block of its own, behind the one that the person is at. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { pushElementInsert } from '../../core/operations/record-edit.ts';
import {
  deselectElement,
  selectElementForEdit,
  selectedElement,
} from '../../core/selection/element-selection.ts';
import { revealInserted, writableBlockAfter } from '../caret/landing-caret.ts';
import { editingElement, savedCaretRange } from '../session/editing-state.ts';
import { caretContextFor, isCaretTextHost } from '../session/text-hosts.ts';
import { changeAsStep, startTextEditing, stopTextEditing } from '../session/text-session.ts';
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
  const start = startingPoint();
  const host = editingElement && isCaretTextHost(editingElement) ? editingElement : null;
  if (host && (!start || host.contains(start))) {
    changeAsStep(command, () => {
      placePageBlock(block, start);
      if (!block.nextElementSibling) writableBlockAfter(block);
    });
  } else {
    stopTextEditing();
    placePageBlock(block, start);
    const parent = block.parentElement!;
    pushElementInsert(parent, authoredChildren(parent).indexOf(block), block.outerHTML);
    sendContentChanged(buildCssSelector(block), { elements: [block] });
  }
  enter(block);
  queryFormattingState();
}

/** Places the block and shows it. The caller records it. */
export function placePageBlock(block: HTMLElement, start: Node | null = startingPoint()): void {
  const page = document.querySelector<HTMLElement>('[data-lx-doc-tab], main') ?? document.body;
  placeAfterBlock(block, blockAnchorFor(start, isOverlayElement), page);
  revealInserted(block);
}

/** The selected element, else where the person writes or last wrote, else what they look at. */
function startingPoint(): Node | null {
  if (selectedElement?.isConnected && selectedElement !== document.body && !isCaretTextHost(selectedElement)) {
    return selectedElement;
  }
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0).endContainer : null;
  if (editingElement) return caret && editingElement.contains(caret) ? caret : editingElement;
  const kept = savedCaretRange?.startContainer;
  if (kept?.isConnected) return kept;
  return (
    document.elementsFromPoint(innerWidth / 2, innerHeight * 0.4).find((el) => !isOverlayElement(el)) ?? null
  );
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
      host.focus({ preventScroll: true });
      getSelection()?.collapse(cell, 0);
    }
  } catch {
    // The block stands; a press opens it.
  }
}
