// In a table, a number's label stands at the head of its column, with other rows between. Each cell is read here as a line
// of its own, behind the heading that it stands under.

import { type ReadLine, readLine } from './find-lines.ts';

export interface HeadedCell extends ReadLine {
  /** The line of the cell, and how far its offsets are from those in that line. */
  line: number;
  shift: number;
}

interface Cell {
  text: string;
  start: number;
}

const LONGEST_HEADING = 60;
const GAP = / {3,}/g;

/** Columns are told by the wide gaps between them; rows belong to the nearest headings above with as many cells. */
export function headedCells(lines: readonly ReadLine[]): HeadedCell[] {
  const headings = new Map<number, Cell[]>();
  return lines.flatMap(({ text, page }, line) => {
    const cells = cellsOf(text);
    if (cells.length < 2) return [];
    if (!/\d{4}/.test(text) && cells.every((cell) => cell.text.length <= LONGEST_HEADING)) {
      headings.set(cells.length, cells);
      return [];
    }
    const heads = headings.get(cells.length);
    return cells.flatMap((cell, column) => {
      if (!heads || cell.text.replace(/\D/g, '').length < 4) return [];
      const head = `${heads[column]!.text}: `;
      return {
        ...readLine({ text: head + cell.text, ...(page !== undefined && { page }) }),
        line,
        shift: cell.start - head.length,
      };
    });
  });
}

function cellsOf(text: string): Cell[] {
  const cells: Cell[] = [];
  let start = 0;
  for (const { 0: gap, index } of text.matchAll(GAP)) {
    if (index > start) cells.push({ text: text.slice(start, index), start });
    start = index + gap.length;
  }
  if (start < text.length) cells.push({ text: text.slice(start), start });
  return cells;
}
