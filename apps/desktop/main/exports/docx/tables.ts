// Tables of a page, and those that put side by side what stood so on the page.
import {
  AlignmentType,
  BorderStyle,
  type IBorderOptions,
  type Paragraph,
  ShadingType,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  VerticalAlignTable,
  WidthType,
} from 'docx';
import type { DocxBlock, DocxCell, DocxParagraph, DocxTable } from '#shared/exports/docx-model.ts';
import { columnRoom, scaledBlocks, scaledRuns } from './column-room.ts';
import { DOCX_TEXT_WIDTH_TWIPS } from './measures.ts';

/**
 * Where a table or a cell's content stands. buildTable takes one for its own surroundings and
 * hands `write` a new one per cell, so that a table nested in a cell is measured against that cell
 * and not against the page.
 */
export interface CellPlace {
  behind: string;
  /** In twentieths of a point. */
  width: number;
  /** Colours are written out, also those that text has by default. */
  explicit: boolean;
}

/**
 * Lower bound, in twentieths of a point, for equal columns, for columns from percentages and for
 * the room inside a cell. It keeps a narrow cell from ending up with zero or negative width once
 * its margins are taken off.
 */
const LEAST_COLUMN = 120;
/** That of the cells in a document. */
const PAGE_CELL_ROOM = { top: 90, bottom: 90, left: 150, right: 150 };
/**
 * Margins of a cell in a cards table that has a fill or a line of its own; cells with neither take
 * the smaller BARE_ROOM. Neither is scaled.
 */
const CARD_ROOM = { top: 140, bottom: 140, left: 200, right: 200 };
const BARE_ROOM = { top: 40, bottom: 40, left: 100, right: 100 };

/**
 * Places the cells first, then settles the column widths, then builds rows from both. `write`
 * turns blocks into paragraphs and tables and is passed in, so that a cell can hold further
 * tables.
 */
export function buildTable(
  table: DocxTable,
  place: CellPlace,
  write: (blocks: readonly DocxBlock[], place: CellPlace) => (Paragraph | Table)[],
): Table {
  const isCards = table.layout === 'cards';
  const placed = placedRows(table.rows);
  // The last cell of the widest row tells how many columns there are. The 1 keeps a table without
  // rows from a division by zero in the next steps.
  const count = Math.max(1, ...placed.map((cells) => cells.at(-1)?.behind ?? 0));
  const columns = tableGrid(table.rows, place.width);
  const even = Math.max(LEAST_COLUMN, Math.floor(place.width / count));
  // tableGrid counts column spans but not cells that reach down, so its count can differ from the
  // placed one. With a cell over two rows beside one other, and two cells below, it finds 2
  // columns where the placing finds 3; then all columns are made equal.
  const shown = columns?.length === count ? columns : Array<number>(count).fill(even);
  const { sizes, scale } = isCards
    ? { sizes: shown, scale: 1 }
    : columnRoom(placed, shown, PAGE_CELL_ROOM.left + PAGE_CELL_ROOM.right);
  // Summed from the final sizes, since the lower bound can push them past place.width.
  const total = sizes.reduce((sum, width) => sum + width, 0);
  const heads = isCards ? 0 : headRows(table);
  const line: IBorderOptions = table.lines
    ? { style: BorderStyle.SINGLE, size: 4, color: table.lines }
    : { style: BorderStyle.NONE, size: 0, color: 'auto' };

  // `from` is the cell's first column as placedRows found it; the index within the row would give
  // the wrong widths beside a cell that reaches down.
  const cellOf = (cell: DocxCell, from: number): TableCell => {
    const width = sizes.slice(from, from + cell.colSpan).reduce((sum, own) => sum + own, 0);
    const isBox = cell.fill !== undefined || cell.line !== undefined;
    const room = !isCards ? scaledRoom(PAGE_CELL_ROOM, scale) : isBox ? CARD_ROOM : BARE_ROOM;
    // What the content of this cell sees: the cell's own fill or else the colour further out, and
    // the width left between the margins. Once `explicit` is true it stays true for everything
    // nested deeper.
    const inside: CellPlace = {
      behind: cell.fill ?? place.behind,
      width: Math.max(LEAST_COLUMN, width - room.left - room.right),
      explicit: place.explicit || isCards || cell.fill !== undefined,
    };
    // Used only for a cell without blocks; where there are blocks, the cell's runs, alignment and
    // line height are not written from here.
    const words: DocxParagraph = {
      kind: 'paragraph',
      runs: scaledRuns(cell.runs, scale),
      ...(cell.align && { align: cell.align }),
      ...(cell.lineHeight && { line: cell.lineHeight }),
    };
    // Between filled cards there is a gap, in the colour of the page.
    const edge: IBorderOptions = cell.line
      ? { style: BorderStyle.SINGLE, size: 6, color: cell.line }
      : { style: BorderStyle.SINGLE, size: 48, color: place.behind };
    return new TableCell({
      children: write(cell.blocks ? scaledBlocks(cell.blocks, scale) : [words], inside),
      columnSpan: cell.colSpan,
      margins: { marginUnitType: WidthType.DXA, ...room },
      width: { size: width, type: WidthType.DXA },
      ...(cell.rowSpan && cell.rowSpan > 1 && { rowSpan: cell.rowSpan }),
      ...(cell.fill && { shading: { type: ShadingType.CLEAR, color: 'auto', fill: cell.fill } }),
      ...(isCards && isBox && { borders: { top: edge, bottom: edge, left: edge, right: edge } }),
      ...(isEquationRow(table) && { verticalAlign: VerticalAlignTable.CENTER }),
    });
  };

  // With a fixed layout the widths below hold as given and are not fitted to the content, so the
  // column widths, the width of the table and those of the cells must all come from `sizes`.
  return new Table({
    columnWidths: sizes,
    width: { size: total, type: WidthType.DXA },
    layout: TableLayoutType.FIXED,
    ...(table.rtl && { visuallyRightToLeft: true }),
    ...(isCards && { alignment: AlignmentType.CENTER }),
    borders: {
      top: line,
      bottom: line,
      left: line,
      right: line,
      insideHorizontal: line,
      insideVertical: line,
    },
    rows: placed.map(
      (cells, at) =>
        new TableRow({
          children: cells.map(({ cell, from }) => cellOf(cell, from)),
          ...(at < heads && { tableHeader: true }),
          ...(!isCards && { cantSplit: true }),
        }),
    ),
  });
}

