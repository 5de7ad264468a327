// A sheet page as an Excel workbook: numbers stay numbers, formulas stay formulas.
import type { CellObject, WorkSheet } from '@e965/xlsx';
import { CURRENCY_SIGNS, WHOLE_CURRENCIES } from '#shared/sheets/formats/format-display.ts';
import { type GridFormat, showsAddedHours } from '#shared/sheets/formats/grid-format.ts';
import { replaceOutsideStrings } from '#shared/sheets/formula/formula-text.ts';
import { toRef } from '#shared/sheets/formula/references.ts';
import type { GridLocale } from '#shared/sheets/formula/values.ts';
import { hasWordsSideBySide } from '#shared/sheets/formula/written-formula.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { toExcelRounding } from '../excel-rounding.ts';
import { readSheetTabs, type SheetTab } from '../read-sheet-tabs.ts';
import { loadWorkbookLibrary } from '../workbook-library.ts';
import { momentFormat } from './moment-format.ts';
import { shownFormat } from './shown-format.ts';
import { layout, momentOf, numberOf } from './tab-layout.ts';
import { workbookFile } from './workbook-file.ts';
import { momentsIn } from './written-moments.ts';

export const NO_SHEET = 'not a sheet: no [data-lx-sheet-tab] in the page';

export async function sheetHtmlToXlsx(html: string): Promise<Uint8Array> {
  const tabs = readSheetTabs(html);
  if (!tabs.length) throw new Error(NO_SHEET);
  const locale = gridLocaleForLang(/<html[^>]*\blang=["']?([\w-]+)/i.exec(html)?.[1] ?? 'en');
  const { utils } = await loadWorkbookLibrary();
  const workbook = utils.book_new();
  const taken = new Set<string>();
  for (const tab of tabs) {
    utils.book_append_sheet(workbook, tabToWorksheet(tab, locale), excelSheetName(tab.title, taken));
  }
  return workbookFile(workbook);
}

export function tabToWorksheet(tab: SheetTab, locale: GridLocale): WorkSheet {
  const found = layout(tab);
  const { placed, merges, width, height } = found;
  const writtenMoment = momentsIn(found, locale);
  const longest = Array<number>(width).fill(0);
  const sheet: WorkSheet = { '!ref': `A1:${toRef(Math.max(0, height - 1), Math.max(0, width - 1))}` };
  if (!placed.length) sheet['!ref'] = 'A1';
  for (const { r, c, cell } of placed) {
    const { text, raw, formula, format, colspan } = cell;
    if (!formula && text === '' && !raw) continue;
    const moment = writtenMoment(r, c, cell);
    const number = moment?.number ?? numberOf(cell);
    const error = formula ? ERRORS[text] : undefined;
    const written: CellObject =
      number === undefined ? { t: 's', v: text.slice(0, LONGEST_TEXT) } : { t: 'n', v: number };
    if (error) Object.assign(written, { t: 'e', v: error });
    const workedOut = formula && excelFormula(formula.slice(1), locale.decimal);
    if (workedOut && isWhole(workedOut)) written.f = workedOut;
    else if (formula) Object.assign(written, { t: 's', v: formula });
    const look = () =>
      (SIGN_BEHIND.test(text) ? shownFormat(text, number!) : null) ??
      (/^date/.test(format?.kind ?? '') ? momentFormat(text, number!) : null) ??
      excelNumberFormat(format) ??
      momentOf(cell) ??
      (format ? null : shownFormat(text, number!));
    const code = moment?.format ?? (number === undefined ? undefined : look());
    if (code) written.z = code;
    sheet[toRef(r, c)] = written;
    if (colspan === 1) {
      for (const line of text.split('\n')) longest[c] = Math.max(longest[c]!, line.length);
    }
  }
  if (merges.length) sheet['!merges'] = merges;
  sheet['!cols'] = longest.map((letters) => ({ wch: letters ? Math.min(60, Math.max(8, letters + 2)) : 8 }));
  if (tab.rows.some(({ hidden }) => hidden)) {
    sheet['!rows'] = tab.rows.map(({ hidden }) => (hidden ? { hidden } : {}));
  }
  return sheet;
}

export function excelNumberFormat(format: GridFormat | undefined): string | undefined {
  if (!format) return undefined;
  const { kind, decimals } = format;
  const places = (otherwise: number) => {
    const count = Math.min(10, decimals ?? otherwise);
    return count ? `.${'0'.repeat(count)}` : '';
  };
  if (kind === 'currency') {
    const currency = (format.currency ?? 'USD').toUpperCase();
    const amount = `#,##0${places(WHOLE_CURRENCIES.has(currency) ? 0 : 2)}`;
    const sign = CURRENCY_SIGNS[currency];
    return sign ? `"${sign}"${amount}` : `${amount} "${currency}"`;
  }
  if (kind === 'integer') return '#,##0';
  if (kind === 'decimal') return `0${places(2)}`;
  if (kind === 'thousands') return `#,##0${places(0)}`;
  if (kind === 'percent') return `0${places(0)}%`;
  return showsAddedHours(format) ? '[hh]:mm' : MOMENTS[kind];
}

/** A valid name that no other sheet has; `taken` holds the others in lower case. */
export function excelSheetName(
  title: string,
  taken: Set<string>,
  { otherwise = 'Sheet', numbered = (n: number) => ` (${n})` } = {},
): string {
  const usable = (text: string) =>
    trimmedName(text.replace(/[[\]:*?/\\]/g, ' ').replace(/\s+/g, ' ')).slice(0, LONGEST_NAME);
  const name = usable(title) || usable(otherwise) || 'Sheet';
  let free = trimmedName(name) || 'Sheet';
  // Spreadsheet programs keep this name for themselves.
  const isTaken = (one: string) => taken.has(one.toLowerCase()) || one.toLowerCase() === 'history';
  for (let n = 2; isTaken(free); n++)
    free = trimmedName(name.slice(0, LONGEST_NAME - numbered(n).length)) + numbered(n);
  taken.add(free.toLowerCase());
  return free;
}

/** Workbooks keep what a formula fails with as a number. As a text it would count as its result. */
const ERRORS: Readonly<Record<string, number>> = {
  '#DIV/0!': 0x07,
  '#VALUE!': 0x0f,
  '#REF!': 0x17,
  '#NAME?': 0x1d,
  '#N/A': 0x2a,
};
/** As amounts are written in most of Europe. */
const SIGN_BEHIND = /\d\s?[€$£¥₫]$/;
const LONGEST_NAME = 31;
const LONGEST_TEXT = 32_767;
const MOMENTS: Partial<Record<GridFormat['kind'], string>> = {
  date: 'mmm d, yyyy',
  time: 'hh:mm',
  datetime: 'mmm d, yyyy hh:mm',
  text: '@',
};

function trimmedName(name: string): string {
  return name.trim().replace(/^'+|'+$/g, '');
}

/**
 * Excel takes a file for damaged in which one formula lacks a bracket, has nothing behind a sign or words side by side, or has quotes as
 * books have them.
 */
function isWhole(formula: string): boolean {
  if (hasWordsSideBySide(formula)) return false;
  const text = formula.replace(/"(?:[^"]|"")*"|'(?:[^']|'')*'/g, '1').replace(/<=|>=|<>/g, '=');
  let depth = 0;
  for (const sign of text) {
    depth += Number(OPEN.includes(sign)) - Number(CLOSE.includes(sign));
    if (depth < 0 || (depth === 0 && sign === ',')) return false;
  }
  return depth === 0 && ![/"/, LOOSE_SIGN, FOREIGN_SIGN, NOT_IN_FILES].some((signs) => signs.test(text));
}

const OPEN = '({';
const CLOSE = ')}';
/** "@A1" and "A1#", as newer Excels show them; 17:00 and 08:30, which are no rows as 10:20 are; and what begins right behind a bracket. */
const NOT_IN_FILES = /@|[\w)]#|(?<![\w$])(?:0\d*:\d+|\d+:0\d*)(?!\w)|\)[\w$]/;

const LOOSE_SIGN = /^\s*(?:[*/^&=<>,)]|$)|[-+*/^&=<>]\s*(?:[*/^&=<>,)]|$)/;
const FOREIGN_SIGN = /(?!\p{ASCII})[\p{P}\p{S}]/u;

