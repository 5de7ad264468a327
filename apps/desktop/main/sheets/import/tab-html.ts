// Rows of a file as the table of a sheet's tab.
import type { CellObject, WorkSheet } from '@e965/xlsx';
import { escapeSheetText, formulaCellHtml, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { formatGridDisplay } from '#shared/sheets/formats/format-display.ts';
import { areBooked, parseNumericText, readerAmong, withMinus } from '#shared/sheets/formula/numeric-text.ts';
import { withRows } from '#shared/sheets/formula/past-the-end.ts';
import { fromEnglish, inTableSigns } from '#shared/sheets/formula/table-signs.ts';
import type { GridLocale } from '#shared/sheets/formula/values.ts';
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { GRID_ATTRS, GRID_NUM_ATTR, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { escapeWords } from '#shared/text/escape-html.ts';
import type { WorkbookLibrary } from '../workbook-library.ts';
import { decimalSigns, signsIn } from './decimal-signs.ts';
import { type FormulaSource, type LiveFormulas, liveFormulas } from './live-formulas.ts';
import { namedCells } from './named-cells.ts';
import { inSignsOf } from './own-signs.ts';
import { resultFormat } from './result-format.ts';
import { cellsOf, lastFilled, textOf } from './worksheet-cells.ts';

/** Rows kept of each sheet, without its head. */
export const SHEET_CONVERT_MAX_ROWS = 100_000;

const EXCEL: FormulaSource = { isExcels: true, hasResults: true };
const ENGLISH = gridLocaleForLang('en');
const DAYS_TO_1904 = 1462;
/** So many rows of a delimited file mostly say how it writes its numbers. */
const ROWS_THAT_TELL = 2000;

export function rowsToTabHtml(
  name: string,
  header: readonly string[],
  rows: readonly (readonly string[])[],
  locale = ENGLISH,
  delimiter = ';',
): string {
  const filled = rows.reduce((most, row) => Math.max(most, row.length), header.length);
  const formulas = [header, ...rows].flatMap((row) => row.filter(isFormula).map(withRows));
  const { end, within } = namedCells(formulas, { r: rows.length, c: filled - 1 });
  const width = formulas.length ? Math.max(filled, end.c + 1) : filled;
  const below = Array<string[]>(formulas.length ? Math.max(0, end.r - rows.length) : 0).fill([]);
  const readers = numberReaders(header, rows, delimiter, locale);
  const formulaIn = (field: string) => within(withRows(inTableSigns(field, locale)));
  const rowHtml = (fields: readonly string[], tag: string) => {
    let cells = '';
    for (let col = 0; col < width; col++) cells += fieldHtml(fields[col] ?? '', tag, formulaIn, readers[col]);
    return `<tr>${cells}</tr>`;
  };
  const body = [...rows, ...below].map((row) => rowHtml(row, 'td'));
  return sheetTabHtml(name, rowHtml(header, 'th') + body.join(''));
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
  formulas: LiveFormulas = liveFormulas(sheet, given),
  locale = ENGLISH,
  keepsFormats = true,
): string {
  const source: FormulaSource = { isMoment: (code) => SSF.is_date(code), ...given };
  if (!sheet?.['!ref']) return sheetTabHtml(name, '');
  const { s } = utils.decode_range(sheet['!ref']);
  const e = lastFilled(sheet);
  const cells = cellsOf(sheet);
  const { end } = formulas;
  const first = end ? { r: 0, c: 0 } : s;
  const lastRow = Math.max(first.r, Math.min(e.r, first.r + SHEET_CONVERT_MAX_ROWS), end?.r ?? 0);
  const lastCol = Math.max(first.c, e.c, end?.c ?? 0);
  let html = '';
  for (let r = first.r; r <= lastRow; r++) {
    const row = cells[r];
    const tag = r === first.r ? 'th' : 'td';
    html += '<tr>';
    for (let c = first.c; c <= lastCol; c++)
      html += cellHtml(row?.[c], tag, source, formulas, locale, keepsFormats);
    html += '</tr>';
  }
  return sheetTabHtml(name, html);
}

type NumberReader = (text: string) => number | null;

/** For each column. They answer what a text says where a formula would take it for something else, and null for all others. */
function numberReaders(
  header: readonly string[],
  rows: readonly (readonly string[])[],
  delimiter: string,
  locale: GridLocale,
): NumberReader[] {
  const width = rows.reduce((most, row) => Math.max(most, row.length), header.length);
  const signs = Array.from({ length: width }, (_, col) => {
    const signsAmong = (some: typeof rows) => signsIn(some.map((row) => row[col] ?? ''));
    const first = signsAmong(rows.slice(0, ROWS_THAT_TELL));
    return first.decimal || rows.length <= ROWS_THAT_TELL ? first : signsAmong(rows);
  });
  // A single column has no delimiter.
  const habits = { delimiter: width > 1 || delimiter !== ',' ? delimiter : null, decimal: locale.decimal };
  return decimalSigns(signs, habits).map(({ sign }, col) => {
    const read = readerAmong([`0${sign}5`], locale);
    if (!areBooked(rows.map((row) => row[col] ?? ''))) return read;
    return (text) => {
      const amount = withMinus(text.trim());
      return read(amount) ?? (amount === text.trim() ? null : parseNumericText(amount));
    };
  });
}

function isFormula(field: string): boolean {
  return field[0] === '=' && isWrittenFormula(field);
}

function fieldHtml(
  field: string,
  tag: string,
  formulaIn: (field: string) => string,
  read: NumberReader = () => null,
): string {
  if (isFormula(field)) return formulaCellHtml(tag, formulaIn(field));
  // So a file says that "- 2 kg" is no formula.
  const text = /^'\s*[=+\-@]/.test(field) ? field.slice(1) : field;
  const number = read(text);
  const value = number === null ? '' : ` ${GRID_ATTRS.value}="${number}"`;
  const mark = value || parseNumericText(text.trim()) !== null ? NUMBER_MARK : '';
  return `<${tag}${value}${mark}>${escaped(text)}</${tag}>`;
}

function cellHtml(
  cell: CellObject | undefined,
  tag: string,
  source: FormulaSource,
  formulas: LiveFormulas,
  locale: GridLocale,
  keepsFormat: boolean,
): string {
  if (!cell) return `<${tag}></${tag}>`;
  const isAmount = cell.t === 'n' && !source.isMoment?.(String(cell.z ?? ''));
  const text = isAmount ? inSignsOf(locale, textOf(cell)) : textOf(cell);
  const formula = formulas.of.get(cell);
  let attrs = formula ? ` ${GRID_ATTRS.formula}="${escapeSheetText(fromEnglish(`=${formula}`, locale))}"` : '';
  // Scripts write formulas without their results.
  const isNumber = cell.t === 'n' || cell.v === `=${cell.f}`;
  if (formula && isNumber && cell.z) attrs += formatAttrs(String(cell.z), source);
  const shown = parseNumericText(text.trim());
  const own = keepsFormat && isAmount && !formula ? ownFormat(cell, text, locale) : null;
  if (own)
    return `<${tag}${formatAttrs(String(cell.z), source)} ${GRID_ATTRS.value}="${cell.v}"${NUMBER_MARK}>${escaped(own)}</${tag}>`;
  const isLonger = cell.t === 'n' && typeof cell.v === 'number' && shown !== cell.v;
  if (isLonger) {
    const isLate = source.is1904 && showsDay(String(cell.z ?? ''), source);
    attrs += ` ${GRID_ATTRS.value}="${Number(cell.v) + (isLate ? DAYS_TO_1904 : 0)}"`;
  }
  if (isLonger || shown !== null) attrs += NUMBER_MARK;
  return `<${tag}${attrs}>${escaped(text)}</${tag}>`;
}

/**
 * The text of an amount in a format of ours that shows it as the workbook does. With its format, whoever writes 25 over 19%
 * gets 25%, as they are used to. Null where there is none, and for plain digits: in a column of postcodes, 01234 keeps its 0.
 */
function ownFormat({ v, z }: CellObject, text: string, locale: GridLocale): string | null {
  const format = typeof v === 'number' && z ? resultFormat(String(z), false) : null;
  if (!format || (format.kind === 'decimal' && !format.decimals)) return null;
  const shown = formatGridDisplay(v as number, format, locale);
  // Only accounts differ in their air.
  return shown.replace(/\s/g, '') === text.replace(/\s/g, '') ? shown : null;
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

/** Without it, the first to open the sheet would change nearly every cell. */
const NUMBER_MARK = ` ${GRID_NUM_ATTR}=""`;

const MARKUP = /[&<>"\\]/;

function escaped(text: string): string {
  return MARKUP.test(text) ? escapeWords(text) : text;
}
