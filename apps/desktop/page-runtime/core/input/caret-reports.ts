/** Tells the shell which words are selected, and in which element the person is, for those who work on the same page. */
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { postToHost } from '../frame/host-link.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { getElementId } from '../identity/element-ids.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';

const REPORTED_CHARS = 2000;

export function installTextSelectionReport(): void {
  document.addEventListener('selectionchange', reportTextSelection);
}

function reportTextSelection(): void {
  const selection = document.getSelection();
  const text = selection && !selection.isCollapsed ? selection.toString() : '';
  const hasSelection = /\S/.test(text);
  postToHost('text-selection-changed', {
    selectedText: hasSelection ? text.slice(0, REPORTED_CHARS) : '',
    hasSelection,
  });
}

/** On every release of the pointer. Whoever presses something in the runtime's own panels stays where they were. */
export function reportPresence({ target }: MouseEvent): void {
  if (__EDITOR_MODE_DETECT__ && !isOverlayElement(target)) tellPresence(presenceOf(elementOf(target)));
}

/** The person is there now. What has no id yet, nobody else knows: then it is what holds it. */
export function tellPresence(present: Element | null): void {
  for (let at = present && textEditing.presenceElementFor(present); at; at = at.parentElement) {
    const elementId = getElementId(at);
    if (!elementId) continue;
    postToHost('cursor-position', { elementId });
    return;
  }
}

function presenceOf(released: Element | null): Element | null {
  const selected = selectedElement;
  if (selected && released && (selected.contains(released) || released.contains(selected))) return selected;
  const selection = elementOf(document.getSelection()?.anchorNode);
  return textEditing.editingElement() ?? (isOverlayElement(selection) ? null : selection);
}
