// How the sample papers are written down. A line is a paragraph; signs at its beginning say what else it is.
//
//   ^ Elbe Savings Bank | Fish Market 3        the letterhead: who writes, and where they are
//   # Title    ## Heading    - item    > to the right    _ small print at the foot of the page
//   : Item | Amount                            the names of a table's columns
//   Delivery | €24.00                          a row
//   = Total | €1,094.80                        what the rows come to
//   ~ M. Brandt, for the landlord | …          signatures
//   [floor-plan]                               a drawing
//   ---                                        a new page

export type Block =
  | { kind: 'head'; name: string; about: string }
  | { kind: 'title' | 'heading' | 'text' | 'item' | 'right' | 'foot' | 'drawing'; text: string }
  | { kind: 'table'; rows: TableRow[] }
  | { kind: 'signatures'; names: string[] }
  | { kind: 'gap' | 'page' };

export interface TableRow {
  kind: 'names' | 'row' | 'total';
  cells: string[];
}

type Line = Exclude<Block['kind'], 'table' | 'head' | 'signatures' | 'gap' | 'page' | 'drawing' | 'text'>;

const LINES: Readonly<Record<string, Line>> = {
  '#': 'title',
  '##': 'heading',
  '-': 'item',
  '>': 'right',
  _: 'foot',
};
const ROWS: Readonly<Record<string, TableRow['kind']>> = { ':': 'names', '=': 'total' };

export function blocksOf(source: string): Block[] {
  const blocks: Block[] = [];
  for (const line of source.trim().split('\n')) {
    const block = blockOf(line.trim());
    const last = blocks.at(-1);
    if (block.kind === 'table' && last?.kind === 'table') last.rows.push(...block.rows);
    else blocks.push(block);
  }
  return blocks;
}

function blockOf(line: string): Block {
  if (line === '') return { kind: 'gap' };
  if (line === '---') return { kind: 'page' };
  const drawing = /^\[([a-z-]+)\]$/.exec(line)?.[1];
  if (drawing) return { kind: 'drawing', text: drawing };
  const [, sign = '', rest = line] = /^(##?|[-_>^~:=]) (.*)$/.exec(line) ?? [];
  const cells = rest.split('|').map((cell) => cell.trim());
  if (sign === '^') return { kind: 'head', name: cells[0]!, about: cells[1] ?? '' };
  if (sign === '~') return { kind: 'signatures', names: cells };
  const named = LINES[sign];
  if (named) return { kind: named, text: rest };
  if (ROWS[sign] || cells.length > 1) return { kind: 'table', rows: [{ kind: ROWS[sign] ?? 'row', cells }] };
  return { kind: 'text', text: rest };
}
