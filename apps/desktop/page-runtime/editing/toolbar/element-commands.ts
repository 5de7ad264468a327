/** Commands about whole elements that a menu names: taking one off the page, and putting a generated block into it. */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { sanitizeAIHtml } from '../../core/ai-edits/ai-html.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { answerInsertBlock } from '../../core/frame/shell-settings.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { endHeldDelete } from '../../core/input/held-delete.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { emptyTableCell } from '../../core/operations/empty-cell.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { pushElementDelete, pushElementInsert, pushElementReplace } from '../../core/operations/record-edit.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { blocksForBlockCommand, elementAt } from '../blocks/chosen-blocks.ts';
import { withOwnBox } from '../blocks/own-box.ts';
import { docCaretTargetAfterInsert, landCaretAfterInsert, revealInserted } from '../caret/landing-caret.ts';
import { typingTargetIn } from '../caret/typing-target.ts';
import { noteCut, noteCutStep } from '../clipboard/cut-lines.ts';
import { BIBLIOGRAPHY, keepOwnLines, noteLines } from '../document-tools/bibliography.ts';
import { strikeInstead } from '../review/struck-elements.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping, changeAsStep, changesAsOneStep, startTextEditing } from '../session/text-session.ts';
import { applyToolbarAction, type ToolbarCommands } from './dispatcher.ts';
import { queryFormattingState } from './formatting-report.ts';

/**
 * The first two and editElementText read `value` as the name of an element and fall back to the
 * selected one when it is missing. For insertGeneratedBlock, `value` is the markup itself.
 */
export const ELEMENT_COMMANDS: ToolbarCommands = {
  deleteSingleElement: deleteElement,
  cutElement(action) {
    // Copying comes first, because deleteElement takes away or empties what is to be copied.
    applyToolbarAction({ ...action, command: 'copyElement' });
    deleteElement(action);
    noteCut();
    noteCutStep();
  },
  insertGeneratedBlock,
  editElementText,
};

function deleteElement({ value }: ToolbarAction): void {
  const chosen = value ? elementAt(value) : (selectedElement as HTMLElement | null);
  // A shape whose words are being written is selected by them; without their place it could never hold words again.
  const whole = chosen?.matches('[data-lx-shape-text]') ? chosen.parentElement : chosen;
  const el = whole && withOwnBox(whole);
  // Read before the removal: a detached element has no parent, and the index, the undo record and
  // the report all need one.
  const parent = el?.parentElement;
  if (!el || !parent || el === document.body || blockedByReadOnly()) return;
  // `contains` is also true for the element itself, so this covers a selected element as well as
  // one inside it. Otherwise the selection would keep pointing at a node that has left the page.
  if (selectedElement && el.contains(selectedElement)) deselectElement();
  // Where this answers true the element is not removed here, and none of the records and reports
  // below are made.
  if (strikeInstead(el)) return;
  changesAsOneStep('Delete', () => {
    besideTyping(() => {
      // Taken before either branch changes anything, since both records need the element as it
      // was.
      const markup = opOuterHTML(el);
      // A cell is emptied, not removed: without it, the cells behind it in the row would move up
      // one column. As the cell itself stays, the record is a replacement and not a deletion.
      if (el.matches('td, th')) {
        emptyTableCell(el);
        pushElementReplace(el, markup);
        return;
      }
      // Counted while the element still stands there; after `remove()` the answer would be -1.
      // With a heading, a paragraph and a list in the parent, deleting the paragraph records index
      // 1, which is where undo has to put it back.
      const index = authoredChildren(parent).indexOf(el);
      el.remove();
      pushElementDelete(parent, index, markup);
    });
    // The parent is named because the element itself can no longer be found by a selector.
    sendContentChanged(buildCssSelector(parent));
    documents.reconcileFootnotes();
    // What is counted in the text follows.
    changeAsStep('Delete', () => {});
  });
  sheets.followFigures();
  endHeldDelete();
  queryFormattingState();
}

