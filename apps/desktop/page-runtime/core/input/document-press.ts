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

/** The document object pressed last, until the text is pressed. */
export let docObjectPress: HTMLElement | null = null;

/** The person has gone on from it by keyboard. */
export function forgetObjectPress(): void {
  docObjectPress = null;
}

let isObjectPressed = false;

/**
 * The document object that a click is about: the one whose press it ends, however late. When the page has moved under the
 * pointer meanwhile, the browser sends the click to what is around the object.
 */
export function objectOfClick({ target, detail }: MouseEvent): HTMLElement | null {
  const el = elementOf(target);
  // A click without a press comes from a key or a script.
  if (!el || !docObjectPress || !isObjectPressed || detail === 0) return null;
  return docObjectPress.contains(el) || el.contains(docObjectPress) ? docObjectPress : null;
}

export function documentPress(event: MouseEvent): void {
  isObjectPressed = false;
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
    docObjectPress = object;
    isObjectPressed = true;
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
    const isLeft = selectedElement && !selectedElement.contains(target);
    if (selectedElement && (isLeft || canvas.caretObjectFor(selectedElement))) deselectElement();
    if (multiSelectedElements.length) clearMultiSelection();
    docObjectPress = null;
    documents.armDocumentWritingSurface();
    return;
  }
  if (textEditing.isCaretDocumentMat(target)) event.preventDefault();
}

function endTyping(): void {
  if (textEditing.editingElement()) textEditing.stopTextEditing();
}
