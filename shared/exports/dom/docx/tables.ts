// The tables of a page: rows of cells, with what is in them.
import type { DocxCell, DocxParagraph, DocxTable } from '../../docx-model.ts';
import { backdropOf, seenColor } from './colors.ts';
import { visible } from './element-tests.ts';
import { alignOf, emitParagraph } from './paragraphs.ts';
import { blocksOf, type Walk } from './walk.ts';

/** Whether the element was written as a table. One that only holds other things in place is not. */
export function emitTable(walk: Walk, table: HTMLTableElement): boolean {
  const width = widthOf(table);
  const cells = [...table.rows]
    .filter(visible)
    .map((row) => [...row.children].filter((cell): cell is HTMLTableCellElement => cell.matches('td, th')))
    .filter((row) => row.length);
  if (cells.flat().length <= 1) return false;

  const { caption } = table;
  const isBelow = caption && getComputedStyle(caption).captionSide === 'bottom';
  if (caption && !isBelow) walk.visit(caption);
  const lines = linesOf(table);
  const rows = cells.map((row) => ({ cells: row.map((cell) => cellOf(walk, cell, width)) }));
  const block: DocxTable = { kind: 'table', rows, ...(lines && { lines }) };
  if (getComputedStyle(table).direction === 'rtl') block.rtl = true;
  walk.out.push(block);
  if (caption && isBelow) walk.visit(caption);
  return true;
}

function cellOf(walk: Walk, cell: HTMLTableCellElement, tableWidth: number): DocxCell {
  const width = widthOf(cell);
  const span = Number.parseInt(cell.getAttribute('colspan') ?? '', 10) || 1;
  const rowSpan = rowsBelow(cell);
  const share = Math.min(100, Math.max(1, Math.round((width / tableWidth) * 100)));
  const fill = backdropOf(cell);
  const blocks = blocksOf(walk, () => emitParagraph(walk, cell), {
    inTable: true,
    ground: fill,
    widthIn: (walk.widthIn * share) / 100,
  });
  const align = alignOf(getComputedStyle(cell));
  const only = blocks.length === 1 && isLineOfWords(blocks[0]!) ? blocks[0] : undefined;
  return {
    runs: only?.runs ?? [],
    ...(cell.localName === 'th' && { header: true }),
    colSpan: Math.max(1, span),
    ...(rowSpan > 1 && { rowSpan }),
    ...(tableWidth > 0 && width > 0 && { widthPct: share }),
    ...(fill !== walk.ground && { fill }),
    ...((only?.align ?? align) && { align: only?.align ?? align }),
    ...(only?.line && { lineHeight: only.line }),
    ...(!only && blocks.length > 0 && { blocks }),
  };
}

function isLineOfWords(block: Walk['out'][number]): block is DocxParagraph {
  if (block.kind !== 'paragraph') return false;
  return !(
    block.list ||
    block.heading ||
    block.code ||
    block.equation ||
    block.quote ||
    block.anchors ||
    block.rtl
  );
}

/** How many of the table's shown rows a cell reaches into. */
function rowsBelow(cell: HTMLTableCellElement): number {
  const row = cell.parentElement as HTMLTableRowElement;
  const section = row.parentElement as HTMLTableSectionElement;
  if (cell.rowSpan === 1) return 1;
  const from = [...section.children].indexOf(row);
  const reached = [...section.children].slice(from, cell.rowSpan ? from + cell.rowSpan : undefined);
  return reached.filter((other) => other.localName === 'tr' && visible(other)).length;
}

/** Tables of documents have lines on all sides of their cells, others only between their rows, or none. */
function linesOf(table: HTMLTableElement): string | undefined {
  for (const cell of table.querySelectorAll('td, th')) {
    const style = getComputedStyle(cell);
    for (const side of ['Bottom', 'Top'] as const) {
      const isDrawn =
        Number.parseFloat(style[`border${side}Width`]) > 0 && style[`border${side}Style`] !== 'none';
      const color = isDrawn && seenColor(style[`border${side}Color`], cell);
      if (color) return color;
    }
  }
  return undefined;
}

function widthOf(element: Element): number {
  return element.getBoundingClientRect().width || 0;
}
