import type { BoxDrag } from '../../core/neighbours/canvas.ts';
import { createMemberDrag } from '../arranging/group-members.ts';
import { isAbsolutelyPositioned, isGridPositioned } from '../layout/placement-tests.ts';
import { refusesGesture } from '../placing/gesture-step.ts';
import { createAbsoluteDrag } from './absolute-drag.ts';
import { createFlowReorderDrag } from './flow-drag.ts';
import { createGridDrag } from './grid-drag.ts';

/** The drag for a box as its page places it: freely, in cells, or in the flow. Null when it can't be moved. */
export function createBoxDrag(
  box: HTMLElement,
  x: number,
  y: number,
  options: { clamped: boolean },
): BoxDrag | null {
  if (refusesGesture(box)) return null;
  if (isAbsolutelyPositioned(box)) return createAbsoluteDrag(box, x, y);
  const member = createMemberDrag(box, x, y);
  if (member) return member;
  return (isGridPositioned(box) && createGridDrag(box, x, y, options)) || createFlowReorderDrag(box, x, y);
}
