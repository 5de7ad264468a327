import { mapOfRows } from '../../sheets/grid/address-map.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '../../sheets/grid-attrs.ts';
import type { ChartCell, ChartTable } from './chart-types.ts';
import { withAmounts } from './written-amounts.ts';

/** How a table is reached: the live one in a page, or one of parsed HTML. Drawn parts of charts are left out. */
export interface ChartIO<Table, Row, Cell> {
  sections(table: Table): { head: Row[]; body: Row[]; foot: Row[]; loose: Row[] };
  cells(row: Row): Cell[];
  text(cell: Cell): string;
  attr(element: Row | Cell, name: string): string | null;
  /** The language that governs the table. */
  lang(table: Table): string;
}

/**
 * The last row of the head names the columns; without a head, the first row does. A merged cell speaks for each row that it covers,
 * and of its columns only for the first: a heading across the table is no amount.
 */
export function readChartTableIO<Table, Row, Cell>(
  io: ChartIO<Table, Row, Cell>,
  table: Table,
  id: string,
  { visibleOnly = false }: { visibleOnly?: boolean } = {},
): ChartTable {
  const { head, body, foot, loose } = io.sections(table);
  const placed = (rows: Row[]) => {
    const { at, anchor } = mapOfRows(rows.map(io.cells), io.attr);
    return rows.map((row, index) => {
      const cells = at[index]!.map((cell, col) => (cell && anchor.get(cell)!.col === col ? cell : null));
      return { row, cells: cells.slice(0, cells.findLastIndex((cell) => cell !== null) + 1) };
    });
  };
  const data = placed([...loose, ...body]);
  const header = placed(head).at(-1) ?? data.shift();
  const shown = visibleOnly ? data.filter(({ row }) => io.attr(row, 'hidden') === null) : data;
  const read = ({ cells }: { cells: (Cell | null)[] }) => cells.map((cell) => readCell(io, cell));
  return {
    id,
    headers: header ? header.cells.map((cell) => readCell(io, cell).text) : [],
    rows: withAmounts(shown.map(read), io.lang(table)),
    footer: placed(foot).map(read),
  };
}

function readCell<Table, Row, Cell>(io: ChartIO<Table, Row, Cell>, cell: Cell | null): ChartCell {
  if (cell === null) return { text: '', raw: null, format: null, formula: null };
  const [kind, currency] = [GRID_VIEW_ATTRS.format, GRID_VIEW_ATTRS.currency].map((name) =>
    io.attr(cell, name),
  );
  return {
    text: io.text(cell).trim(),
    raw: io.attr(cell, GRID_ATTRS.value),
    format: kind === 'currency' && currency && currency !== 'USD' ? `${kind}:${currency}` : (kind ?? null),
    formula: io.attr(cell, GRID_ATTRS.formula),
  };
}
