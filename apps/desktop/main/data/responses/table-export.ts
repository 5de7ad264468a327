// The table of answers as files for spreadsheet programs. People write into forms what they like: here it stays text, and no
// program runs it as a formula.
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { csvField, neutralizeSpreadsheetFormula } from '#shared/sheets/csv-field.ts';
import { type LocalApiAnswer, savedAs } from '../../local-api/answers.ts';
import { sheetsWorkbook } from '../reports/workbook.ts';
import type { WrittenNumber } from '../reports/write-workbook.ts';
import type { ResponseRow } from './pipeline.ts';
import { withNumbers } from './written-numbers.ts';

export const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/**
 * A negative number such as "-5" passes. "+47 912" or "-1+2" doesn't, and goes through the
 * neutralizing in `inert`.
 */
const PLAIN_NUMBER = /^-?\d+(?:\.\d+)?$/;

export function csv(
  columns: readonly ResponseColumn[],
  rows: readonly ResponseRow[],
  name: string,
): LocalApiAnswer {
  const shown = columns.filter(({ hidden }) => !hidden);
  // Labels come from people as well, so the heading line takes the same way through `inert` and
  // `csvField` as the answers.
  const lines = [
    ['Submitted', ...shown.map(labelOf)],
    ...rows.map(({ createdAt, data }) => [
      createdAt.toISOString(),
      ...shown.map((column) => cellOf(data, column)),
    ]),
  ].map((cells) => cells.map((cell) => csvField(inert(String(cell)))).join(','));
  // Without the `u` flag `\w` knows ASCII letters only: a name in Japanese leaves nothing and
  // becomes "responses". Quotes go too, as one would end the file name in the header.
  const base = (name || 'responses').replace(/[^\w .-]/g, '').trim() || 'responses';
  return {
    status: 200,
    headers: {
      'Content-Type': 'text/csv; charset=utf-8',
      'Content-Disposition': `attachment; filename="${base} responses.csv"`,
      'Cache-Control': 'no-store',
    },
    body: `\ufeff${lines.join('\r\n')}`,
  };
}

export async function tableXlsx(
  columns: readonly ResponseColumn[],
  rows: readonly ResponseRow[],
  name: string,
): Promise<LocalApiAnswer> {
  const shown = columns.filter(({ hidden }) => !hidden);
  // A sum over texts would be 0.
  const answers = withNumbers(rows.map(({ data }) => data));
  // Cells take their value from the converted `answers`, but `asWritten` also needs the original
  // text in `data`, since the number has lost its closing zeros. Both lists have the same order,
  // so `at` fits both.
  const sheet = {
    name: 'Responses',
    header: ['#', ...shown.map(labelOf), 'Submitted'],
    rows: rows.map(({ createdAt, data }, at) => [
      ...[at + 1, ...shown.map((column) => asWritten(cellOf(answers[at]!, column), data[column.name]))],
      createdAt.toISOString(),
    ]),
  };
  return download(
    await sheetsWorkbook([sheet], 'Responses'),
    `${safeFileBase(name)} responses.xlsx`,
    XLSX_TYPE,
  );
}

export function download(bytes: Uint8Array, name: string, type: string): LocalApiAnswer {
  return {
    status: 200,
    headers: {
      'Content-Type': type,
      ...savedAs(name),
      'Cache-Control': 'no-store',
    },
    body: new Uint8Array(bytes),
  };
}

/** A name that a file can have on every disk, without its ending. */
export function safeFileBase(name: string): string {
  // "a/b: c. " becomes "a b c". Dots and spaces at the end go last, because the cut at 100 can
  // leave a new one there.
  const base = name
    .replace(/[\p{Cc}\p{Cs}<>:"/\\|?*]+/gu, ' ')
    .replace(/\s+/g, ' ')
    .replace(/^[ .]+/, '')
    .slice(0, 100)
    .replace(/[ .]+$/, '');
  return base || 'responses';
}

function labelOf({ label, name }: ResponseColumn): string {
  return label || name;
}

/**
 * `hasOwn` keeps a field called "constructor" from finding what every object inherits. Numbers
 * stay numbers, which `asWritten` relies on; lists and objects become JSON, and a missing answer
 * an empty text.
 */
function cellOf(data: ResponseRow['data'], { name }: ResponseColumn): string | number {
  const value = Object.hasOwn(data, name) ? data[name] : undefined;
  if (value === undefined || value === null) return '';
  if (typeof value === 'number') return value;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/**
 * "3.10" gives the places "10", so the number 3.1 with two places. "3.1" doesn't end in a zero and
 * stays a plain number, as does a number whose answer was no text.
 */
function asWritten(cell: string | number, answer: unknown): string | number | WrittenNumber {
  const [, places = ''] = (typeof answer === 'string' && /\.(\d*0)\s*$/.exec(answer)) || [];
  return typeof cell === 'number' && places ? { number: cell, places: places.length } : cell;
}

function inert(cell: string): string {
  return PLAIN_NUMBER.test(cell) ? cell : neutralizeSpreadsheetFormula(cell);
}
