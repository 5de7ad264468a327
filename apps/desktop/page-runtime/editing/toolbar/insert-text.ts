/** Types what was chosen or typed in the shell: a character that the keyboard doesn't have, or words that were meant for the page. */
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

  /** As if each letter were pressed here: it may open a text, or be a command. "\n" is Enter, "\t" Tab, "\b" Backspace. */
  pressKeys({ value = '' }) {
    if (blockedByReadOnly()) return;
    returnCaret();
    if (!editingElement) sheets.typeOnInCell();
    for (const letter of value) press(letter);
  },
};

const KEYS: Readonly<Record<string, string>> = { '\n': 'Enter', '\t': 'Tab', '\b': 'Backspace' };

/** What nobody takes does what the browser would have done. */
function press(letter: string): void {
  const key = KEYS[letter] ?? letter;
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  if (!keyTarget().dispatchEvent(event)) return;
  if (key === 'Enter') document.execCommand('insertParagraph');
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key !== 'Tab') typeText(letter);
}

/** The shell may still have the keyboard: the open text takes the keys all the same. */
function keyTarget(): Element {
  const { activeElement, body } = document;
  return activeElement && activeElement !== body ? activeElement : (editingElement ?? body);
}
