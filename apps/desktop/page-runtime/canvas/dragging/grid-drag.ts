/**
 * Drags a box from cell to cell of its grid, and the boxes that are grouped with it along. Released close to its cells, it
 * stands in them; further away it keeps the rest of the way as a shift.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { GROUP_DRAG_THRESHOLD } from '../../core/hover/gesture-phase.ts';
import type { BoxDrag } from '../../core/neighbours/canvas.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { groupMembersOf } from '../arranging/groups.ts';
import { gridLineOffsets, gridOrigin, nearestGridLine } from '../grid/grid-lines.ts';
import {
  applySubCellOffset,
  type GridPlacement,
  gridChannelFor,
  gridPlacementOps,
  readGridPlacement,
  readSubCellOffset,
  subCellOffsetOps,
} from '../grid/grid-placement.ts';
import type { ViewportRect } from '../grid/place-at-rectangle.ts';
import { recordGesture } from '../placing/gesture-step.ts';
import { clearSnapGuides, drawSnapGuides, hideGridPreview } from '../placing/guides.ts';
import { beginDragLift, beginDragMode, endDragMode } from './lift.ts';
import { dropIntoOtherContainer, uprightBoxOf } from './other-container.ts';
import { beginShownMove, restoreStyle, type ShownMove } from './shown-move.ts';

/** Released so near to its cells, a box stands in them. */
export const SNAP_PULL_PX = 8;

/** `clamped` keeps the box within the columns that the grid has. */
export function createGridDrag(
  box: HTMLElement,
  startX: number,
  startY: number,
  { clamped }: { clamped: boolean },
): BoxDrag | null {
  // Only a box with a parent and a readable placement can be dragged from cell to cell.
  const container = box.parentElement;
  const start = readGridPlacement(box);
  if (!container || !start) return null;
  // Lines and group are read once at the start, and each landing is worked out from the start and
  // the whole way gone, so small moves add up to no error.
  const geometry = gridLineOffsets(container);
  const peers = groupPeersOf(box);
  let running: { shown: ShownMove[]; land: () => void } | null = null;
  let last = { x: startX, y: startY };

  const landing = (dx: number, dy: number): GridPlacement => {
    const { cols, rows, colPitch, rowPitch } = geometry;
    const width = start.c2 - start.c1;
    const lastColumn = Math.max(1, Math.max(1, cols.length - 1) + 1 - width);
    const column = nearestGridLine(cols, (cols[start.c1 - 1] ?? 0) + dx, colPitch);
    const c1 = Math.max(1, clamped ? Math.min(column, lastColumn) : column);
    const r1 = Math.max(1, nearestGridLine(rows, (rows[start.r1 - 1] ?? 0) + dy, rowPitch));
    return { c1, c2: c1 + width, r1, r2: r1 + start.r2 - start.r1 };
  };
  const end = () => {
    running?.land();
    for (const shown of running?.shown ?? []) shown.back();
    clearSnapGuides();
    hideGridPreview();
    endDragMode();
  };

  return {
    get moved() {
      return running !== null;
    },
    move(x, y) {
      const dx = x - startX;
      const dy = y - startY;
      if (!running) {
        if (Math.abs(dx) < GROUP_DRAG_THRESHOLD && Math.abs(dy) < GROUP_DRAG_THRESHOLD) return false;
        running = { shown: [box, ...peers].map(beginShownMove), land: beginDragLift(box, container) };
        beginDragMode();
      }
      last = { x, y };
      for (const shown of running.shown) shown.by(dx, dy);
      const { left, right, top, bottom } = container.getBoundingClientRect();
      // Outside the container there is no guide, but the box goes on following the pointer.
      if (x < left || x > right || y < top || y > bottom) {
        clearSnapGuides();
        return true;
      }
      const { c1, r1 } = landing(dx, dy);
      const origin = gridOrigin(container);
      const { cols, rows, colGap, rowGap } = geometry;
      // Behind the first line the gap is added, since a box begins after the gap and not before
      // it.
      drawSnapGuides({
        vertical: origin.x + (cols[c1 - 1] ?? 0) + (c1 > 1 ? colGap : 0),
        horizontal: origin.y + (rows[r1 - 1] ?? 0) + (r1 > 1 ? rowGap : 0),
      });
      return true;
    },
    commit() {
      if (!running) return;
      // Measured before end() takes back the shift that the drag shows.
      const drawn = uprightBoxOf(box);
      end();
      // A box with others of its group on the grid stays in this grid; only one without them may
      // go into another container.
      if (!box.isConnected || (!peers.length && dropIntoOtherContainer(box, last, drawn))) return;
      const to = landing(last.x - startX, last.y - startY);
      // The others go by as many cells as the box really did, after its own limits, and all of it
      // is one gesture.
      const steps = [
        ...moveToCells(box, start, to, drawn),
        ...peers.flatMap((peer) => movedAlong(peer, to.c1 - start.c1, to.r1 - start.r1)),
      ];
      recordGesture(steps, 'move-grid', [box, ...peers]);
      selectElementForEdit(box);
    },
    cancel() {
      if (!running) return;
      end();
      if (box.isConnected) selectElementForEdit(box);
    },
  };
}

