/** The handle at a multi-selection: it is dragged, or moves the group with the arrow keys while it has the focus. */
import { beginGroupDragFromHandle, cancelGroupDrag, endNudge, nudgeGroup } from './group-drag.ts';
import { clearMultiSelection } from './multi-selection.ts';
import { whenControlIsMade } from './multi-union.ts';

export function installGroupHandle(): void {
  whenControlIsMade((control, handle) => {
    control.addEventListener('keydown', (event) => {
      // A drag under way takes the Escape: when cancelGroupDrag answers true the selection stays,
      // and it takes a further Escape to clear it.
      if (event.key !== 'Escape' || cancelGroupDrag()) return;
      event.preventDefault();
      clearMultiSelection();
    });
    followHandle(handle);
  });
}

function followHandle(handle: HTMLElement): void {
  handle.addEventListener('pointerdown', (event) => {
    if (event.button !== 0) return;
    beginGroupDragFromHandle(handle, event.clientX, event.clientY, event.pointerId);
  });
  handle.addEventListener('keydown', (event) => {
    const by = event.shiftKey ? FAR_STEP_PX : STEP_PX;
    // Any key missing from STEPS gives 0, 0 and leaves before preventDefault, so Tab and the rest
    // keep their usual meaning. Shift with ArrowDown gives 0 and 1 * 10, a move of 10 pixels down.
    const [dx, dy] = STEPS[event.key] ?? [0, 0];
    if (!dx && !dy) return;
    nudgeGroup(dx * by, dy * by);
    event.preventDefault();
    event.stopPropagation();
  });
  handle.addEventListener('keyup', endNudge);
  // When the focus leaves while a key is held, its keyup goes elsewhere, so the blur has to close
  // the run of nudges.
  handle.addEventListener('blur', endNudge);
}

const STEP_PX = 1;
const FAR_STEP_PX = 10;

const STEPS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
