/** Escape takes back the last thing the person took up: a drag, the inside of a game, a selection. */
import { keyOf } from '#shared/frame/key-of.ts';
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { postToHost } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { setPlayEdit } from '../locks/play-edit.ts';
import { playEditObject, playingObjectOf } from '../locks/play-objects.ts';
import { cancelGroupDrag } from '../multi-selection/group-drag.ts';
import { clearMultiSelection } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements, multiSelectMarquee } from '../multi-selection/selected-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { commitForkOpen } from '../tool-kit/link-chips.ts';
import { toolDialogOpen } from '../tool-kit/tool-dialog.ts';
import { boxGesture, cancelBoxDrag } from './box-gesture.ts';

/**
 * The order of the checks decides what one press undoes: a box drag, then an object being played,
 * then a group drag, each ending the function. Only when none applies are selections and focus
 * dropped, and only then does the shell hear of the key.
 */
export function escapeKey(event: KeyboardEvent): void {
  if (!__EDITOR_MODE_DETECT__ || keyOf(event) !== 'Escape' || isOverlayElement(event.target)) return;
  // Returns without `take`, so the key goes on to whoever else listens.
  if (toolDialogOpen() || commitForkOpen() || validationMenuOpen() || textEditing.cropClosing()) return;

  if (boxGesture?.drag) {
    cancelBoxDrag();
    take(event);
    return;
  }
  const typing = textEditing.editingElement();
  const played = playEditObject();
  // `contains(null)` is false, so this also holds when no text is being written. Writing inside
  // the played object falls through to the next check, which leaves the key alone.
  if (played && !played.contains(typing)) {
    setPlayEdit(false);
    take(event);
    return;
  }
  if (typing || multiSelectMarquee) return;
  if (cancelGroupDrag()) {
    take(event);
    return;
  }

  // These three don't exclude each other: with one element selected and two multi-selected, a
  // single press clears both.
  let didSomething = false;
  if (selectedElement) {
    deselectElement();
    didSomething = true;
  }
  if (multiSelectedElements.length) {
    clearMultiSelection();
    didSomething = true;
  }
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && playingObjectOf(focused)) {
    focused.blur();
    didSomething = true;
  }
  if (didSomething) take(event);
  // Sent even if nothing was dropped; the key itself then keeps its default effect.
  postToHost('exit-edit-mode');
}

function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The menu of a cell with fixed choices closes itself. */
function validationMenuOpen(): boolean {
  // Asked afresh at each press; being in the document counts as open, whether visible or not.
  return document.querySelector('[data-veskarune-overlay="validation-menu"]') !== null;
}
