// The cells of a sheet as what they hold, not as they are shown: 1234.5 and not "$1,235", and dates as 2024-12-31.
import type { CellObject, WorkBook } from '@e965/xlsx';
import { csvField } from '#shared/sheets/csv-field.ts';
import { CURRENCY_SIGNS } from '#shared/sheets/formats/format-display.ts';
import { showsAddedHours } from '#shared/sheets/formats/grid-format.ts';
import { textOf } from '../import/worksheet-cells.ts';
import { readSheetTabs, type SheetCell } from '../read-sheet-tabs.ts';
import { readWorkbook, type WorkbookLibrary } from '../workbook-library.ts';
import { lengthText, momentText } from './moment-format.ts';
import { layout, momentOf, numberOf } from './tab-layout.ts';

/** Of the first sheet, beside the names of all; of that one alone where the others are empty. */
export function workbookRows(
  library: WorkbookLibrary,
  bytes: Uint8Array,
): { rows: string[][]; sheets: string[] } {
  const options = { cellNF: true, sheets: 0, bookFiles: true };
  const { SheetNames, Sheets, Workbook, files } = readWorkbook(library, bytes, options) as WorkBook & {
    files?: Record<string, { content?: Uint8Array }>;
  };
  const shift = Workbook?.WBProps?.date1904 ? DAYS_TO_1904 : 0;
  const rows: (CellObject | undefined)[][] = Sheets[SheetNames[0] ?? '']?.['!data'] ?? [];
  const contentOf = (cell: CellObject | undefined): CellContent => {
    if (cell?.v === undefined || cell.t === 'e') return '';
    if (cell.t === 'b') return cell.v ? 'TRUE' : 'FALSE';
    if (cell.t !== 'n') return String(cell.v);
    if (!library.SSF.is_date(String(cell.z ?? ''))) return amountOf(cell.v, textOf(cell));
    const number = Number(cell.v);
    if (LENGTH.test(String(cell.z))) return lengthText(number);
    return { moment: number < 1 ? number : number + shift };
  };
  const hasOthers = !files || sheetsWithCells(files) !== Number(rows.some((row) => row?.some(Boolean)));
  return {
    rows: written(Array.from(rows, (row) => Array.from(row ?? [], contentOf))),
    sheets: hasOthers ? SheetNames : SheetNames.slice(0, 1),
  };
}

/** New workbooks have long had three sheets, whatever was written into them. */
function sheetsWithCells(files: Record<string, { content?: Uint8Array }>): number {
  const sheets = Object.keys(files).filter((name) => /worksheets\/[^/]+\.xml$/i.test(name));
  return sheets.filter((name) => Buffer.from(files[name]!.content ?? []).includes('<c ')).length;
}

/** Of one tab of a sheet page. */
export function tabRows(html: string, at: number): string[][] {
  const tab = readSheetTabs(html)[at];
  if (!tab) return [];
  const { placed, width, height } = layout(tab);
  const rows = Array.from({ length: height }, () => Array<CellContent>(width).fill(''));
  for (const { r, c, cell } of placed) {
    const number = numberOf(cell);
    if (number === undefined) rows[r]![c] = cell.text;
    else if (isLength(cell)) rows[r]![c] = lengthText(number);
    else rows[r]![c] = isMoment(cell) ? { moment: number } : amountOf(number, cell.text);
  }
  return written(rows);
}

function isMoment(cell: SheetCell): boolean {
  const kind = cell.raw === undefined ? undefined : cell.format?.kind;
  return kind === 'date' || kind === 'time' || kind === 'datetime' || momentOf(cell) !== null;
}

function isLength(cell: SheetCell): boolean {
  return cell.format ? showsAddedHours(cell.format) : LENGTH.test(momentOf(cell) ?? '');
}

/** Without rows that hold nothing. All are as long as the longest one. */
export function csvLines(rows: readonly (readonly string[])[]): string {
  const filled = rows.filter((row) => row.some((cell) => cell.trim()));
  const width = filled.reduce((most, row) => Math.max(most, row.length), 0);
  return filled
    .map((row) => `${Array.from({ length: width }, (_, at) => csvField(row[at] ?? '')).join(',')}\n`)
    .join('');
}

type CellContent = string | { moment: number } | { amount: string; currency: string };

const DAYS_TO_1904 = 1462;
/** Hours that go on beyond a day. */
const LENGTH = /\[[hms]+\]/i;
const CURRENCY = /[A-Z]{0,2}\$|[€£¥₫₹₩₺₽฿₪৳]|\b[A-Z]{3}\b/;

/** `shown`: with the sign of its currency, if it has one. */
function amountOf(value: CellObject['v'], shown: string): CellContent {
  const [sign] = CURRENCY.exec(shown) ?? [];
  return sign ? { amount: String(value), currency: CURRENCY_SIGNS[sign] ?? sign } : String(value);
}

/**
 * Where one cell of a column has a time, each date has one, or the column would be read as texts. Amounts have their currency where there
 * are several: nobody may add them up.
 */
function written(rows: readonly (readonly CellContent[])[]): string[][] {
  const timed = new Set<number>();
  const currencies = new Map<number, Set<string>>();
  for (const row of rows) {
    for (const [at, cell] of row.entries()) {
      if (typeof cell === 'string') continue;
      if ('currency' in cell) currencies.set(at, (currencies.get(at) ?? new Set()).add(cell.currency));
      else if (cell.moment >= 1 && !Number.isInteger(cell.moment)) timed.add(at);
    }
  }
  const textIn = (cell: CellContent, at: number): string => {
    if (typeof cell === 'string') return cell;
    if ('moment' in cell) return momentText(cell.moment, timed.has(at));
    return currencies.get(at)!.size > 1 ? `${cell.currency} ${cell.amount}` : cell.amount;
  };
  return rows.map((row) => row.map(textIn));
}