/** `released` is where the box was let go. */
function moveToCells(
  box: HTMLElement,
  start: GridPlacement,
  to: GridPlacement,
  released: ViewportRect,
): UndoEntry[] {
  const written = box.getAttribute('style');
  const steps = gridPlacementOps(box, start, to, gridChannelFor(box, start));
  // The cells are already written here, so the page can be asked whether it follows them. If not,
  // the old style comes back and there is nothing to record.
  if (steps.length && !standsAt(box, to)) {
    restoreStyle(box, written);
    return [];
  }
  const offset = readSubCellOffset(box);
  const inCells = box.getAttribute('style');
  // The shift is set to zero only to measure where the cells alone would put the box; then the
  // style with its shift is restored, and the rest is counted from there.
  applySubCellOffset(box, 0, 0);
  const landed = uprightBoxOf(box);
  restoreStyle(box, inCells);
  const [across, down] = mirrorOf(box);
  // Up to 8 px the box snaps into its cells: 8 gives 0, while 12.4 stays as 12.
  const rest = (px: number) => (Math.abs(px) <= SNAP_PULL_PX ? 0 : Math.round(px));
  const next = {
    ox: rest(released.left - landed.left) * across,
    oy: rest(released.top - landed.top) * down,
  };
  return [...steps, ...subCellOffsetOps(box, offset, next)];
}

/** In a narrow window a page may put its boxes below each other, whatever they say. */
function standsAt(box: Element, { c1, r1 }: GridPlacement): boolean {
  const { gridColumnStart, gridRowStart } = getComputedStyle(box);
  return gridColumnStart === String(c1) && gridRowStart === String(r1);
}

/** A mirrored box is shifted the other way by its transform. */
function mirrorOf(box: Element): [across: 1 | -1, down: 1 | -1] {
  // A single value counts for both axes, so "-1" mirrors both and "-1 1" only across. "none" is
  // not a number, is not below zero and so gives 1.
  const [across = 1, down = across] = getComputedStyle(box).scale.split(' ').map(Number);
  return [across < 0 ? -1 : 1, down < 0 ? -1 : 1];
}

function movedAlong(peer: HTMLElement, columns: number, rows: number): UndoEntry[] {
  const from = readGridPlacement(peer);
  if (!from) return [];
  const c1 = Math.max(1, from.c1 + columns);
  const r1 = Math.max(1, from.r1 + rows);
  const to = { c1, c2: c1 + from.c2 - from.c1, r1, r2: r1 + from.r2 - from.r1 };
  return gridPlacementOps(peer, from, to, gridChannelFor(peer, from));
}

/** The other boxes on the lines of the same grid that are grouped with this one. */
function groupPeersOf(box: Element): HTMLElement[] {
  return groupMembersOf(box).filter(
    (other) => other !== box && other.parentElement === box.parentElement && readGridPlacement(other),
  );
}
