// The cells of a sheet as what they hold, not as they are shown: 1234.5 and not "$1,235", and dates as 2024-12-31.
import type { CellObject } from '@e965/xlsx';
import { csvField } from '#shared/sheets/csv-field.ts';
import { readSheetTabs } from '../read-sheet-tabs.ts';
import type { WorkbookLibrary } from '../workbook-library.ts';
import { layout, numberOf } from './tab-layout.ts';

/** Of the first sheet. */
export function workbookRows({ read, SSF }: WorkbookLibrary, bytes: Uint8Array): string[][] {
  const { SheetNames, Sheets, Workbook } = read(bytes, {
    type: 'buffer',
    dense: true,
    cellNF: true,
    sheets: 0,
  });
  const date1904 = Workbook?.WBProps?.date1904 ?? false;
  const rows: (CellObject | undefined)[][] = Sheets[SheetNames[0] ?? '']?.['!data'] ?? [];
  const textOf = (cell: CellObject | undefined): string => {
    if (cell?.v === undefined || cell.t === 'e') return '';
    if (cell.t === 'b') return cell.v ? 'TRUE' : 'FALSE';
    if (cell.t !== 'n' || !SSF.is_date(String(cell.z ?? ''))) return String(cell.v);
    return momentText(SSF.parse_date_code(Number(cell.v), { date1904 }), Number(cell.v));
  };
  return Array.from(rows, (row) => Array.from(row ?? [], textOf));
}

/** Of one tab of a sheet page. */
export function tabRows(html: string, at: number): string[][] {
  const tab = readSheetTabs(html)[at];
  if (!tab) return [];
  const { placed, width, height } = layout(tab);
  const rows = Array.from({ length: height }, () => Array<string>(width).fill(''));
  for (const { r, c, cell } of placed) {
    const isDate = cell.format?.kind === 'date';
    const number = isDate ? undefined : numberOf(cell);
    rows[r]![c] = number === undefined ? cell.text : String(number);
  }
  return rows;
}

/** Without rows that hold nothing. All are as long as the longest one. */
export function csvLines(rows: readonly (readonly string[])[]): string {
  const filled = rows.filter((row) => row.some((cell) => cell.trim()));
  const width = filled.reduce((most, row) => Math.max(most, row.length), 0);
  return filled
    .map((row) => `${Array.from({ length: width }, (_, at) => csvField(row[at] ?? '')).join(',')}\n`)
    .join('');
}

interface DateParts {
  y: number;
  m: number;
  d: number;
  H: number;
  M: number;
  S: number;
}

function momentText(parts: DateParts | null, value: number): string {
  if (!parts) return String(value);
  const two = (number: number) => String(Math.floor(number)).padStart(2, '0');
  const day = `${String(parts.y).padStart(4, '0')}-${two(parts.m)}-${two(parts.d)}`;
  const time = `${two(parts.H)}:${two(parts.M)}:${two(parts.S)}`;
  if (value < 1) return time;
  return Number.isInteger(value) ? day : `${day} ${time}`;
}