/**
 * Each side is rounded to a whole number. The order of the names on the left has to match that of
 * the array on the right.
 */
function scaledRoom({ top, bottom, left, right }: typeof PAGE_CELL_ROOM, scale: number): typeof PAGE_CELL_ROOM {
  const [high, low, first, last] = [top, bottom, left, right].map((side) => Math.round(side * scale));
  return { top: high!, bottom: low!, left: first!, right: last! };
}

/** Column widths in twentieths of a point; undefined when no row tells them all. */
export function tableGrid(rows: DocxTable['rows'], width = DOCX_TEXT_WIDTH_TWIPS): number[] | undefined {
  const count = columnCount(rows);
  // A single column needs no shares; the caller falls back to its equal width.
  if (count < 2) return undefined;
  // The row needs as many cells as there are columns, so a row with a cell across several columns
  // can't serve, and each cell needs a width above zero.
  const reference = rows.find(
    ({ cells }) => cells.length === count && cells.every(({ widthPct = 0 }) => widthPct > 0),
  );
  if (!reference) return undefined;
  // Shares are taken of the sum and not of 100, so 50 and 25 become two thirds and one third of
  // the width.
  const total = reference.cells.reduce((sum, { widthPct = 0 }) => sum + widthPct, 0);
  return reference.cells.map(({ widthPct = 0 }) =>
    Math.max(LEAST_COLUMN, Math.round((widthPct / total) * width)),
  );
}

/**
 * The widest row by column spans alone, with a span below 1 counted as 1, and 0 where there are no
 * rows.
 */
function columnCount(rows: DocxTable['rows']): number {
  return Math.max(
    0,
    ...rows.map(({ cells }) => cells.reduce((sum, { colSpan }) => sum + Math.max(1, colSpan), 0)),
  );
}

/**
 * `behind` is exclusive: a cell that starts in column 0 and spans two has 2 there, which is also
 * where the next cell may start.
 */
interface PlacedCell {
  cell: DocxCell;
  /** Its first column, and the one behind it. */
  from: number;
  behind: number;
}

/** Cells that reach down from rows above take their columns there. None reaches below the last row. */
function placedRows(rows: DocxTable['rows']): PlacedCell[][] {
  // One set of occupied columns per row. Rows are walked from the top, so a row's set is complete
  // before its own cells are placed.
  const taken = rows.map(() => new Set<number>());
  return rows.map(({ cells }, row) => {
    let column = 0;
    return cells.map((cell) => {
      while (taken[row]!.has(column)) column++;
      const from = column;
      // Cut to the rows that are left: a span of 9 in the second of three rows becomes 2.
      const rowSpan = Math.min(cell.rowSpan ?? 1, rows.length - row);
      // Moves past the cell and marks its columns in the rows below, not in its own, where
      // `column` has already moved on. A cell in column 0 that also covers the next row makes that
      // row start in column 1.
      for (; column < from + cell.colSpan; column++)
        for (let below = 1; below < rowSpan; below++) taken[row + below]!.add(column);
      return { cell: { ...cell, rowSpan }, from, behind: column };
    });
  });
}

/** The rows that are repeated on every page: those at the top that hold nothing but headings. */
function headRows({ rows }: DocxTable): number {
  // findIndex gives -1 when every row is headings, which becomes 0 here: such a table repeats
  // none.
  const first = rows.findIndex(({ cells }) => !cells.every(({ header }) => header));
  return Math.max(0, first);
}

/**
 * A cards table of one row with three cells, the first a spacer; its cells are centred from top to
 * bottom.
 */
function isEquationRow({ layout, rows }: DocxTable): boolean {
  const cells = rows[0]?.cells ?? [];
  return layout === 'cards' && rows.length === 1 && cells.length === 3 && cells[0]!.spacer === true;
}
