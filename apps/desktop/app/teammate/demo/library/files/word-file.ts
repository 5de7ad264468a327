// A sample paper as a Word document that any program opens.
import { xmlText } from '../../samples/docx.ts';
import type { Block, TableRow } from '../paper-blocks.ts';
import { officePackage } from './office-package.ts';

const WORDS = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

/**
 * What sets one paragraph apart from another. Whatever is left out falls back in `paragraph`: size
 * 22, which is 11 points, and a space of 100 after it, which is 5 points.
 */
interface Run {
  /** In half points. */
  size?: number;
  isBold?: boolean;
  colour?: string;
  /** Before and after the paragraph, in twentieths of a point. */
  space?: readonly [before: number, after: number];
  left?: number;
}

export function wordFile(blocks: readonly Block[]): Uint8Array<ArrayBuffer> {
  const body = blocks.map(blockXml).join('');
  // The section with the page size must be the last child of the body, so it follows the blocks.
  // Its width of 11906 less 1417 on either side leaves 9072, the width that `table` fills.
  const page =
    '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1417" w:right="1417" w:bottom="1134" w:left="1417" w:header="708" w:footer="708" w:gutter="0"/></w:sectPr>';
  return officePackage([
    {
      path: 'word/document.xml',
      type: 'wordprocessingml.document.main',
      xml: `<w:document xmlns:w="${WORDS}"><w:body>${body}${page}</w:body></w:document>`,
    },
  ]);
}

function blockXml(block: Block): string {
  switch (block.kind) {
    case 'title':
      return paragraph(block.text, { size: 40, isBold: true, space: [0, 160] });
    case 'heading':
      return paragraph(block.text, { size: 26, isBold: true, colour: '1B4D3E', space: [240, 60] });
    case 'item':
      return paragraph(`• ${block.text}`, { left: 240, space: [0, 40] });
    case 'table':
      // Without a paragraph behind it, the next table would become a part of this one.
      return `${table(block.rows)}<w:p><w:pPr><w:spacing w:after="0" w:line="160" w:lineRule="exact"/></w:pPr></w:p>`;
    case 'gap':
      return '';
    default:
      // Kinds with a `text` become a plain paragraph; a letterhead, signatures and a page break
      // have none and write nothing.
      return 'text' in block ? paragraph(block.text) : '';
  }
}

function paragraph(text: string, { size = 22, isBold, colour, space = [0, 100], left }: Run = {}): string {
  const [before, after] = space;
  const place = `<w:spacing w:before="${before}" w:after="${after}" w:line="276" w:lineRule="auto"/>${left ? `<w:ind w:left="${left}"/>` : ''}`;
  // The schema fixes the order of these elements: font, bold, colour, size.
  const look = `<w:rFonts w:ascii="Arial" w:hAnsi="Arial"/>${isBold ? '<w:b/>' : ''}${colour ? `<w:color w:val="${colour}"/>` : ''}<w:sz w:val="${size}"/>`;
  return `<w:p><w:pPr>${place}</w:pPr><w:r><w:rPr>${look}</w:rPr><w:t xml:space="preserve">${xmlText(text)}</w:t></w:r></w:p>`;
}

function table(rows: readonly TableRow[]): string {
  // The widest row sets the grid, and shorter rows are filled up with empty cells. It takes at
  // least one row, which `blocksOf` gives every table; an empty list would make this -Infinity.
  // Three columns get 3024 each.
  const columns = Math.max(...rows.map(({ cells }) => cells.length));
  const width = Math.round(9072 / columns);
  const line = '<w:bottom w:val="single" w:sz="4" w:space="0" w:color="C9CCD3"/>';
  const each = rows.map(({ kind, cells }) => {
    const look: Run = { isBold: kind !== 'row', space: [40, 40], size: kind === 'names' ? 18 : 22 };
    // An empty cell still gets its paragraph, since Word doesn't accept a cell without one.
    const drawn = Array.from(
      { length: columns },
      (_, at) =>
        `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/></w:tcPr>${paragraph(cells[at] ?? '', look)}</w:tc>`,
    );
    return `<w:tr>${drawn.join('')}</w:tr>`;
  });
  return `<w:tbl><w:tblPr><w:tblW w:w="9072" w:type="dxa"/><w:tblBorders>${line}<w:insideH w:val="single" w:sz="4" w:space="0" w:color="C9CCD3"/></w:tblBorders></w:tblPr><w:tblGrid>${`<w:gridCol w:w="${width}"/>`.repeat(columns)}</w:tblGrid>${each.join('')}</w:tbl>`;
}
