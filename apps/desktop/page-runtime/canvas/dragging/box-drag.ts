import type { BoxDrag } from '../../core/neighbours/canvas.ts';
import { createMemberDrag } from '../arranging/group-members.ts';
import { isAbsolutelyPositioned, isGridPositioned, isSoleBoxContent } from '../layout/placement-tests.ts';
import { layoutContextFor } from '../layout-contexts.ts';
import { refusesGesture } from '../placing/gesture-step.ts';
import { createAbsoluteDrag } from './absolute-drag.ts';
import { createFlowReorderDrag } from './flow-drag.ts';
import { createGridDrag } from './grid-drag.ts';

/** The drag for a box as its page places it: freely, in cells, or in the flow. Null when it can't be moved. */
export function createBoxDrag(
  pressed: HTMLElement,
  x: number,
  y: number,
  options: { clamped: boolean },
): BoxDrag | null {
  const box = cellsHolding(pressed) ?? pressed;
  if (refusesGesture(box)) return null;
  if (isAbsolutelyPositioned(box)) return createAbsoluteDrag(box, x, y);
  const member = createMemberDrag(box, x, y);
  if (member) return member;
  return (isGridPositioned(box) && createGridDrag(box, x, y, options)) || createFlowReorderDrag(box, x, y);
}

/** Words that have a block of a grid to themselves have nothing there to be moved among: the block moves. */
function cellsHolding(el: HTMLElement): HTMLElement | null {
  const context = layoutContextFor(el);
  if (context?.profile.coordinate !== 'grid-cells') return null;
  let box = el.parentElement;
  while (box && box.parentElement !== context.container) box = box.parentElement;
  return box && isGridPositioned(box) && isSoleBoxContent(el, box) ? box : null;
}
