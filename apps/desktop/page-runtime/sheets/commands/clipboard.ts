/** What is copied, cut and pasted in the cells of sheets and of documents. */
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { OWN_COPY_TYPE } from '../../editing/clipboard/document-copy.ts';
import { offerPastesTo } from '../../editing/clipboard/paste-handler.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { commitSheetEntry, sheetEntry } from '../entry/sheet-entry.ts';
import { applyToGridBlock, gridCopyPayload, holdsNothing } from '../selection/block.ts';
import { documentBlock, documentCellAt } from '../selection/document-blocks.ts';
import { sheetCellAt } from '../selection/grid-selection.ts';
import { asTable } from './copied-table.ts';
import { pasteIntoGrid, setGridClipboard } from './paste.ts';

export function installSheetClipboard(): void {
  offerPastesTo('grid', onPaste);
  for (const type of ['copy', 'cut'] as const) document.addEventListener(type, onCopy, true);
}

/** Several cells are placed as a block; a single value takes the place of what the cell held. */
function onPaste(event: ClipboardEvent): boolean {
  const cell = sheetEntry.mode === 'nav' ? sheetCellAt(event.target) : null;
  if (!cell) return pasteIntoDocumentTable(event);
  if (!event.clipboardData) return false;
  // Otherwise the browser writes the whole text into the cell, too.
  event.preventDefault();
  if (blockedByReadOnly() || isElementLockedByAI(cell)) return true;
  const text = event.clipboardData.getData('text/plain');
  // A picture is newer than the cells that were copied here, and has no place in a cell.
  if (!text && event.clipboardData.files.length) return true;
  if (!pasteIntoGrid(text, cell, event.clipboardData.getData('text/html')) && text)
    commitSheetEntry(cell, text);
  return true;
}

/** Cells go into cells. */
function pasteIntoDocumentTable(event: ClipboardEvent): boolean {
  const cell = suggestingAs === null ? documentCellAt(getSelection()?.anchorNode) : null;
  const text = event.clipboardData?.getData('text/plain');
  // Between cells that hold pictures alone, there are tabs.
  if (!cell || !text || !/[^ ]/.test(text) || __EDITOR_READONLY || isElementLockedByAI(cell)) return false;
  // What was copied in a document keeps its looks.
  if (event.clipboardData!.types.includes(OWN_COPY_TYPE)) return false;
  if (!pasteIntoGrid(text, cell, event.clipboardData!.getData('text/html'))) return false;
  event.preventDefault();
  return true;
}

function onCopy(event: ClipboardEvent): void {
  const isForCells = documentBlock() !== null || sheetCellAt(event.target) !== null;
  const payload = isForCells && sheetEntry.mode === 'nav' ? gridCopyPayload() : null;
  if (!payload || !event.clipboardData) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  const isCut = event.type === 'cut';
  if (isCut && holdsNothing(payload)) return;
  event.clipboardData.setData('text/plain', payload.text);
  event.clipboardData.setData('text/html', asTable(payload));
  setGridClipboard({ ...payload, isCut });
  if (isCut) applyToGridBlock('clearCells');
}
