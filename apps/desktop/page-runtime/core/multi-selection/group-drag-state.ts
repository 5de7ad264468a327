/** The move of a multi-selection that is under way, from the press on. */
export interface Baseline {
  el: HTMLElement;
  inlineTransform: string;
  /** There for an element that flows with its line: only as a box of its own can it be moved. */
  inlineDisplay?: string;
}

export interface GroupDrag {
  startX: number;
  startY: number;
  baselines: Baseline[];
  /** The pointer has left the place of the press. */
  moved: boolean;
  /** The pointer that a drag by the handle follows; null for a press inside the group. */
  pointerId: number | null;
}

export let groupDragState: GroupDrag | null = null;

export function setGroupDragState(drag: GroupDrag | null): void {
  groupDragState = drag;
}
