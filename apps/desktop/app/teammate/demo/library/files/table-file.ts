// A sample table as an Excel file that any program opens.
import { xmlText } from '../../samples/docx.ts';
import type { Block, TableRow } from '../paper-blocks.ts';
import { OFFICE, officePackage } from './office-package.ts';

const SHEETS = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
/** Formats of numbers that every program knows by these. */
const [PLAIN, WITH_CENTS] = [0, 2];
/**
 * The places of these kinds among the `looks` below, which have to keep this order.
 */
const STYLE = { row: 0, names: 1, total: 2 } satisfies Record<TableRow['kind'], number>;

/**
 * Takes the tables and the gaps, which become empty rows, and leaves out all other blocks. Several
 * tables follow each other on one sheet.
 */
export function tableFile(blocks: readonly Block[], name: string): Uint8Array<ArrayBuffer> {
  const rows = blocks.flatMap((block) =>
    block.kind === 'table' ? block.rows : block.kind === 'gap' ? { kind: 'row' as const, cells: [] } : [],
  );
  const data = rows.map(({ kind, cells }, at) => {
    // Excel counts rows from 1 and names columns by letters: the second cell of the first row is
    // B1. Made from one letter, this reaches to Z.
    const drawn = cells.map((cell, column) =>
      cellXml(cell, `${String.fromCharCode(65 + column)}${at + 1}`, STYLE[kind]),
    );
    return `<row r="${at + 1}">${drawn.join('')}</row>`;
  });
  const fonts =
    '<font><sz val="11"/><name val="Arial"/></font><font><b/><sz val="11"/><name val="Arial"/></font>';
  // Excel keeps the first two fills for these, so the one for the names comes third, as `fillId`
  // 2.
  const fills = ['none', 'gray125'].map((kind) => `<fill><patternFill patternType="${kind}"/></fill>`).join('');
  const head = '<fill><patternFill patternType="solid"><fgColor rgb="FFE3EEE9"/></patternFill></fill>';
  const line = '<border><left/><right/><top/><bottom/><diagonal/></border>';
  // The second border, a thin line above the totals.
  const sum = '<border><left/><right/><top style="thin"/><bottom/><diagonal/></border>';
  const plain = '<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>';
  // Cells name a look by its place: 0 to 2 are row, names and total with plain numbers, 3 to 5 the
  // same with cents. A new kind has to be added here, in `STYLE` and in the count of `cellXfs`.
  const looks = [PLAIN, WITH_CENTS].flatMap((format) => [
    `<xf numFmtId="${format}" fontId="0" fillId="0" borderId="0" applyNumberFormat="1"/>`,
    `<xf numFmtId="${format}" fontId="1" fillId="2" borderId="0" applyFont="1" applyFill="1"/>`,
    `<xf numFmtId="${format}" fontId="1" fillId="0" borderId="1" applyNumberFormat="1" applyFont="1" applyBorder="1"/>`,
  ]);
  // The order matters: the workbook is what a program opens, and its "rId1" means the first part
  // after it, the sheet.
  return officePackage([
    {
      path: 'xl/workbook.xml',
      type: 'spreadsheetml.sheet.main',
      xml: `<workbook xmlns="${SHEETS}" xmlns:r="${OFFICE}"><sheets><sheet name="${xmlText(name).slice(0, 31)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    },
    {
      path: 'xl/worksheets/sheet1.xml',
      type: 'spreadsheetml.worksheet',
      xml: `<worksheet xmlns="${SHEETS}"><cols><col min="1" max="1" width="24" customWidth="1"/><col min="2" max="8" width="14" customWidth="1"/></cols><sheetData>${data.join('')}</sheetData></worksheet>`,
    },
    {
      path: 'xl/styles.xml',
      type: 'spreadsheetml.styles',
      xml: `<styleSheet xmlns="${SHEETS}"><fonts count="2">${fonts}</fonts><fills count="3">${fills}${head}</fills><borders count="2">${line}${sum}</borders><cellStyleXfs count="1">${plain}</cellStyleXfs><cellXfs count="6">${looks.join('')}</cellXfs></styleSheet>`,
    },
  ]);
}

function cellXml(cell: string, place: string, style: number): string {
  // Moves on to the looks with cents: "12.50" in a total gets 2 + 3 = 5.
  const cents = /\.\d\d$/.test(cell) ? Object.keys(STYLE).length : 0;
  // Only a bare number is stored as one, to be calculated with. "1,240.50" or "12 €" stays text,
  // written right into the cell, which needs no part for shared strings.
  if (/^-?\d+(?:\.\d+)?$/.test(cell)) return `<c r="${place}" s="${style + cents}"><v>${cell}</v></c>`;
  return `<c r="${place}" s="${style}" t="inlineStr"><is><t>${xmlText(cell)}</t></is></c>`;
}
