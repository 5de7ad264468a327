/** The move of a multi-selection that is under way, from the press on. */
import type { ShownMove } from '../input/shown-move.ts';
import type { MoveRoom } from '../neighbours/canvas.ts';

export interface Baseline {
  el: HTMLElement;
  shown: ShownMove;
}

export interface GroupDrag {
  startX: number;
  startY: number;
  baselines: Baseline[];
  /** As far as every member can go: the group keeps its shape at the edge of a slide. */
  room: MoveRoom;
  /** The pointer has left the place of the press. */
  moved: boolean;
  /** The pointer that a drag by the handle follows; null for a press inside the group. */
  pointerId: number | null;
}

export let groupDragState: GroupDrag | null = null;

export function setGroupDragState(drag: GroupDrag | null): void {
  groupDragState = drag;
}
