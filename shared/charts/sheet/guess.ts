// The first chart for a block of cells, before anybody has chosen anything.
import { showsDayOf } from '../../sheets/formula/written-days.ts';
import { timeShape } from '../table/periods.ts';
import { columnName, type SheetBlock } from './chart-data.ts';
import type { SheetChartSpec } from './sheet-chart-spec.ts';

/**
 * Whether the first row holds names is settled first, because the column checks look only at the
 * rows below it. Labels are picked next, and what remains numeric and isn't days gets plotted.
 */
export function guessSheetChart(block: SheetBlock, range: string, lang = 'en'): SheetChartSpec {
  const width = block.reduce((most, row) => Math.max(most, row.length), 0);
  const columns = Array.from({ length: width }, (_, col) => col);
  const headers = hasHeader(block, columns);
  const body = headers ? block.slice(1) : block;
  const textsOf = (col: number) => body.map((row) => row[col]?.text.trim() ?? '').filter(Boolean);
  // Blank cells don't count against a column, but one with nothing filled in isn't numeric.
  const isNumeric = (col: number) => {
    const filled = body.filter((row) => row[col]?.text.trim());
    return filled.length > 0 && filled.every((row) => row[col]!.number !== null);
  };
  // Workbooks keep days as numbers: among amounts, they would dwarf them.
  const holdsDays = (col: number) =>
    body.every((row) => {
      const { text, number } = row[col] ?? { text: '', number: null };
      return !text.trim() || DATE.test(text.trim()) || showsDayOf(text, number ?? 0);
    });
  // A lone column is never taken for labels, or nothing would be left to plot. Numbers in the
  // first column serve as labels only if they read as days or times: "1|2" above "3|4" gives -1,
  // and both columns are plotted.
  const x = width > 1 && (!isNumeric(0) || holdsDays(0) || looksLikeTimes(textsOf(0))) ? 0 : -1;
  const series = columns.filter((col) => col !== x && isNumeric(col) && !holdsDays(col));
  const labels = x < 0 ? [] : textsOf(x);
  const areTimes = x >= 0 && (looksLikeTimes(labels) || holdsDays(x));
  // A repeated label, such as two rows of "Jan", makes it a column chart.
  const isOverTime = labels.length > 0 && new Set(labels).size === labels.length && areTimes;
  const name = (col: number) => columnName(range, headers ? block[0] : undefined, col);
  return {
    type: isOverTime ? 'line' : 'column',
    range,
    x,
    series,
    headers,
    title: headers ? titleOf(series.map(name), x < 0 ? '' : (block[0]![x]?.text.trim() ?? ''), lang) : '',
    legend: series.length > 1 ? 'bottom' : 'none',
  };
}

function hasHeader(block: SheetBlock, columns: readonly number[]): boolean {
  const [first, ...below] = block;
  if (!first || !below.length) return false;
  const isYear = (row: SheetBlock[number]) => (col: number) =>
    /^(?:19|20)\d\d$/.test(row[col]?.text.trim() ?? '');
  // Year headings parse as numbers, so the name test further down would miss them. At least one
  // row below must differ from a row of years, otherwise the first row is data like the rest.
  const others = columns.slice(1);
  // "Region | 2024 | 2025" above amounts.
  if (others.length && first[0]?.number == null && others.every(isYear(first)))
    return below.some((row) => !others.every(isYear(row)));
  const isName = (col: number) => Boolean(first[col]?.text.trim()) && first[col]!.number === null;
  return (
    columns.some((col) => isName(col) && below.some((row) => (row[col]?.number ?? null) !== null)) ||
    columns.every(isName)
  );
}

/** "Sales by Region", or the names of all that is plotted: in German "Miete und Strom". */
export function titleOf(names: readonly string[], label: string, lang = 'en'): string {
  // Matches "en", "en_US" and an empty language, but not a longer code that merely starts with
  // "en".
  if (!/^(?:en(?![a-z])|$)/i.test(lang)) return listIn(lang, names);
  if (names.length === 1 && label) return `${names[0]} by ${label}`;
  return names.length < 3 ? names.join(' and ') : `${names.slice(0, -1).join(', ')} and ${names.at(-1)}`;
}

function listIn(lang: string, names: readonly string[]): string {
  try {
    // Intl takes only hyphens, so "de_DE" becomes "de-DE"; a malformed tag throws.
    return new Intl.ListFormat(lang.replaceAll('_', '-')).format(names);
  } catch {
    // No language tag: pages from elsewhere say anything there.
    return names.join(', ');
  }
}

/** Periods, and dates as people write them. */
function looksLikeTimes(texts: readonly string[]): boolean {
  return timeShape(texts) !== null || (texts.length > 0 && texts.every((text) => DATE.test(text)));
}

/**
 * Checks the shape only, such as "3/2/26", "Jan 5, 2024" or "Q1 2024", not whether the day exists.
 */
const DATE =
  /^(?:\d{1,4}[./-]\d{1,2}[./-]\d{1,4}|(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*\.? \d{1,4}(?:, \d{4})?|q[1-4] \d{4})$/i;
