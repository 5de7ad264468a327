/** Writing in the person's place. */
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { deleteAcrossBlocks } from './block-deletes.ts';

/** Types words at the caret, over the selection when there is one. */
export function typeText(text: string): void {
  if (!text) return;
  // The browser would announce it; while the person suggests, the words are taken from there.
  const announced = { inputType: 'insertText', data: text, bubbles: true, cancelable: true };
  if (editingElement?.dispatchEvent(new InputEvent('beforeinput', announced)) === false) return;
  if (editingElement && isCaretTextHost(editingElement)) deleteAcrossBlocks(editingElement);
  document.execCommand('insertText', false, text);
}
