/**
 * Column sections are parted for the eye only. Whatever may do more than write within a block finds them whole; the next
 * layout parts them again before anybody sees it.
 */
import { COL_SPLIT_ATTR } from '#shared/documents/document-markup.ts';
import { provideToHistory } from '../../core/history/layers.ts';
import { besideTyping } from '../../editing/session/text-session.ts';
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

function joinForEdit(): void {
  if (document.querySelector(`[${COL_SPLIT_ATTR}]`)) besideTyping(() => joinColumnParts());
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
