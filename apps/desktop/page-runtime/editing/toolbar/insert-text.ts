/** Types what was chosen or typed in the shell: a character that the keyboard doesn't have, or words that were meant for the page. */
import { pasteAgain } from '#shared/frame/dom/pasted-again.ts';
import type { Pasted } from '#shared/frame/pasted.ts';
import { pressesOf, type TypedPress } from '#shared/frame/typed-keys.ts';
import { actAsBrowser } from '../../core/input/early-keys.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { returnCaret } from '../caret/caret-return.ts';
import { cutSelected } from '../clipboard/whole-lines.ts';
import { deleteAcrossBlocks } from '../keys/block-deletes.ts';
import { keepControls } from '../keys/kept-controls.ts';
import { openTextToWrite } from '../keys/key-handler.ts';
import { typeText } from '../keys/typed-text.ts';
import { strikeSelection } from '../review/suggestion-typing.ts';
import { suggestingAs } from '../review/suggestions.ts';
import { editingElement } from '../session/editing-state.ts';
import { restoreSelectedWords } from '../session/selection-memory.ts';
import { DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import { changeAsStep } from '../session/text-session.ts';
import type { ToolbarCommands } from './dispatcher.ts';
import { formatSelection } from './format-command.ts';
import { queryFormattingState } from './formatting-report.ts';

export const TEXT_COMMANDS: ToolbarCommands = {
  insertText({ value = '' }) {
    if (blockedByReadOnly()) return;
    returnCaret();
    openTextToWrite();
    if (editingElement) typeText(value);
  },

  /**
   * The selected words, from a menu: they go as by key, or with "cut" as by Ctrl+X. The browser announces no command: while the
   * person suggests, they are struck here.
   */
  delete(action) {
    const host = editingElement;
    const isSuggested = suggestingAs !== null && host?.closest(DOC_TAB);
    if (!host || !(isSuggested || isCaretTextHost(host))) {
      formatSelection(action);
      return;
    }
    if (blockedByReadOnly()) return;
    if (getSelection()?.isCollapsed !== false && !restoreSelectedWords()) return;
    keepControls();
    if (isSuggested) strikeSelection(host);
    else if (action.value === 'cut') cutSelected(host);
    else
      changeAsStep(action.command, () => {
        if (!deleteAcrossBlocks(host)) document.execCommand('delete');
      });
    queryFormattingState();
  },

  /** As if each letter were pressed here: it may open a text, be a command, or stand for a key that writes nothing. */
  pressKeys({ value = '' }) {
    if (goesOnWriting()) for (const press of pressesOf(value)) pressHere(press);
  },
};

/** As if it were pasted here. */
export function pasteHere(pasted: Pasted): void {
  if (goesOnWriting() && !pasteAgain(keyTarget(), pasted)) typeText(pasted.texts['text/plain'] ?? '');
}

/** What was typed or pasted beside the page is meant for the place where the person was writing. */
function goesOnWriting(): boolean {
  if (blockedByReadOnly()) return false;
  returnCaret();
  if (!editingElement) sheets.typeOnInCell();
  return true;
}

/** What nobody takes does what the browser would have done. */
function pressHere({ isWritten, ...press }: TypedPress): void {
  const event = new KeyboardEvent('keydown', { ...press, bubbles: true, cancelable: true });
  if (keyTarget().dispatchEvent(event)) {
    if (isWritten) typeText(press.key);
    else actAsBrowser(event);
  }
  // Boxes that an arrow moves are on their way until then.
  keyTarget().dispatchEvent(new KeyboardEvent('keyup', event));
}

/** The shell may still have the keyboard: the open text takes the keys all the same. */
function keyTarget(): Element {
  const { activeElement, body } = document;
  return activeElement && activeElement !== body ? activeElement : (editingElement ?? body);
}
