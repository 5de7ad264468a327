/** Copying, cutting and deleting several selected elements. */

import type { Pasted } from '#shared/frame/pasted.ts';
import { travellingMarkup } from '#shared/page/dom/travelling-media.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { undoManager } from '../history/undo-history.ts';
import { buildElementDeleteOp, buildElementReplaceOp } from '../identity/element-operations.ts';
import { endHeldDelete } from '../input/held-delete.ts';
import { blockedByReadOnly } from '../locks/read-only.ts';
import { documents } from '../neighbours/documents.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { emptyTableCell } from '../operations/empty-cell.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { commitMultiEdit, lowestCommonAncestor } from './multi-edit.ts';
import { clearMultiSelection } from './multi-selection.ts';
import { multiSelectedElements } from './selected-elements.ts';

/** What pasting into this frame reads first; the clipboard may be out of reach. */
export interface CopyBuffers {
  __veskaruneCopiedElementsList?: string[];
  __veskaruneCopiedElement?: unknown;
}

/** Keeps the elements' markup for pasting into this frame. Answers what belongs on the clipboard. */
export function keepCopies(els: readonly Element[]): string {
  const copies = els.map((el) => stripTransientEditorChrome(opOuterHTML(el)));
  const buffers = window as CopyBuffers;
  delete buffers.__veskaruneCopiedElement;
  buffers.__veskaruneCopiedElementsList = copies;
  const parents = els.map((el): Element | null => el.parentElement);
  const around = parents.reduce(
    (one, other) => one && other && lowestCommonAncestor(one, other),
    parents[0] ?? null,
  );
  textEditing.noteCopied(copies.join(''), around ?? document.body);
  isOnClipboard = true;
  given = travellingMarkup(textEditing.markupWithNotes(copies.join('\n')), location.href);
  return given;
}

/** What was last given to the clipboard. */
let given = '';

/** Whether the clipboard holds something newer than what was last copied in this frame. */
export function wasCopiedSince({ texts, files }: Pasted): boolean {
  const hasOwn = (window as CopyBuffers).__veskaruneCopiedElementsList !== undefined;
  const held = Object.values(texts).map((text) => text.replaceAll('\r\n', '\n'));
  if (hasOwn && (!isOnClipboard || held.includes(given))) return false;
  return files.length > 0 || held.some((text) => text !== '');
}

/** The browser may have refused to take the last copy there: then nobody can tell which is newer. */
let isOnClipboard = true;

/** Puts the elements' markup on the clipboard, in the order in which they were selected. */
export function copyMultiElements(els: readonly Element[]): void {
  const text = keepCopies(els);
  const as = (type: string) => new Blob([text], { type });
  try {
    const item = new ClipboardItem({ 'text/html': as('text/html'), 'text/plain': as('text/plain') });
    navigator.clipboard.write([item]).catch(isKeptHere);
  } catch {
    isKeptHere();
  }
}

function isKeptHere(): void {
  isOnClipboard = false;
}

/** Takes the selected elements, which have just been copied, off the page, in one undo step. */
export function cutMultiElements(label: string): void {
  deleteMultiElements(label);
  textEditing.noteCut();
}

/** Takes the selected elements off the page, in one undo step. */
export function deleteMultiElements(label = 'delete-group'): void {
  if (blockedByReadOnly()) return;
  undoManager.together(label, () => deleteEach([...multiSelectedElements], label));
  sheets.followFigures();
  endHeldDelete();
}

function deleteEach(els: readonly Element[], label: string): void {
  const parents = new Set<Element>();
  const ops = els.flatMap((el): UndoEntry[] => {
    // One that stood inside another has gone with it.
    if (!el.isConnected || !el.parentElement || textEditing.strikeInstead(el)) return [];
    parents.add(el.parentElement);
    if (el.matches('td, th')) {
      const before = el.outerHTML;
      emptyTableCell(el);
      return [buildElementReplaceOp(el, before, label)];
    }
    const op = buildElementDeleteOp(el);
    el.remove();
    return [op];
  });
  clearMultiSelection();
  commitMultiEdit(ops, label, [...parents], []);
  documents.reconcileFootnotes();
}
