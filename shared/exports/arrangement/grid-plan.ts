// Lays the members of several bands into the cells of one table, so that what begins at the same place on the page stands
// in the same column.
import { type Band, rectRight } from './bands.ts';
import type { Box } from './box.ts';
import { columnWidthPercents, tenths } from './row-fit.ts';

export interface GridPlan {
  rows: GridCell[][];
}

export interface GridCell {
  /** The box that fills the cell; none in a spacer. */
  index?: number;
  colSpan: number;
  /** In percent. */
  widthPct: number;
}

/** Each band has at least two members. Listed from right to left, they are planned for a table that reads so. */
export function planGrid(boxes: readonly Box[], bands: readonly Band[], container: Box): GridPlan {
  const isFlipped = bands.some((band) => boxes[band[0]!]!.x > boxes[band.at(-1)!]!.x);
  const measured = boxes.map(
    (box): Box => ({ ...box, x: isFlipped ? rectRight(container) - rectRight(box) : box.x - container.x }),
  );
  const lines = columnLines(measured, bands, Math.max(8, container.w * 0.02));
  const aligned = lines.length > MOST_COLUMNS ? [null] : bands.map((band) => cellsOf(measured, band, lines));
  const spans = aligned.every((row) => row !== null) ? aligned : bands.map((band) => byPlace(band, bands));
  return { rows: withWidths(measured, spans) };
}

/** With more, the members hardly line up, and each just takes the next column. */
const MOST_COLUMNS = 12;

type Cell = Omit<GridCell, 'widthPct'>;

/** Where columns begin. */
function columnLines(boxes: readonly Box[], bands: readonly Band[], tolerance: number): number[] {
  const starts = bands
    .flat()
    .map((index) => boxes[index]!.x)
    .sort((a, b) => a - b);
  return starts.filter((start, at) => at === 0 || start - starts[at - 1]! > tolerance);
}

/** Null when two members would need the same column. */
function cellsOf(boxes: readonly Box[], band: Band, lines: readonly number[]): Cell[] | null {
  const begins = band.map((index) => lines.findLastIndex((line) => line <= boxes[index]!.x));
  const cells: Cell[] = [];
  let column = 0;
  for (const [at, index] of band.entries()) {
    const begin = begins[at]!;
    const next = begins[at + 1] ?? lines.length;
    if (begin < column || next <= begin) return null;
    if (begin > column) cells.push({ colSpan: begin - column });
    const behind = lines.findIndex((line, of) => of > begin && line >= rectRight(boxes[index]!) - 2);
    column = Math.min(next, behind < 0 ? lines.length : behind);
    cells.push({ index, colSpan: column - begin });
  }
  if (column < lines.length) cells.push({ colSpan: lines.length - column });
  return cells;
}

function byPlace(band: Band, bands: readonly Band[]): Cell[] {
  const missing = Math.max(...bands.map(({ length }) => length)) - band.length;
  const cells: Cell[] = band.map((index) => ({ index, colSpan: 1 }));
  return missing ? [...cells, { colSpan: missing }] : cells;
}

function withWidths(boxes: readonly Box[], rows: readonly Cell[][]): GridCell[][] {
  const count = rows[0]!.reduce((sum, { colSpan }) => sum + colSpan, 0);
  const widths = Array<number>(count).fill(0);
  // What fills a single column says how wide that is; a column that only wider things cross takes what they leave.
  const filled = rows.flatMap((row) => {
    let column = 0;
    return row.flatMap(({ index, colSpan }) => {
      const from = column;
      column += colSpan;
      return index === undefined ? [] : [{ from, colSpan, width: boxes[index]!.w }];
    });
  });
  for (const { from, colSpan, width } of filled.sort((a, b) => a.colSpan - b.colSpan)) {
    const columns = widths.slice(from, from + colSpan);
    const open = columns.filter((known) => !known).length;
    const rest = width - columns.reduce((sum, known) => sum + known, 0);
    for (let at = from; open && at < from + colSpan; at++) widths[at] ||= Math.max(1, rest / open);
  }
  const shares = columnWidthPercents(
    widths.map((w) => ({ x: 0, y: 0, w, h: 0 })),
    widths.map((_, at) => at),
  );
  return rows.map((row) => {
    let column = 0;
    return row.map((cell) => {
      const own = shares.slice(column, (column += cell.colSpan));
      return { ...cell, widthPct: tenths(own.reduce((sum, share) => sum + share, 0)) };
    });
  });
}
