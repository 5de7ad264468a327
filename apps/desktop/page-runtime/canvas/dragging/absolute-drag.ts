/**
 * Drags a box that stands freely on a slide or another canvas. With Alt or Meta it is drawn to the canvas and to the boxes
 * beside it. While it moves only its look changes; the release gives it new coordinates.
 */
import type { EditorProfile } from '#shared/page/format/visual-contracts.ts';
import { GROUP_DRAG_THRESHOLD } from '../../core/hover/gesture-phase.ts';
import {
  computeGroupSnap,
  forgetGroupSnap,
  setGroupSnapBypass,
  snapGroupTo,
} from '../../core/multi-selection/group-snap.ts';
import type { BoxDrag } from '../../core/neighbours/canvas.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { isAbsolutelyPositioned, isGridPositioned, placedChildren } from '../layout/placement-tests.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import { recordGesture } from '../placing/gesture-step.ts';
import {
  clearSnapGuides,
  hideGridPreview,
  renderGroupSnapGuides,
  showCanvasGuides,
} from '../placing/guides.ts';
import { commitAbsoluteMove, readInlineTransform } from '../placing/move.ts';
import { beginDragLift, beginDragMode, endDragMode } from './lift.ts';
import { dropIntoOtherContainer, uprightBoxOf } from './other-container.ts';
import { beginShownMove, type ShownMove } from './shown-move.ts';

export function createAbsoluteDrag(box: HTMLElement, startX: number, startY: number): BoxDrag {
  const profile = contractProfileFor(box);
  const canvas = box.parentElement;
  // Stays null until the pointer has gone far enough. Until then `commit` and `cancel` do nothing,
  // so a plain press changes nothing here.
  let running: { shown: ShownMove; land: () => void; snaps: boolean } | null = null;
  // The pointer's latest position, with the shift as drawn to the lines, which may differ from the
  // pointer's own.
  let last = { x: startX, y: startY, dx: 0, dy: 0 };

  const end = () => {
    running?.land();
    running?.shown.back();
    forgetGroupSnap();
    clearSnapGuides();
    hideGridPreview();
    endDragMode();
  };

  return {
    get moved() {
      return running !== null;
    },
    move(x, y, event) {
      // Measured from the press each time, not from the last move, so a snap or a rounding never
      // adds up.
      const dx = x - startX;
      const dy = y - startY;
      if (!running) {
        // Enough on one axis is enough. Once running, this is not asked again, so the box can be
        // brought back to where it began.
        if (Math.abs(dx) < GROUP_DRAG_THRESHOLD && Math.abs(dy) < GROUP_DRAG_THRESHOLD) return false;
        // The lines are gathered once, before the box is lifted or shifted, because the shifts are
        // measured from its resting place.
        const snaps = profile !== null && gatherBoxSnapTargets(box, profile, canvas);
        running = { shown: beginShownMove(box), land: beginDragLift(box, canvas), snaps };
        beginDragMode();
      }
      // Read at each move, so the pull can be switched on and off in the middle of a drag.
      const { altKey, metaKey } = event as MouseEvent;
      const isDrawn = running.snaps && (altKey || metaKey);
      setGroupSnapBypass(!isDrawn);
      const snapped = computeGroupSnap(dx, dy);
      last = { x, y, dx: snapped.dx, dy: snapped.dy };
      running.shown.by(last.dx, last.dy);
      renderGroupSnapGuides(snapped.guideX, snapped.guideY);
      // `snaps` is true only with a profile, which is why `profile!` holds here.
      if (isDrawn && canvas) showCanvasGuides(canvas, profile!.snap);
      return true;
    },
    commit() {
      if (!running) return;
      // Has to be taken before `end`, which puts the box's look back to where the drag began.
      const drawn = uprightBoxOf(box);
      end();
      // A box that has left the page gets no step, and one that another container has taken is not
      // moved a second time.
      if (!box.isConnected || dropIntoOtherContainer(box, last, drawn)) return;
      recordGesture(commitAbsoluteMove(box, last, readInlineTransform(box)), 'move-absolute', [box]);
      selectElementForEdit(box);
    },
    cancel() {
      if (!running) return;
      end();
      if (box.isConnected) selectElementForEdit(box);
    },
  };
}

/** Finds the lines that a box is drawn to, and answers whether there are any. */
export function gatherBoxSnapTargets(
  box: Element,
  { snap, coordinate }: EditorProfile,
  container: Element | null,
): boolean {
  // Comes before the early return, so that a box without a container keeps no lines of an earlier
  // drag.
  forgetGroupSnap();
  if (!container) return false;
  const xs: number[] = [];
  const ys: number[] = [];
  // Each share gives one line per axis. A container with left 100 and width 600 gives x 100 and
  // 700 for its margins, 400 for its centre, 300 and 500 for its thirds.
  const addShares = ({ left, top, width, height }: DOMRect, shares: readonly number[]) => {
    for (const share of shares) {
      xs.push(left + share * width);
      ys.push(top + share * height);
    }
  };
  const around = container.getBoundingClientRect();
  if (snap.includes('container-margins')) addShares(around, [0, 1]);
  if (snap.includes('container-center')) addShares(around, [1 / 2]);
  if (snap.includes('container-thirds')) addShares(around, [1 / 3, 2 / 3]);
  if (snap.includes('siblings')) {
    const isPlaced = coordinate === 'grid-cells' ? isGridPositioned : isAbsolutelyPositioned;
    for (const sibling of placedChildren(container)) {
      if (sibling === box || !isPlaced(sibling)) continue;
      const drawn = sibling.getBoundingClientRect();
      // A sibling that isn't rendered measures as all zeros and would put lines at the corner of
      // the window. One that is flat in a single direction still counts.
      if (drawn.width || drawn.height) addShares(drawn, [0, 1 / 2, 1]);
    }
  }
  snapGroupTo(box.getBoundingClientRect(), xs, ys);
  // `addShares` fills both lists together, so one of them answers for both.
  return xs.length > 0;
}