/** Workbooks keep formulas with points and commas, and mark the newer functions. */
function excelFormula(formula: string, decimal: ',' | '.'): string {
  const written = replaceOutsideStrings(formula, (stretch) =>
    (decimal === ','
      ? stretch.replaceAll(',', '.').replaceAll(';', ',')
      : stretch.replaceAll(';', ',')
    ).replace(NEWER_FUNCTION, (name) => (NEWER.has(name.toUpperCase()) ? `_xlfn.${name}` : name)),
  );
  return toExcelRounding(written);
}

const NEWER_FUNCTION = /(?<![\w.])[a-z][a-z\d.]*(?=\s*\()/gi;
/**
 * What Excel has learned since 2007, also what isn't worked out here: without the mark it doesn't know them in a file. Those that fill
 * several cells are left out: a file has to say more about them.
 */
const NEWER: ReadonlySet<string> = new Set(
  `IFS IFNA DAYS CONCAT MINIFS MAXIFS SWITCH TEXTJOIN XLOOKUP XMATCH XOR TEXTBEFORE TEXTAFTER VALUETOTEXT ARRAYTOTEXT NUMBERVALUE
  UNICHAR UNICODE FORMULATEXT ISFORMULA SHEET SHEETS ISOWEEKNUM AGGREGATE ARABIC BASE DECIMAL BITAND BITOR BITXOR BITLSHIFT BITRSHIFT
  COMBINA PERMUTATIONA ACOT ACOTH COT COTH CSC CSCH SEC SECH PDURATION RRI GAMMA GAUSS PHI SKEW.P FORECAST.LINEAR
  STDEV.S STDEV.P VAR.S VAR.P COVARIANCE.S COVARIANCE.P MODE.SNGL RANK.EQ RANK.AVG PERCENTILE.INC PERCENTILE.EXC PERCENTRANK.INC
  PERCENTRANK.EXC QUARTILE.INC QUARTILE.EXC CONFIDENCE.NORM CONFIDENCE.T NORM.DIST NORM.INV NORM.S.DIST NORM.S.INV LOGNORM.DIST
  LOGNORM.INV T.DIST T.DIST.2T T.DIST.RT T.INV T.INV.2T T.TEST Z.TEST F.DIST F.DIST.RT F.INV F.INV.RT F.TEST CHISQ.DIST CHISQ.DIST.RT
  CHISQ.INV CHISQ.INV.RT CHISQ.TEST BINOM.DIST BINOM.DIST.RANGE BINOM.INV NEGBINOM.DIST HYPGEOM.DIST POISSON.DIST EXPON.DIST
  GAMMA.DIST GAMMA.INV GAMMALN.PRECISE BETA.DIST BETA.INV WEIBULL.DIST ERF.PRECISE ERFC.PRECISE`.split(/\s+/),
);
