/**
 * Presses in a document, whose tab is one text with a free caret. Fields and controls in it work, an object is taken
 * whole, and everywhere else the caret goes where the browser puts it.
 */
import { __EDITOR_MODE_DETECT__, docShellOn } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { playOwns } from '../locks/play-objects.ts';
import { clearMultiSelection } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement, selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';

/** The document object pressed last, and when: the click that follows is part of that press. */
export let docObjectPress: { el: Element; at: number } | null = null;

export function documentPress(event: MouseEvent): void {
  const target = elementOf(event.target);
  if (!docShellOn || !__EDITOR_MODE_DETECT__ || event.button !== 0 || !target) return;
  if (isOverlayElement(target) || playOwns(event) || documents.isFormFieldPress(event)) return;

  if (canvas.isObjectUsePress(target)) {
    endTyping();
    if (selectedElement && !selectedElement.contains(target)) deselectElement();
    return;
  }
  const layout = canvas.docContextFor(target);
  if (layout && canvas.insideInteractiveElement(target, layout)) {
    const typing = textEditing.editingElement();
    if (typing && textEditing.isCaretTextHost(typing)) textEditing.stopTextEditing();
    return;
  }
  const object = canvas.caretObjectClickTarget(target);
  if (object) {
    endTyping();
    // A press on one of several selected objects may begin to move them all.
    if (multiSelectedElements.includes(object)) return;
    if (multiSelectedElements.length) clearMultiSelection();
    if (object !== selectedElement) selectElementForEdit(object);
    docObjectPress = { el: object, at: performance.now() };
    return;
  }
  if (sheets.gridCellOf(target) && sheets.beginFormulaRangeDrag(event)) return;
  const item = textEditing.checklistBoxAt(target, event.clientX);
  if (item) {
    event.preventDefault();
    event.stopPropagation();
    textEditing.toggleChecklistItem(item);
    return;
  }
  if (textEditing.caretContextFor(target)) {
    if (selectedElement && canvas.caretObjectFor(selectedElement)) deselectElement();
    if (multiSelectedElements.length) clearMultiSelection();
    documents.armDocumentWritingSurface();
    return;
  }
  if (textEditing.isCaretDocumentMat(target)) event.preventDefault();
}

function endTyping(): void {
  if (textEditing.editingElement()) textEditing.stopTextEditing();
}
