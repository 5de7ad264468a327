/** Types what was chosen in the shell, such as a character that the keyboard doesn't have. */
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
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
};
