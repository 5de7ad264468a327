/** An AI's change comes while the person may be writing beside it. They don't lose a key to it, nor their caret. */
import { textEditing } from '../neighbours/text-editing.ts';

/** Runs a change of the element; `change` answers the element that stands in its place afterwards. */
export function landAroundTyping(target: Element, change: () => Element): Element {
  const selectAgain = selectedWith(target);
  const landed = landBesideTyping(target, change);
  selectAgain?.(landed);
  return landed;
}

function landBesideTyping(target: Element, change: () => Element): Element {
  const editing = textEditing.editingElement();
  if (editing && target.contains(editing)) textEditing.stopTextEditing();
  if (!editing?.contains(target) || editing === target) return change();
  const selection = document.getSelection();
  const heldCaret = target.contains(selection?.focusNode ?? null);
  const landed = textEditing.besideTyping(change);
  if (heldCaret && landed !== target) selection?.collapse(landed, landed.childNodes.length);
  return landed;
}

/**
 * Where all words of the element are selected, alone or among others, the next request is about what has come in their place. Null where
 * they aren't: whoever is writing there keeps a caret.
 */
function selectedWith(target: Element): ((landed: Element) => void) | null {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return null;
  // It follows what the change moves, whatever becomes of the selection itself.
  const range = selection.getRangeAt(0).cloneRange();
  if (!range.intersectsNode(target) || !holdsWordsOf(target, range)) return null;
  const [beginsIn, endsIn] = [range.startContainer, range.endContainer].map((node) => target.contains(node));
  return (landed) => {
    if (beginsIn) range.setStart(landed, 0);
    if (endsIn) range.setEnd(landed, landed.childNodes.length);
    selection.removeAllRanges();
    selection.addRange(range);
  };
}

function holdsWordsOf(target: Element, range: Range): boolean {
  const [before, behind] = [document.createRange(), document.createRange()];
  before.setStart(target, 0);
  before.setEnd(range.startContainer, range.startOffset);
  behind.setEnd(target, target.childNodes.length);
  behind.setStart(range.endContainer, range.endOffset);
  return !`${before}${behind}`.trim();
}
