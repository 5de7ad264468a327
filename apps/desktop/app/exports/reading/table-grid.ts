/** The rows of a table as a grid: a cell that spans others is followed by empty ones. */
export function gridOf(table: HTMLTableElement): { header: boolean; cells: (Element | null)[] }[] {
  const rows = [...table.rows].filter(({ cells }) => cells.length);
  const grid: (Element | null)[][] = rows.map(() => []);
  for (const [at, { cells }] of rows.entries()) {
    let column = 0;
    for (const cell of cells) {
      // Undefined is a free place and null one that a span covers. Below a cell with rowspan 2 in
      // column 0, the next row's first cell therefore moves to column 1.
      while (grid[at]![column] !== undefined) column++;
      const below = Math.min(rows.length, at + Math.max(1, cell.rowSpan));
      const right = column + Math.min(cell.colSpan, WIDEST_SPAN);
      for (let row = at; row < below; row++) {
        for (let to = column; to < right; to++) grid[row]![to] = row === at && to === column ? cell : null;
      }
    }
  }
  // Array.from also visits holes, left where a span from above lies further right than the row's
  // own cells, and makes them null.
  return rows.map((row, at) => ({
    header:
      row.parentElement?.localName === 'thead' || [...row.cells].every(({ localName }) => localName === 'th'),
    cells: Array.from(grid[at]!, (cell) => cell ?? null),
  }));
}

const WIDEST_SPAN = 100;
