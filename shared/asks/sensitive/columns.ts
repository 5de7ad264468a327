// In a table, what a value is stands at the head of its column, with other rows between.
import { cellsOf, markOf } from '../text/cells.ts';

export interface Column {
  heading: string;
  /** The first ones that aren't empty. */
  cells: string[];
}

const MOST_CELLS = 20;
const MOST_COLUMNS = 400;
const LONGEST_HEADING = 60;

/** Tables of a text that has tabs or wide gaps between its cells; with `isList`, also those of a file that has only marks there. */
export function columnsIn(text: string, isList = false): Column[] {
  const mark = isList ? markOf(text) : null;
  const columns: Column[] = [];
  let heads: Column[] = [];
  let isNew = true;
  for (const line of text.split('\n')) {
    const cells = cellsOf(line, mark);
    if (cells.filter(Boolean).length < 2) {
      // The next table may begin below.
      isNew = true;
      continue;
    }
    const isHeading = !/\d{3}/.test(line) && cells.every((cell) => cell.length <= LONGEST_HEADING);
    if (heads.length === 0 || (isNew && isHeading)) {
      heads = cells.map((heading) => ({ heading, cells: [] }));
      columns.push(...heads.filter(({ heading }) => heading));
      if (columns.length > MOST_COLUMNS) break;
    } else
      for (const [at, cell] of cells.entries())
        if (cell && heads[at] && heads[at].cells.length < MOST_CELLS) heads[at].cells.push(cell);
    isNew = false;
  }
  return columns.filter(({ cells }) => cells.length > 0);
}
