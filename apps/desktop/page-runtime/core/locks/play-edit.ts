/** Picking up an object that plays, and opening its inside for editing. */
import { frameLog } from '../frame/frame-log.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { clearMultiSelection } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement, selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import {
  enterPlayEdit,
  focusForPlay,
  keepPlayPress,
  leavePlayEdit,
  playEditObject,
  playingObjectOf,
  playObjectOf,
} from './play-objects.ts';

/** Selects a playing object, or the box that holds it, and gives it the keyboard. */
export function pickUpPlayObject(root: HTMLElement, again = false): void {
  if (!root.isConnected || __EDITOR_READONLY || root === playEditObject()) return;
  const box = docShellOn ? null : canvas.coordinateOwnerFor(root);
  const unit = box ?? root;
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  if (multiSelectedElements.length) clearMultiSelection();
  if (unit !== selectedElement || again) {
    if (selectedElement && selectedElement !== unit) deselectElement();
    selectElementForEdit(unit);
  }
  if (!root.contains(document.activeElement)) {
    focusForPlay(root, root);
    focusQuietly(root);
  }
  frameLog.debug('[play-object] picked up', unit.localName, { box: box !== null });
}

/** Opens the selected object's inside for editing, or lets it play again. */
export function setPlayEdit(on: boolean, { reselect = true } = {}): void {
  if (on) startPlayEdit();
  else endPlayEdit(reselect);
}

/** Must be among the first listeners: the others ask `playOwns` about the press that this one remembers. */
export function installPlayObjects(frame: Window = window): void {
  frame.addEventListener('pointerdown', rememberPress, true);
}

function rememberPress(event: PointerEvent): void {
  keepPlayPress(null);
  const el = elementOf(event.target);
  if (!__EDITOR_MODE_DETECT__ || !el || isOverlayElement(el)) return;
  const edited = playEditObject();
  if (edited && !edited.contains(el)) {
    frameLog.debug('[play-object] left edit: press outside');
    setPlayEdit(false, { reselect: false });
  }
  const root = playingObjectOf(el);
  if (root && (event.pointerType !== 'mouse' || event.button === 0)) {
    keepPlayPress({ root, pointerId: event.pointerId, at: performance.now() });
  }
}

function startPlayEdit(): void {
  const selection = selectedElement;
  if (!selection) return;
  const object = playObjectOf(selection) ?? selection.querySelector<HTMLElement>('[data-lx-stage]');
  if (!object || !enterPlayEdit(object, () => setPlayEdit(false, { reselect: false }))) return;
  // Selected again, so that the shell is told of the new mode.
  selectElementForEdit(object === selection || docShellOn ? object : selection);
  frameLog.debug('[play-object] edit on');
}

function endPlayEdit(reselect: boolean): void {
  const object = leavePlayEdit();
  if (!object) return;
  const typing = textEditing.editingElement();
  if (typing && object.contains(typing)) textEditing.stopTextEditing();
  if (selectedElement && selectedElement !== object && object.contains(selectedElement)) deselectElement();
  if (reselect) pickUpPlayObject(object, true);
  frameLog.debug('[play-object] edit off');
}

function focusQuietly(el: HTMLElement): void {
  try {
    el.focus({ preventScroll: true });
  } catch {
    // Without the focus it can still be played with the pointer.
  }
}
