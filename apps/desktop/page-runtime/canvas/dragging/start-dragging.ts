/*
 * Sets up the page's listeners for presses and drags in one call, and hands the grid's own resizer
 * to the general resize gesture.
 */
import { gridResizer } from '../grid/grid-resize.ts';
import { resizeGridBoxesWith } from '../placing/resize-gesture.ts';
import { installMoveHandle } from './move-handle.ts';
import { installObjectCaret } from './object-caret.ts';
import { installPressThrough } from './press-through.ts';
import { installSoundPress } from './sound-press.ts';

export function startDragging(): void {
  installPressThrough();
  installSoundPress();
  installObjectCaret();
  installMoveHandle();
  resizeGridBoxesWith(gridResizer);
}
