/**
 * Everyday sheets in five languages, with what people expect of their formulas: written down before anybody looked at the code, and judged by
 * another office program. `everyday-sheets.txt` holds them: the rows as they are typed, then "formula => result".
 */
import { expect, test } from 'vitest';
import { formatGridDisplay, formatValue } from '#shared/sheets/formats/format-display.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { commitGridCell } from './cells/commit-cell.ts';
import { recalcAllGridsOnLoad } from './cells/on-load.ts';
import written from './everyday-sheets.txt?raw';
import { type OpenedSheet, openSheet } from './opened-sheet.ts';

test.each(written.split(/^## /m).slice(1))('%s', (text) => {
  const [head = '', ...lines] = text.trimEnd().split('\n');
  const lang = head.split(' ')[0]!;
  const asked = lines.filter((line) => line.includes(' => ')).map((line) => line.split(' => '));
  const rows = lines.slice(0, -asked.length).map((line) => line.split('|').map((cell) => cell.trim()));
  const height = Math.max(rows.length, asked.length);
  const sheet = openSheet(
    Array.from({ length: height }, () => new Array(RESULTS + 1).fill('')),
    `lang="${lang}"`,
  );
  for (const [row, cells] of rows.entries())
    for (const [col, cell] of cells.entries()) type(sheet, row, col, cell);
  for (const [row, [formula]] of asked.entries()) type(sheet, row, RESULTS, formula!);
  const results = asked.map(([formula], row) => `${formula} => ${sheet.shown()[row]![RESULTS]}`);
  expect(results).toEqual(asked.map(([formula, result]) => `${formula} => ${asShown(result!, lang)}`));
  const saved = sheet.saved();
  recalcAllGridsOnLoad()();
  expect(sheet.saved()).toBe(saved);
});

/** The column in which the formulas stand, behind all others. */
const RESULTS = 7;

function type(sheet: OpenedSheet, row: number, col: number, text: string): void {
  if (!text) return;
  const cell = sheet.cell(`${'ABCDEFGH'[col]}${row + 1}`);
  cell.textContent = text;
  commitGridCell(cell);
}

/** A day is written as "2027-02-14", and hours as "h8:30", in all languages. */
function asShown(result: string, lang: string): string {
  const locale = gridLocaleForLang(lang);
  if (/^\d{4}-\d\d-\d\d$/.test(result))
    return formatGridDisplay(Date.parse(result) / 86_400_000 + 25_569, { kind: 'date' }, locale);
  if (/^h\d/.test(result)) return result.slice(1).padStart(5, '0');
  return /^(?!0\d)-?\d+(?:\.\d+)?$/.test(result) ? formatValue(Number(result), locale) : result;
}
