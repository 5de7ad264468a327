/** What Vyr is told when the caret stands in a table's cell. */

export interface TableCellContext {
  /** What heads the column. */
  column: string;
  /** How many letters a suggestion may have. */
  room: number;
  /** The rows above and the cells before it, ending with what was typed in the cell. */
  before: string;
}
