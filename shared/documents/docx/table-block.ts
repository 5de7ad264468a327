// A table of a Word file as one of a document.
import type { Element } from 'domhandler';
import { attr, childrenOf, first, isOn, nameOf, unwrapped, within } from './archive.ts';
import { fillOf, onColour } from './letter-looks.ts';
import type { InlineContext } from './paragraphs.ts';
import { type DocxStyles, tableStyle } from './styles.ts';
import { tableLook } from './table-look.ts';

/** What the words of a cell stand on, and what its table says of their letters. */
export type CellLetters = Pick<InlineContext, 'isOnColour' | 'isOnDark' | 'tableLetters'>;

/** Empty for a table without rows. `blocksIn` writes what stands in a cell. */
export function tableHtml(
  table: Element,
  { styles }: { styles: DocxStyles },
  blocksIn: (cell: Element, letters: CellLetters) => readonly string[],
): string {
  // A row that was deleted, and not accepted yet, is gone.
  const lines = [...unwrapped(table)].filter((el) => nameOf(el) === 'tr' && !first(el, 'trPr', 'del'));
  if (!lines.length) return '';
  const rows = placedCells(lines);
  const columns = Math.max(...rows.map((cells) => (cells.at(-1)?.from ?? 0) + (cells.at(-1)?.span ?? 0)));
  const lookOf = tableLook(table, styles, { rows: rows.length, columns });
  const isBare = !hasLines(table, styles);
  // Its first column is the one on the right; what its cells say has a direction of its own.
  const isRtl = isOn(first(table, 'tblPr', 'bidiVisual')) === true;
  const [around, inside] = isRtl ? [' dir="rtl"', ' dir="ltr"'] : ['', ''];

  function cellHtml({ cell, span, from, rows: height }: PlacedCell, row: number, tag: string): string {
    const spans = (span > 1 ? ` colspan="${span}"` : '') + (height > 1 ? ` rowspan="${height}"` : '');
    const own = first(cell, 'tcPr');
    const look = lookOf({ row, from, span });
    const fill = first(own, 'shd') ? fillOf(own) : look.fill;
    const blocks = blocksIn(cell, { ...(fill && onColour(fill)), tableLetters: look.letters });
    const { align, html } = cellContent(blocks);
    const css = [align, fill && `background-color:${fill}`, isBare && 'border:none'].filter(Boolean).join(';');
    return `<${tag}${inside}${spans}${css && ` style="${css}"`}>${html}</${tag}>`;
  }

  const html = rows.map((cells, row) => {
    const tag = isHead(lines[row]!) ? 'th' : 'td';
    const written = cells.filter(({ goesOn }) => !goesOn).map((cell) => cellHtml(cell, row, tag));
    // Its first cell stands below another than the first of the table.
    const left = emptyBefore(lines[row]!);
    if (left) written.unshift(`<td${left > 1 ? ` colspan="${left}"` : ''} style="border:none"><br></td>`);
    return `<tr>${written.join('')}</tr>`;
  });
  const heads = headsOf(lines, rows);
  const head = heads ? `<thead>${html.slice(0, heads).join('')}</thead>` : '';
  return `<table${around}>${columnsOf(table)}${head}<tbody>${html.slice(heads).join('')}</tbody></table>`;
}

interface PlacedCell {
  cell: Element;
  /** Its first column, and how many columns and rows it takes. */
  from: number;
  span: number;
  rows: number;
  /** It belongs to the one above it. */
  goesOn: boolean;
}

function placedCells(lines: readonly Element[]): PlacedCell[][] {
  const rows = lines.map((row) => {
    let col = emptyBefore(row);
    const inRow = [...unwrapped(row)].filter((el) => nameOf(el) === 'tc');
    return inRow.map((cell): PlacedCell => {
      const properties = first(cell, 'tcPr');
      const span = Math.max(1, Number(attr(first(properties, 'gridSpan'), 'val')) || 1);
      const merge = first(properties, 'vMerge');
      const from = col;
      col += span;
      return { cell, span, from, goesOn: merge !== undefined && attr(merge, 'val') !== 'restart', rows: 1 };
    });
  });
  for (const [at, cells] of rows.entries()) {
    for (const one of cells) {
      if (one.goesOn) continue;
      while (rows[at + one.rows]?.some(({ from, goesOn }) => goesOn && from === one.from)) one.rows++;
    }
  }
  return rows;
}

function emptyBefore(row: Element): number {
  return Number(attr(first(row, 'trPr', 'gridBefore'), 'val')) || 0;
}

function isHead(row: Element): boolean {
  return isOn(first(row, 'trPr', 'tblHeader')) === true;
}

/** How many rows are on every page: only those at the top. A cell that reaches out of them holds them to the others. */
function headsOf(lines: readonly Element[], rows: readonly (readonly PlacedCell[])[]): number {
  const top = Math.max(
    0,
    lines.findIndex((line) => !isHead(line)),
  );
  const isHeld = rows.slice(0, top).some((cells, at) => cells.some((one) => at + one.rows > top));
  return isHeld ? 0 : top;
}

/** Some tables only put words side by side. One whose style isn't in the file looks as those of a page do. */
function hasLines(table: Element, styles: DocxStyles): boolean {
  const properties = first(table, 'tblPr');
  const style = attr(first(properties, 'tblStyle'), 'val');
  if (!properties || (style && !styles.styles.has(style))) return true;
  const lines = first(properties, 'tblBorders') ?? tableStyle(styles, style, 'tblBorders');
  const ofCells = [table, styles.styles.get(style ?? '')?.element].flatMap((el) =>
    el ? [...within(el, 'tcBorders')] : [],
  );
  return [lines, ...ofCells].some((borders) =>
    childrenOf(borders).some((side) => !['nil', 'none'].includes(attr(side, 'val') ?? 'none')),
  );
}

/** The widths of the columns, as they were last laid out. */
function columnsOf(table: Element): string {
  const widths = childrenOf(first(table, 'tblGrid'), 'gridCol').map((column) => Number(attr(column, 'w')) || 0);
  const total = widths.reduce((sum, width) => sum + width, 0);
  if (widths.length < 2 || Math.min(...widths) <= 0) return '';
  const cols = widths.map((width) => `<col style="width:${((width / total) * 100).toFixed(2)}%">`);
  return `<colgroup>${cols.join('')}</colgroup>`;
}

/** A cell's only paragraph needs no element of its own: the cell is aligned in its place, as those of new rows will be. */
function cellContent(blocks: readonly string[]): { html: string; align?: string } {
  const only = blocks.length === 1 ? /^<p(?: style="([^"]*)")?>(.*)<\/p>$/s.exec(blocks[0]!) : null;
  // The room above and below its lines is the cell's.
  const look =
    only?.[1]
      ?.split(';')
      .filter((declaration) => !/^(?:margin-(?:top|bottom)|line-height):/.test(declaration)) ?? [];
  const isPlain = look.every((declaration) => declaration.startsWith('text-align:'));
  if (!only || !isPlain || only[2]!.includes('<p')) return { html: blocks.join('') };
  return { html: only[2]!, ...(look[0] && { align: look[0] }) };
}
