/** An AI's change comes while the person may be writing beside it. They don't lose a key to it, nor their caret. */
import { textEditing } from '../neighbours/text-editing.ts';

/** Runs a change of the element; `change` answers the element that stands in its place afterwards. */
export function landAroundTyping(target: Element, change: () => Element): Element {
  const editing = textEditing.editingElement();
  if (editing && target.contains(editing)) textEditing.stopTextEditing();
  if (!editing?.contains(target) || editing === target) return change();
  const selection = document.getSelection();
  const heldCaret = target.contains(selection?.focusNode ?? null);
  const landed = textEditing.besideTyping(change);
  if (heldCaret && landed !== target) selection?.collapse(landed, landed.childNodes.length);
  return landed;
}
