// A CSV, TSV or Excel file as a new sheet page. Nothing is written here: whoever asked writes the page when it is whole.
import { sheetDocumentHtml } from '#shared/page/format/sheet-markup.ts';
import type { GridLocale } from '#shared/sheets/formula/values.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { readWorkbook, type WorkbookLibrary } from '../workbook-library.ts';
import { buildCsvIndex, byteRows, type ReadRange, readCsvRows } from './csv-index.ts';
import { hidesCells, odsHidesCells } from './hidden-cells.ts';
import { liveFormulas } from './live-formulas.ts';
import { rowsToTabHtml, SHEET_CONVERT_MAX_ROWS, sheetToTabHtml } from './tab-html.ts';
import { cellsFilled, lastFilled } from './worksheet-cells.ts';

export interface SpreadsheetSource {
  name: string;
  size: number;
  readRange: ReadRange;
  readAll(): Promise<Uint8Array>;
  /** The person's language. */
  lang?: string;
  /** For Excel files. */
  XLSX?: WorkbookLibrary;
}

export interface SpreadsheetConversion {
  title: string;
  html: string;
  sheets: number;
  keptRows: number;
  totalRows: number;
  /** What the page is called, without an ending. */
  outputBase: string;
  /** Formulas of the workbook came in as mere results. */
  hasFixedResults: boolean;
  /** The page shows what the workbook hides. */
  showsHidden: boolean;
}

/** Its message is for people. */
export class SpreadsheetConvertError extends Error {
  override name = 'SpreadsheetConvertError';
}

export const SPREADSHEET_RE = /\.(?:csv|tsv|xlsx?|xlsm|ods)$/i;
export const SHEET_SOURCE_MAX_BYTES = 200 * 2 ** 20;
/** A larger page can't be worked in. */
const LARGEST_PAGE = 80 * 2 ** 20;
/** In a workbook with more cells, all its sheets together, the formats would make the page much longer. */
const MOST_WITH_FORMATS = 20_000;

export async function convertSpreadsheet(source: SpreadsheetSource): Promise<SpreadsheetConversion> {
  const { name, size } = source;
  if (!SPREADSHEET_RE.test(name))
    throw new SpreadsheetConvertError('Only CSV and Excel files can be converted');
  if (size > SHEET_SOURCE_MAX_BYTES) throw tooLarge(size);
  // Whoever writes 1.200 for more than a thousand finds and goes on writing it so. All other numbers are as in English.
  const given = gridLocaleForLang(source.lang ?? 'en');
  const [lang, locale] = given.decimal === ',' ? [source.lang!, given] : ['en', gridLocaleForLang('en')];
  const {
    tabs,
    keptRows,
    totalRows,
    isFixed = false,
    showsHidden = false,
  } = await (/\.[ct]sv$/i.test(name) ? csvTabs(source, locale) : workbookTabs(source, locale));
  const title = (name.split('/').at(-1) || 'Sheet').replace(SPREADSHEET_RE, '');
  const html = sheetDocumentHtml(title, tabs, lang);
  if (html.length > LARGEST_PAGE) throw tooLarge(size);
  const kept = totalRows > keptRows ? ` (first ${keptRows.toLocaleString('en')} rows)` : '';
  return {
    title,
    html,
    sheets: tabs.length,
    keptRows,
    totalRows,
    outputBase: title.replace(/[/\\]/g, '-') + kept,
    hasFixedResults: isFixed,
    showsHidden,
  };
}

interface Tabs {
  tabs: string[];
  keptRows: number;
  totalRows: number;
  isFixed?: boolean;
  showsHidden?: boolean;
}

function tooLarge(size: number): SpreadsheetConvertError {
  return new SpreadsheetConvertError(`This file is too large to convert (${size} bytes)`);
}

async function csvTabs({ name, size, readRange }: SpreadsheetSource, locale: GridLocale): Promise<Tabs> {
  const file = await byteRows(size, readRange);
  const index = await buildCsvIndex(file.size, file.read, { isTsv: /\.tsv$/i.test(name) });
  const rows = await readCsvRows(index, 0, SHEET_CONVERT_MAX_ROWS, file.read);
  return {
    tabs: [rowsToTabHtml('Sheet1', index.header, rows, locale, index.delimiter)],
    keptRows: rows.length,
    totalRows: index.total,
  };
}

async function workbookTabs(
  { name: file, readAll, XLSX, lang = 'en' }: SpreadsheetSource,
  locale: GridLocale,
): Promise<Tabs> {
  if (!XLSX) throw new Error('no workbook reader given');
  const isOds = /\.ods$/i.test(file);
  // Styles say which columns and rows are hidden.
  const options = { cellHTML: false, cellNF: true, cellStyles: !isOds, sheetRows: SHEET_CONVERT_MAX_ROWS + 1 };
  const bytes = await readAll();
  // English alone doesn't say whether the month stands first.
  const workbook = readWorkbook(XLSX, bytes, options, lang === 'en' ? undefined : lang);
  const names = workbook.SheetNames;
  if (!names.length) throw new SpreadsheetConvertError('That file has no sheets in it');
  const heights = names.map((name) => {
    const sheet = workbook.Sheets[name];
    const range = sheet?.['!fullref'] ?? sheet?.['!ref'];
    if (!sheet || !range) return 0;
    const last = XLSX.utils.decode_range(range).e.r;
    // Rows may be formatted that hold nothing; what lies behind the kept ones isn't known.
    return last > SHEET_CONVERT_MAX_ROWS ? last : lastFilled(sheet).r;
  });
  const { CalcPr } = (workbook.Workbook ?? {}) as { CalcPr?: { fullCalcOnLoad?: string } };
  const source = {
    isExcels: !isOds,
    is1904: workbook.Workbook?.WBProps?.date1904 === true,
    hasResults: !/^(?:1|true)$/.test(CalcPr?.fullCalcOnLoad ?? ''),
  };
  const formulas = names.map((name) => liveFormulas(workbook.Sheets[name], source));
  const cells = names.reduce((sum, name) => sum + cellsFilled(workbook.Sheets[name]), 0);
  const keepsFormats = cells <= MOST_WITH_FORMATS;
  return {
    isFixed: formulas.some(({ hasFixed }) => hasFixed),
    showsHidden: isOds ? odsHidesCells(XLSX, bytes) : hidesCells(workbook),
    tabs: names.map((name, at) =>
      sheetToTabHtml(XLSX, workbook.Sheets[name], name, source, formulas[at], locale, keepsFormats),
    ),
    totalRows: heights.reduce((most, height) => Math.max(most, height), 0),
    keptRows: heights.reduce((most, height) => Math.max(most, Math.min(height, SHEET_CONVERT_MAX_ROWS)), 0),
  };
}
