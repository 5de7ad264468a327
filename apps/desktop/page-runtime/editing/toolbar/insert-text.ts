/** Types what was chosen or typed in the shell: a character that the keyboard doesn't have, or words that were meant for the page. */
import { pressOfLetter } from '#shared/frame/typed-keys.ts';
import { actAsBrowser } from '../../core/input/early-keys.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { returnCaret } from '../caret/caret-return.ts';
import { typeText } from '../keys/typed-text.ts';
import { editingElement } from '../session/editing-state.ts';
import type { ToolbarCommand } from './dispatcher.ts';

export const TEXT_COMMANDS: Readonly<Record<string, ToolbarCommand>> = {
  insertText({ value = '' }) {
    if (blockedByReadOnly()) return;
    returnCaret();
    if (editingElement) typeText(value);
  },

  /** As if each letter were pressed here: it may open a text, be a command, or stand for a key that writes nothing. */
  pressKeys({ value = '' }) {
    if (blockedByReadOnly()) return;
    returnCaret();
    if (!editingElement) sheets.typeOnInCell();
    for (const letter of value) press(letter);
  },
};

/** What nobody takes does what the browser would have done. */
function press(letter: string): void {
  const { key, ctrlKey } = pressOfLetter(letter);
  const event = new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true, cancelable: true });
  if (!keyTarget().dispatchEvent(event) || ctrlKey) return;
  if (key === letter) typeText(letter);
  else actAsBrowser(event);
}

/** The shell may still have the keyboard: the open text takes the keys all the same. */
function keyTarget(): Element {
  const { activeElement, body } = document;
  return activeElement && activeElement !== body ? activeElement : (editingElement ?? body);
}
