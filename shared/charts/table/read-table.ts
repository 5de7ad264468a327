import { GRID_ATTRS, GRID_VIEW_ATTRS } from '../../sheets/grid-attrs.ts';
import type { ChartCell, ChartTable } from './chart-types.ts';

/** How a table is reached: the live one in a page, or one of parsed HTML. Drawn parts of charts are left out. */
export interface ChartIO<Table, Row, Cell> {
  sections(table: Table): { head: Row[]; body: Row[]; foot: Row[]; loose: Row[] };
  cells(row: Row): Cell[];
  text(cell: Cell): string;
  attr(element: Row | Cell, name: string): string | null;
}

/** The last row of the head names the columns; without a head, the first row does. */
export function readChartTableIO<Table, Row, Cell>(
  io: ChartIO<Table, Row, Cell>,
  table: Table,
  id: string,
  { visibleOnly = false }: { visibleOnly?: boolean } = {},
): ChartTable {
  const { head, body, foot, loose } = io.sections(table);
  const data = [...loose, ...body];
  const header = head.at(-1) ?? data.shift();
  const shown = visibleOnly ? data.filter((row) => io.attr(row, 'hidden') === null) : data;
  const read = (row: Row) => io.cells(row).map((cell) => readCell(io, cell));
  return {
    id,
    headers: header ? io.cells(header).map((cell) => io.text(cell).trim()) : [],
    rows: shown.map(read),
    footer: foot.map(read),
  };
}

function readCell<Table, Row, Cell>(io: ChartIO<Table, Row, Cell>, cell: Cell): ChartCell {
  return {
    text: io.text(cell).trim(),
    raw: io.attr(cell, GRID_ATTRS.value),
    format: io.attr(cell, GRID_VIEW_ATTRS.format),
    formula: io.attr(cell, GRID_ATTRS.formula),
  };
}
