/** Copying, cutting and deleting several selected elements. */

import { undoManager } from '../history/undo-history.ts';
import { buildElementDeleteOp } from '../identity/element-operations.ts';
import { blockedByReadOnly } from '../locks/read-only.ts';
import { documents } from '../neighbours/documents.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { commitMultiEdit } from './multi-edit.ts';
import { clearMultiSelection } from './multi-selection.ts';
import { multiSelectedElements } from './selected-elements.ts';

/** What pasting into this frame reads first; the clipboard may be out of reach. */
export interface CopyBuffers {
  __veskaruneCopiedElementsList?: string[];
  __veskaruneCopiedElement?: unknown;
}

/** Puts the elements' markup on the clipboard, in the order in which they were selected. */
export function copyMultiElements(els: readonly Element[]): void {
  const copies = els.map((el) => stripTransientEditorChrome(opOuterHTML(el)));
  const buffers = window as CopyBuffers;
  delete buffers.__veskaruneCopiedElement;
  buffers.__veskaruneCopiedElementsList = copies;
  const text = copies.join('\n');
  const as = (type: string) => new Blob([text], { type });
  try {
    const item = new ClipboardItem({ 'text/html': as('text/html'), 'text/plain': as('text/plain') });
    navigator.clipboard.write([item]).catch(() => {});
  } catch {
    // The copy is kept in the frame.
  }
}

/** Takes the selected elements off the page, in one undo step. */
export function deleteMultiElements(label = 'delete-group'): void {
  if (blockedByReadOnly()) return;
  const parents = new Set<Element>();
  const ops = [...multiSelectedElements].flatMap((el) => {
    // One that stood inside another has gone with it.
    if (!el.isConnected || !el.parentElement) return [];
    parents.add(el.parentElement);
    const op = buildElementDeleteOp(el);
    el.remove();
    return [op];
  });
  clearMultiSelection();
  undoManager.together(label, () => {
    commitMultiEdit(ops, label, [...parents], []);
    documents.reconcileFootnotes();
  });
}
