/**
 * Sends every press, click and key of the person to the rule that deals with it. The listeners stand on the document
 * and hear first; the generation lock stands before them, on the window.
 */
import { frameLog } from '../frame/frame-log.ts';
import {
  followGroupDrag,
  installGroupDragState,
  maybeBeginGroupDrag,
  releaseGroupDrag,
} from '../multi-selection/group-drag.ts';
import { groupDragState } from '../multi-selection/group-drag-state.ts';
import { installGroupHandle } from '../multi-selection/group-handle.ts';
import {
  boxGesture,
  installBoxGestureState,
  maybeBeginBoxGesture,
  onBoxGestureEnd,
  onBoxGestureMove,
} from './box-gesture.ts';
import { reportPresence } from './caret-reports.ts';
import { openContextMenu } from './context-menu.ts';
import { documentPress } from './document-press.ts';
import { escapeKey } from './escape-key.ts';
import { holdSubmit } from './form-submits.ts';
import { notePointer } from './held-pointer.ts';
import { abandonGestures, endStaleHandleDrag, setUserGestureActive } from './interrupted-gestures.ts';
import { pageClick } from './page-click.ts';
import { selectPickerPress } from './select-picker.ts';

export function installPointerAndKeys(): void {
  installBoxGestureState();
  installGroupDragState();
  installGroupHandle();
  listen('mousedown', selectPickerPress);
  listen('click', pageClick);
  listen('pointerdown', endStaleHandleDrag);
  listen('pointercancel', abandonGestures);
  listen('mousedown', documentPress);
  listen('keydown', escapeKey);
  listen('submit', holdSubmit);
  listen('mouseup', reportPresence);
  listen('contextmenu', openContextMenu);

  listen('pointerdown', notePointer);
  listen('pointerdown', () => setUserGestureActive(true));
  listen('pointerup', () => setUserGestureActive(false));
  listen('mousedown', maybeBeginGroupDrag);
  listen('mousedown', maybeBeginBoxGesture);
  listen('mousemove', (event) => {
    if (followGroupDrag(event) || onBoxGestureMove(event)) event.preventDefault();
  });
  listen('mouseup', (event) => {
    releaseGroupDrag(event);
    onBoxGestureEnd();
  });
  // The browser would carry a link or a picture away on its own.
  listen('dragstart', (event) => {
    if (groupDragState || boxGesture) event.preventDefault();
  });
}

/** A rule that fails costs the person this one event and nothing more. */
function listen<K extends keyof DocumentEventMap>(
  type: K,
  rule: (event: DocumentEventMap[K]) => unknown,
): void {
  document.addEventListener(
    type,
    (event) => {
      try {
        rule(event);
      } catch (error) {
        frameLog.warn(`[input] ${type} failed:`, error);
      }
    },
    true,
  );
}
