/** Which cells of a grid the person has in hand. Reading it is free; whoever selects for them calls `setGridSelection`. */

/** The cell that holds the caret. Null while it is outside every grid. */
export let activeGridCell: HTMLTableCellElement | null = null;
/** Where the selected block began, and where it ends. */
export let gridSelAnchor: HTMLTableCellElement | null = null;
export let gridSelFocus: HTMLTableCellElement | null = null;
/** The cell whose formula is being typed: nothing else writes in it. */
export let formulaEditCell: HTMLTableCellElement | null = null;
/** The block is being drawn with the pointer. */
export let gridSelDragging = false;

export function setActiveGridCell(cell: HTMLTableCellElement | null): void {
  activeGridCell = cell;
}

export function setSelectionCorners(
  anchor: HTMLTableCellElement | null,
  focus: HTMLTableCellElement | null,
): void {
  gridSelAnchor = anchor;
  gridSelFocus = focus;
}

export function setFormulaEditCell(cell: HTMLTableCellElement | null): void {
  formulaEditCell = cell;
}

export function setGridSelDragging(isDragging: boolean): void {
  gridSelDragging = isDragging;
}
