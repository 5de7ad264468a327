/**
 * Chips that stand in a document's text as one piece: a file of the workspace, a place, a spot to fill in later, and one
 * of a few words.
 *
 *   <a data-lx-chip="file" href="../Budget/index.html">Budget</a>
 *   <span data-lx-chip="placeholder" data-lx-wants="date">Date</span>
 */
import type { DocChip } from '#shared/documents/tool-commands.ts';
import { elementOf } from '../core/frame/runtime-chrome.ts';
import { blockedByReadOnly } from '../core/locks/read-only.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';
import { placePasted } from '../editing/clipboard/place-pasted.ts';
import { newChoiceChip } from '../editing/document-tools/choice-chips.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import { restoreSelection } from '../editing/session/selection-memory.ts';
import { registerToolbarCommands } from '../editing/toolbar/dispatcher.ts';

export function installChips(): void {
  registerToolbarCommands({ docInsertChip: ({ value = '' }) => insertChip(JSON.parse(value)) });
  // Listens while the click is still on its way down, so a handler on the chip itself can't keep
  // it from being heard.
  document.addEventListener('click', selectPlaceholder, true);
}

function insertChip(chip: DocChip): void {
  // A choice brings its own words, while the other kinds need a label that isn't blank.
  if ((chip.kind !== 'choice' && !chip.label?.trim()) || blockedByReadOnly()) return;
  // The caret may have left the text by now. The remembered selection is tried first; only if that
  // doesn't lead back into the edited element is a caret asked for. Both checks read the state
  // afresh, since either call may change it.
  if (!editingElement?.contains(getSelection()?.anchorNode ?? null)) restoreSelection();
  if (!editingElement?.contains(getSelection()?.anchorNode ?? null)) textEditing.ensureDocumentCaret();
  if (!editingElement) return;
  const content = document.createDocumentFragment();
  content.append(chipNode(chip));
  placePasted(content, editingElement, true);
}

function chipNode(chip: DocChip): HTMLElement {
  const el = chip.kind === 'choice' ? newChoiceChip() : labelledChip(chip);
  // The caret can't go into the chip, so it is edited as one piece.
  el.setAttribute('contenteditable', 'false');
  return el;
}

function labelledChip(chip: Exclude<DocChip, { kind: 'choice' }>): HTMLElement {
  const el = document.createElement(chip.kind === 'file' ? 'a' : 'span');
  el.setAttribute('data-lx-chip', chip.kind);
  if (chip.kind === 'file') el.setAttribute('href', chip.href);
  if (chip.kind === 'placeholder') el.setAttribute('data-lx-wants', chip.wants);
  el.textContent = chip.label;
  return el;
}

/** What is typed next takes its place. */
function selectPlaceholder({ target }: MouseEvent): void {
  const chip = elementOf(target)?.closest('[data-lx-chip="placeholder"]');
  if (!chip || !editingElement?.contains(chip)) return;
  // The range goes round the element, not just its text, so typing replaces the chip with its
  // attributes. For a chip that is the second child node of its paragraph, it runs from 1 to 2 in
  // that paragraph.
  const whole = new Range();
  whole.selectNode(chip);
  getSelection()?.setBaseAndExtent(
    whole.startContainer,
    whole.startOffset,
    whole.endContainer,
    whole.endOffset,
  );
}
