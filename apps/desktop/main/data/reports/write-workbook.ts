// Report sheets as an Excel workbook. What people have written into a form stays text in it.
import type { CellObject } from '@e965/xlsx';
import { excelSheetName } from '../../sheets/export/to-xlsx.ts';
import { workbookFile } from '../../sheets/export/workbook-file.ts';
import { loadWorkbookLibrary } from '../../sheets/workbook-library.ts';
import type { ReportSheet } from './section-sheets.ts';

export interface WorkbookSheet extends Omit<ReportSheet, 'rows'> {
  rows: (number | string | WrittenNumber)[][];
}

/** A number that is shown with as many places behind its point as somebody has written: "3.10" isn't "3.1". */
export interface WrittenNumber {
  number: number;
  places: number;
}

/** As many letters as a cell can hold. */
const LONGEST_TEXT = 32_767;
const WIDEST_COLUMN = 60;

/** `label` names the sheet that stands for none, and those without a usable name. */
export async function writeWorkbook(sheets: readonly WorkbookSheet[], label: string): Promise<Uint8Array> {
  const { utils } = await loadWorkbookLibrary();
  const workbook = utils.book_new();
  const taken = new Set<string>();
  const written = sheets.length > 0 ? sheets : [{ name: label, header: ['No data'], rows: [] }];
  for (const { name, header, rows } of written) {
    const cells = [header, ...rows].map((row) => row.map(cellValue));
    const sheet = utils.aoa_to_sheet(cells);
    sheet['!cols'] = header.map((_, at) => ({ wch: widthOf(cells, at) }));
    utils.book_append_sheet(workbook, sheet, safeSheetName(name, label, taken));
  }
  return workbookFile(workbook);
}

/** "Results 2" where "results" is taken; `taken` holds the names in lower case. */
export function safeSheetName(name: string, label: string, taken: Set<string>): string {
  return excelSheetName(name, taken, { otherwise: label, numbered: (n) => ` ${n}` });
}

function cellValue(value: unknown): number | string | CellObject {
  if (typeof value === 'number' && Number.isFinite(value)) return value;
  if (isWritten(value)) return { t: 'n', v: value.number, z: `0.${'0'.repeat(value.places)}` };
  // A text cell is never run as a formula, so that "+44 20 …" can stay as it was written.
  return String(value ?? '').slice(0, LONGEST_TEXT);
}

function isWritten(value: unknown): value is WrittenNumber {
  return typeof value === 'object' && value !== null && 'places' in value;
}

function widthOf(cells: readonly (number | string | CellObject)[][], at: number): number {
  const lengthOf = (cell: number | string | CellObject = '') =>
    typeof cell === 'object' ? `${cell.v}${cell.z}`.length : String(cell).length;
  const longest = cells.reduce((most, row) => Math.max(most, lengthOf(row[at])), 0);
  return Math.min(WIDEST_COLUMN, Math.max(8, longest + 2));
}
