/*
 * Checks that `draggedPaths` yields only paths whose drag began in the app and hasn't ended. One
 * drag begins with `startDrag` and ends by `dragend`, another begins with `startRowDrag` and ends
 * by a pointer move with no button held. The paths under way are state that all drags share, so
 * the steps build on each other.
 */
import type { DragEvent } from 'react';
import { expect, test } from 'vitest';
import { startRowDrag } from '../tree/tree-drops.ts';
import { DRAGGED_PATH, draggedPaths, startDrag } from './dragging.ts';

const drag = (dataTransfer = new DataTransfer()) =>
  ({ currentTarget: document.createElement('div'), dataTransfer }) as unknown as DragEvent;

test('a drop takes what is being dragged out of the app, and no path that a page has put into a drag of its own', () => {
  const forged = drag();
  forged.dataTransfer.setData(DRAGGED_PATH, 'ada/Papers');
  forged.dataTransfer.setData('application/x-lumivex-paths', 'ada/Papers\nada/Plan.html');
  forged.dataTransfer.setData('text/plain', 'ada/Papers');
  expect(draggedPaths(forged)).toEqual([]);

  const own = drag();
  startDrag(own, { path: 'ada/Plan.html' } as never, new Set(['ada/Plan.html', 'ada/Notes.html']));
  expect(draggedPaths(drag(own.dataTransfer))).toEqual(['ada/Plan.html', 'ada/Notes.html']);
  // Lines are judged one by one: Plan is under way by now, Papers isn't.
  expect(draggedPaths(forged)).toEqual(['ada/Plan.html']);
  own.currentTarget.dispatchEvent(new Event('dragend'));
  expect(draggedPaths(own)).toEqual([]);

  const row = drag();
  startRowDrag(row, 'ada/Plan.html');
  window.dispatchEvent(new PointerEvent('pointermove', { buttons: 1 }));
  expect(draggedPaths(row)).toEqual(['ada/Plan.html']);
  // What was moved is no longer there to hear of the end.
  window.dispatchEvent(new PointerEvent('pointermove'));
  expect(draggedPaths(row)).toEqual([]);
});
