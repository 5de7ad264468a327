/**
 * On a page of free elements, what is put in is selected, so that its tools are there. Whoever was writing and types on goes on
 * in their own words.
 */
import { writeAt } from '../../core/input/write-at.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement, savedCaretRange } from '../session/editing-state.ts';
import { startTextEditing } from '../session/text-session.ts';

/** To be called before the text is closed. Answers how to name what was put in. */
export function noteWriting(): (inserted: Element) => void {
  const text = editingElement ?? (selectedElement as HTMLElement | null);
  const selection = getSelection();
  const places = [selection?.rangeCount ? selection.getRangeAt(0) : null, savedCaretRange];
  const caret = places.find((place) => place && text?.contains(place.startContainer))?.cloneRange();
  return (inserted) => {
    left = text && caret ? { inserted, text, caret } : null;
    // A press says itself what is meant.
    addEventListener('pointerdown', forget, { capture: true, once: true });
  };
}

/** Opens the text beside which the selected element was just put in. Answers whether there is one. */
export function writeOn(): boolean {
  const place = left;
  if (!place || place.inserted !== selectedElement || !place.text.isConnected) return false;
  forget();
  startTextEditing(place.text, { keepCaret: true });
  if (editingElement !== place.text) return false;
  writeAt(place.text, place.caret);
  return true;
}

let left: { inserted: Element; text: HTMLElement; caret: Range } | null = null;

function forget(): void {
  left = null;
}
