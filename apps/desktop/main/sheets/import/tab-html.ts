// Rows of a file as the table of a sheet's tab.
import type { CellObject, WorkSheet } from '@e965/xlsx';
import { escapeSheetText, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { numberWithComma, parseNumericText, writesDecimalCommas } from '#shared/sheets/formula/numeric-text.ts';
import { GRID_ATTRS, GRID_NUM_ATTR, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { fromExcelRounding } from '../excel-rounding.ts';
import type { WorkbookLibrary } from '../workbook-library.ts';
import { canBeWorkedOut, withEmptyAsZero } from './own-formulas.ts';
import { resultFormat, showsLength } from './result-format.ts';

/** Rows kept of each sheet, without its head. */
export const SHEET_CONVERT_MAX_ROWS = 100_000;

export interface FormulaSource {
  /** Excel has its own CEILING and FLOOR. */
  isExcels: boolean;
  /** Scripts may leave each result at 0, and have the program that opens the file work them out. */
  hasResults: boolean;
  /** Its days are counted from 1904, not from 1900. */
  is1904?: boolean;
  /** Whether a number format shows days or times. */
  isMoment?(code: string): boolean;
}

const EXCEL: FormulaSource = { isExcels: true, hasResults: true };
const DAYS_TO_1904 = 1462;
/** So many rows of a delimited file say how it writes its numbers. */
const ROWS_THAT_TELL = 2000;

export function rowsToTabHtml(
  name: string,
  header: readonly string[],
  rows: readonly (readonly string[])[],
): string {
  const width = rows.reduce((most, row) => Math.max(most, row.length), header.length);
  const hasCommas = writesDecimalCommas(rows.slice(0, ROWS_THAT_TELL).flat());
  const rowHtml = (fields: readonly string[], tag: string) => {
    let cells = '';
    for (let col = 0; col < width; col++) cells += fieldHtml(fields[col] ?? '', tag, hasCommas);
    return `<tr>${cells}</tr>`;
  };
  return sheetTabHtml(name, rowHtml(header, 'th') + rows.map((row) => rowHtml(row, 'td')).join(''));
}

/**
 * Each cell shows what its workbook shows. A number that can't be read back from that text stands beside it, so that
 * nothing is lost by a short display. Formulas count places from A1, so a sheet that has some begins there.
 */
export function sheetToTabHtml(
  { utils, SSF }: WorkbookLibrary,
  sheet: WorkSheet | undefined,
  name: string,
  given: FormulaSource = EXCEL,
): string {
  const source: FormulaSource = { isMoment: (code) => SSF.is_date(code), ...given };
  if (!sheet?.['!ref']) return sheetTabHtml(name, '');
  const { s } = utils.decode_range(sheet['!ref']);
  const e = lastFilled(sheet);
  const cells: (CellObject | undefined)[][] = sheet['!data'] ?? [];
  const named = namedPlaces(cells, source);
  const first = named ? { r: 0, c: 0 } : s;
  const lastRow = Math.max(
    first.r,
    Math.min(e.r, first.r + SHEET_CONVERT_MAX_ROWS),
    named ? Math.min(named.r, e.r + 1000) : 0,
  );
  const lastCol = Math.max(first.c, e.c, named ? Math.min(named.c, e.c + 26) : 0);
  let html = '';
  for (let r = first.r; r <= lastRow; r++) {
    const row = cells[r];
    const tag = r === first.r ? 'th' : 'td';
    html += '<tr>';
    for (let c = first.c; c <= lastCol; c++) html += cellHtml(row?.[c], tag, source);
    html += '</tr>';
  }
  return sheetTabHtml(name, html);
}

/** The last row and column that hold something: a workbook's own range counts whatever was ever formatted. */
export function lastFilled(sheet: WorkSheet): { r: number; c: number } {
  const rows: (CellObject | undefined)[][] = sheet['!data'] ?? [];
  const last = { r: 0, c: 0 };
  for (const [r, row] of rows.entries()) {
    for (let c = (row?.length ?? 0) - 1; c >= 0; c--) {
      const cell = row![c];
      if (!cell || (!cell.f && textOf(cell) === '')) continue;
      last.r = r;
      last.c = Math.max(last.c, c);
      break;
    }
  }
  return last;
}

function fieldHtml(field: string, tag: string, hasCommas: boolean): string {
  if (field.length > 1 && field[0] === '=')
    return `<${tag} ${GRID_ATTRS.formula}="${escapeSheetText(field)}"></${tag}>`;
  const number = hasCommas ? numberWithComma(field) : null;
  const value = number === null ? '' : ` ${GRID_ATTRS.value}="${number}"`;
  const mark = value || parseNumericText(field.trim()) !== null ? NUMBER_MARK : '';
  return `<${tag}${value}${mark}>${escaped(field)}</${tag}>`;
}

function cellHtml(cell: CellObject | undefined, tag: string, source: FormulaSource): string {
  if (!cell) return `<${tag}></${tag}>`;
  const text = textOf(cell);
  const formula = formulaOf(cell, source);
  let attrs = formula ? ` ${GRID_ATTRS.formula}="${escapeSheetText(`=${formula}`)}"` : '';
  if (formula && cell.t === 'n' && cell.z) attrs += formatAttrs(String(cell.z), source);
  const shown = parseNumericText(text.trim());
  const isLonger = cell.t === 'n' && typeof cell.v === 'number' && shown !== cell.v;
  if (isLonger) {
    const isLate = source.is1904 && showsDay(String(cell.z ?? ''), source);
    attrs += ` ${GRID_ATTRS.value}="${Number(cell.v) + (isLate ? DAYS_TO_1904 : 0)}"`;
  }
  if (isLonger || shown !== null) attrs += NUMBER_MARK;
  return `<${tag}${attrs}>${escaped(text)}</${tag}>`;
}

/** A time of day, or a length of time, is the same wherever days are counted from. */
function showsDay(code: string, { isMoment }: FormulaSource): boolean {
  return isMoment?.(code) === true && /^date/.test(resultFormat(code, true)?.kind ?? '');
}

function formatAttrs(code: string, { isMoment }: FormulaSource): string {
  const format = resultFormat(code, isMoment?.(code) ?? false);
  if (!format) return '';
  const { kind, currency, decimals } = format;
  const written = {
    [GRID_VIEW_ATTRS.format]: kind,
    [GRID_VIEW_ATTRS.currency]: currency,
    [GRID_VIEW_ATTRS.decimals]: decimals,
  };
  return Object.entries(written)
    .map(([name, value]) => (value === undefined ? '' : ` ${name}="${value}"`))
    .join('');
}

/** A formula without a stored result is worked out when the sheet is opened. */
function textOf({ v, w, f }: CellObject): string {
  if (f && v === `=${f}`) return '';
  return w ?? (v === undefined ? '' : String(v));
}

/** Null where the result stands alone. Newer functions carry a mark in files that older programs should open. */
function formulaOf(cell: CellObject, { isExcels, hasResults }: FormulaSource): string | null {
  if (!cell.f) return null;
  const unmarked = cell.f.replace(/_xlfn\.(?:_xlws\.)?/g, '');
  const formula = withEmptyAsZero(isExcels ? fromExcelRounding(unmarked) : unmarked);
  // An empty text is a result, too: many rows are filled down before there is anything to look up.
  const hasResult = hasResults && cell.v !== `=${cell.f}` && cell.t !== 'e';
  // A formula over a whole block gives each cell another result.
  const isOurs = !cell.F && canBeWorkedOut(formula) && !showsLength(String(cell.z ?? ''));
  return hasResult && !isOurs ? null : formula;
}

/** Whether some of its formulas can't be worked out here: what they show no longer follows the figures. */
export function hasFixedResults(sheet: WorkSheet | undefined, source: FormulaSource): boolean {
  const rows: (CellObject | undefined)[][] = sheet?.['!data'] ?? [];
  return rows.some((row) => row?.some((cell) => cell?.f && formulaOf(cell, source) === null));
}

/** The last row and column that any formula names; null for a sheet without formulas. */
function namedPlaces(
  cells: readonly (readonly (CellObject | undefined)[] | undefined)[],
  source: FormulaSource,
): { r: number; c: number } | null {
  let last: { r: number; c: number } | null = null;
  for (const row of cells) {
    for (const cell of row ?? []) {
      const formula = cell && formulaOf(cell, source);
      if (!formula) continue;
      last ??= { r: 0, c: 0 };
      for (const { r1, c1 } of formulaRefRects(`=${formula}`)) {
        last.r = Math.max(last.r, r1);
        last.c = Math.max(last.c, c1);
      }
    }
  }
  return last;
}

/** Without it, the first to open the sheet would change nearly every cell. */
const NUMBER_MARK = ` ${GRID_NUM_ATTR}=""`;

const MARKUP = /[&<>"]/;

function escaped(text: string): string {
  return MARKUP.test(text) ? escapeSheetText(text) : text;
}