/** Opens the words of a button, a link or a box, without working it. */
function editElementText({ value }: ToolbarAction): void {
  const el = value ? elementAt(value) : (selectedElement as HTMLElement | null);
  const text = el && ((typingTargetIn(el) as HTMLElement | null) ?? el);
  if (text && !blockedByReadOnly()) startTextEditing(canvas.deckTextBodyFor(text));
}

function insertGeneratedBlock(action: ToolbarAction): void {
  // A refusal of null means that the block is in. The shell gets its answer either way, but the
  // formats are reported anew only when the page has changed.
  const refusal = putBlockIn(action.value ?? '');
  answerInsertBlock(action, refusal === null, refusal ?? undefined);
  if (refusal === null) queryFormattingState();
}

/** Nobody's caret moves: they write elsewhere. */
function takePlaceOf(known: Element, block: HTMLElement, host: HTMLElement | null): void {
  // Markup and id are read while the old element is still untouched. The new block takes over the
  // id, so whatever refers to the element by it still finds one.
  const before = known.outerHTML;
  const id = getElementId(known);
  if (id) block.setAttribute(ELEMENT_ID_ATTR, id);
  const replace = () => {
    keepOwnLines(known, block);
    known.replaceWith(block);
  };
  // Inside the open text, the text session makes the step. Elsewhere the replacement has to be
  // recorded and reported here.
  if (host?.contains(known)) changeAsStep('insertGeneratedBlock', replace);
  else {
    besideTyping(() => {
      replace();
      pushElementReplace(block, before, undefined, 'insertGeneratedBlock');
    });
    sendContentChanged(buildCssSelector(block), { elements: [block] });
  }
  revealInserted(block);
}

/**
 * Sent to the shell as the reason why nothing was put in.
 */
type Refusal = 'read-only' | 'empty' | 'no-place';

/** Behind the block with the caret, else at the end of the document or the page. */
function putBlockIn(html: string): Refusal | null {
  if (__EDITOR_READONLY) return 'read-only';
  const template = document.createElement('template');
  // Content of a template is inert: its scripts do not run and its images do not load while the
  // block is examined. Only the first element is used, so of two paragraphs the second is dropped,
  // and bare text without an element counts as 'empty'.
  template.innerHTML = sanitizeAIHtml(html);
  const block = template.content.firstElementChild;
  if (!block) return 'empty';
  if (block.matches(BIBLIOGRAPHY)) noteLines(block);
  documents.armDocumentWritingSurface();
  // Looked up only after the writing surface was armed, so that it sees the editing state which
  // that call leaves behind.
  const host = editingElement && isCaretTextHost(editingElement) ? editingElement : null;
  // A bibliography that is already on the page is replaced, wherever the caret is, so inserting
  // one again does not add a second.
  const known = block.matches(BIBLIOGRAPHY) ? document.querySelector(BIBLIOGRAPHY) : null;
  if (known) {
    takePlaceOf(known, block as HTMLElement, host);
    return null;
  }
  const home = host ?? blocksForBlockCommand()[0]?.parentElement;
  if (!home) return 'no-place';
  let after: Element | null = blocksForBlockCommand().at(-1) ?? null;
  // Climbs to the direct child of `home`. With the caret in a list item, `after` goes from the
  // item to its list, and the block lands behind the whole list instead of inside it. If the climb
  // never meets `home`, `after` ends as null and the block is appended.
  while (after && after.parentElement !== home) after = after.parentElement;

  // Taken before the insertion, so that children which were there already can be told from new
  // ones when the caret's target is chosen.
  const existed = new Set(home.children);
  let target: Element | null = null;
  const insert = () => {
    if (after) after.after(block);
    else home.append(block);
    target = docCaretTargetAfterInsert(block, existed);
  };
  if (host) {
    changeAsStep('insertGeneratedBlock', insert);
  } else {
    besideTyping(() => {
      insert();
      // Unlike for a deletion, the index is read after the change, when the block has its place
      // among the siblings.
      pushElementInsert(home, authoredChildren(home).indexOf(block), block.outerHTML);
    });
    sendContentChanged(buildCssSelector(block), { elements: [block] });
  }
  landCaretAfterInsert(block, target);
  revealInserted(block);
  return null;
}
