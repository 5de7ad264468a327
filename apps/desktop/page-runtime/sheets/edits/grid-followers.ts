/** What lies over a grid and is bound to its cells, such as a chart, goes along with its rows and columns. */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';

export interface GridFollowers {
  /** Rows or columns of the table have come, gone or moved. */
  follow(table: HTMLTableElement, edit: StructuralEdit): void;
  /** What followed since the last call, for the undo step that the table's edit makes. */
  takeSteps(table: HTMLTableElement): UndoEntry[];
}

export const gridFollowers: GridFollowers = { follow: () => {}, takeSteps: () => [] };

export function provideGridFollowers(given: GridFollowers): void {
  Object.assign(gridFollowers, given);
}
