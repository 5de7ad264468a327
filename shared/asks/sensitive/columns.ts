// In a table, what a value is stands at the head of its column, with other rows between.

export interface Column {
  heading: string;
  /** The first ones that aren't empty. */
  cells: string[];
}

const MOST_CELLS = 20;
const MOST_COLUMNS = 400;
const LONGEST_HEADING = 60;
const WIDE_GAP = / {3,}/;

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

/** It stands in each line; others may stand in what somebody has noted there. */
function markOf(text: string): string | null {
  const lines = text.slice(0, 4000).split('\n');
  const counted = ['\t', ';', '|', ','].map((mark) => ({
    mark,
    count: lines.filter((line) => line.includes(mark)).length,
  }));
  const most = counted.reduce((first, other) => (other.count > first.count ? other : first));
  return most.count > 0 ? most.mark : null;
}

function cellsOf(line: string, mark: string | null): string[] {
  if (!mark || mark === '\t') return line.split(line.includes('\t') ? '\t' : WIDE_GAP).map(bare);
  const cells: string[] = [];
  let isQuoted = false;
  let cell = '';
  for (const sign of line) {
    if (sign === '"') isQuoted = !isQuoted;
    if (sign === mark && !isQuoted) {
      cells.push(bare(cell));
      cell = '';
    } else cell += sign;
  }
  return [...cells, bare(cell)];
}

function bare(cell: string): string {
  return cell
    .trim()
    .replace(/^"(.*)"$/, '$1')
    .trim();
}
