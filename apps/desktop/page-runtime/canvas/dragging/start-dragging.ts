import { gridResizer } from '../grid/grid-resize.ts';
import { resizeGridBoxesWith } from '../placing/resize-gesture.ts';
import { installMoveHandle } from './move-handle.ts';
import { installObjectCaret } from './object-caret.ts';
import { installPressThrough } from './press-through.ts';

export function startDragging(): void {
  installPressThrough();
  installObjectCaret();
  installMoveHandle();
  resizeGridBoxesWith(gridResizer);
}
