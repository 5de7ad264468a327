/** A button in the text is selected as a whole first; a plain click on its words then writes in them. */

import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { isWordsControl } from './document-objects.ts';

export function noteFramedWordsPress({ target, button, clientX, clientY }: MouseEvent): void {
  framedWordsPress = null;
  const el = selectedElement as HTMLElement | null;
  if (!__EDITOR_MODE_DETECT__ || button !== 0 || editingElement || !el || multiSelectedElements.length) return;
  const pressed = elementOf(target);
  if (!pressed || isOverlayElement(pressed) || !el.contains(pressed) || !isWordsControl(el)) return;
  framedWordsPress = { el, x: clientX, y: clientY };
}

/** Answers whether the click opened the words. */
export function framedWordsClick(event: MouseEvent): boolean {
  const press = framedWordsPress;
  framedWordsPress = null;
  if (!press?.el.isConnected || event.button !== 0 || event.detail > 1) return false;
  if (Math.hypot(event.clientX - press.x, event.clientY - press.y) > STEADY_PX) return false;
  event.preventDefault();
  event.stopImmediatePropagation();
  editControlWords(press.el, press);
  return true;
}

/** With the caret at the point; all words are selected when it lies beside them. */
export function editControlWords(el: HTMLElement, point?: { x: number; y: number }): void {
  if (__EDITOR_READONLY || isElementLockedByAI(el)) return;
  try {
    startTextEditing(el);
    if (editingElement !== el) return;
    writeAt(el);
    const place = point && document.caretPositionFromPoint(point.x, point.y);
    if (place && el.contains(place.offsetNode)) getSelection()?.collapse(place.offsetNode, place.offset);
    else getSelection()?.selectAllChildren(el);
  } catch {
    // The next click tries again.
  }
}

const STEADY_PX = 4;

let framedWordsPress: { el: HTMLElement; x: number; y: number } | null = null;
