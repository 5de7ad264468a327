/** What lies over a grid and is bound to its cells, such as a chart, goes along with its rows and columns. */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';

export interface GridFollowers {
  /** Rows or columns of the table have come, gone or moved. */
  follow(table: HTMLTableElement, edit: StructuralEdit): void;
  /** Cut cells are pasted elsewhere; `moved` says how a range reads then. Answers how to go along, or null when nothing has to. */
  followCells(table: HTMLTableElement, moved: (range: string) => string): (() => void) | null;
  /** What followed since the last call, for the undo step that the table's edit makes. */
  takeSteps(table: HTMLTableElement): UndoEntry[];
}

export const gridFollowers: GridFollowers = {
  follow: () => {},
  followCells: () => null,
  takeSteps: () => [],
};

export function provideGridFollowers(given: GridFollowers): void {
  Object.assign(gridFollowers, given);
}
