/** Joins parted column sections before keys, commands and whatever else may do more than write within a line. */
import { provideToHistory } from '../../core/history/layers.ts';
import { joinForEdit } from '../../editing/session/text-session.ts';
import { beforeCommands } from '../../editing/toolbar/dispatcher.ts';
import { joinColumnParts } from './column-split.ts';

export function installJoins(): void {
  provideToHistory({ joinColumnParts });
  beforeCommands(joinForEdit);
  // On the window, so that it comes before everything that edits.
  addEventListener('keydown', onKey, true);
  addEventListener('beforeinput', onInput, true);
  for (const type of ['paste', 'cut', 'drop', 'dragstart']) addEventListener(type, joinForEdit, true);
}

function onKey({ key, ctrlKey, metaKey, isComposing }: KeyboardEvent): void {
  if (isComposing || (key.length === 1 && !ctrlKey && !metaKey) || !EDITS.test(key)) return;
  joinForEdit();
}

/** Letters that replace a selection may take blocks with them. */
function onInput({ inputType, isComposing }: InputEvent): void {
  if (isComposing || (inputType === 'insertText' && getSelection()?.isCollapsed)) return;
  joinForEdit();
}

/** Also the letters of shortcuts. */
const EDITS = /^(Enter|Backspace|Delete|Tab|.)$/;
