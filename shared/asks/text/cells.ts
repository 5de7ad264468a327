// The cells of a line of a table: apart by tabs, wide gaps or dots, or by the mark of a list that has only such marks.

const WIDE_GAP = / {3,}| ?\.{4,} ?/;

/** The mark of a list: it stands in each line; others may stand in what somebody has noted there. */
export function markOf(text: string): string | null {
  const lines = text.slice(0, 4000).split('\n');
  const counted = ['\t', ';', '|', ','].map((mark) => ({
    mark,
    count: lines.filter((line) => line.includes(mark)).length,
  }));
  const most = counted.reduce((first, other) => (other.count > first.count ? other : first));
  return most.count > 0 ? most.mark : null;
}

export function cellsOf(line: string, mark: string | null): string[] {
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
