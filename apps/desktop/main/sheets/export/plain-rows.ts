// The cells of a sheet as what they hold, not as they are shown: 1234.5 and not "$1,235", and dates as 2024-12-31.
import type { CellObject } from '@e965/xlsx';
import { csvField } from '#shared/sheets/csv-field.ts';
import { readSheetTabs } from '../read-sheet-tabs.ts';
import { readWorkbook, type WorkbookLibrary } from '../workbook-library.ts';
import { momentText } from './moment-format.ts';
import { layout, momentOf, numberOf } from './tab-layout.ts';

/** Of the first sheet. */
export function workbookRows(library: WorkbookLibrary, bytes: Uint8Array): string[][] {
  const { SheetNames, Sheets, Workbook } = readWorkbook(library, bytes, { cellNF: true, sheets: 0 });
  const shift = Workbook?.WBProps?.date1904 ? DAYS_TO_1904 : 0;
  const rows: (CellObject | undefined)[][] = Sheets[SheetNames[0] ?? '']?.['!data'] ?? [];
  const contentOf = (cell: CellObject | undefined): CellContent => {
    if (cell?.v === undefined || cell.t === 'e') return '';
    if (cell.t === 'b') return cell.v ? 'TRUE' : 'FALSE';
    if (cell.t !== 'n' || !library.SSF.is_date(String(cell.z ?? ''))) return String(cell.v);
    const number = Number(cell.v);
    return { moment: number < 1 ? number : number + shift };
  };
  return written(Array.from(rows, (row) => Array.from(row ?? [], contentOf)));
}

/** Of one tab of a sheet page. */
export function tabRows(html: string, at: number): string[][] {
  const tab = readSheetTabs(html)[at];
  if (!tab) return [];
  const { placed, width, height } = layout(tab);
  const rows = Array.from({ length: height }, () => Array<CellContent>(width).fill(''));
  for (const { r, c, cell } of placed) {
    const isDate = cell.format?.kind === 'date';
    const number = isDate ? undefined : numberOf(cell);
    if (number === undefined) rows[r]![c] = cell.text;
    else rows[r]![c] = momentOf(cell) === null ? String(number) : { moment: number };
  }
  return written(rows);
}

/** Without rows that hold nothing. All are as long as the longest one. */
export function csvLines(rows: readonly (readonly string[])[]): string {
  const filled = rows.filter((row) => row.some((cell) => cell.trim()));
  const width = filled.reduce((most, row) => Math.max(most, row.length), 0);
  return filled
    .map((row) => `${Array.from({ length: width }, (_, at) => csvField(row[at] ?? '')).join(',')}\n`)
    .join('');
}

type CellContent = string | { moment: number };

const DAYS_TO_1904 = 1462;

/** Where one cell of a column has a time, each date has one, or the column would be read as texts. */
function written(rows: readonly (readonly CellContent[])[]): string[][] {
  const timed = new Set<number>();
  for (const row of rows) {
    for (const [at, cell] of row.entries()) {
      if (typeof cell === 'object' && cell.moment >= 1 && !Number.isInteger(cell.moment)) timed.add(at);
    }
  }
  return rows.map((row) =>
    row.map((cell, at) => (typeof cell === 'string' ? cell : momentText(cell.moment, timed.has(at)))),
  );
}
