// Makes a sheet of the CSV or TSV that a chat has written. Models write formulas as they stand, with commas in them, so a formula
// is one cell to its end.
import { formulaCellHtml, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { delimiterOf } from '#shared/sheets/csv-delimiter.ts';
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { readerAmong } from '#shared/sheets/formula/numeric-text.ts';
import { withRows } from '#shared/sheets/formula/past-the-end.ts';
import { inTableSigns } from '#shared/sheets/formula/table-signs.ts';
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { namedCells } from '../../sheets/import/named-cells.ts';

const MOST_FORMULA = 2000;

/** Without rows that hold nothing, unless formulas count them: an empty form has a total below rows that are to be filled. */
export function rowsFrom(content: string, isTsv: boolean): string[][] {
  const rows = isTsv
    ? content
        .replace(/\r\n?/g, '\n')
        .split('\n')
        .map((line) => line.split('\t'))
    : parseChatCsv(content, true);
  const isFilled = (row: readonly string[]) => row.some((cell) => cell.trim());
  if (!rows.some((row) => row.some(isFormula))) return rows.filter(isFilled);
  return rows.slice(Math.max(0, rows.findIndex(isFilled)), rows.findLastIndex(isFilled) + 1);
}

export function parseChatCsv(content: string, hasEmpty = false): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = '';
  /** What the cell is, and within a formula whether a separator ends it. */
  let kind: 'plain' | 'quoted' | 'formula' = 'plain';
  let inString = false;
  let depth = 0;
  const endCell = () => {
    row.push(cell);
    [cell, kind, inString, depth] = ['', 'plain', false, 0];
  };
  const endRow = () => {
    endCell();
    if (hasEmpty || row.some((one) => one.trim())) rows.push(row);
    row = [];
  };
  const text = content.replace(/\r\n?/g, '\n');
  // "Miete;850,50"
  const likely = delimiterOf(text);
  const [first = '', ...others] = text.trimStart().split('\n');
  // A title may stand above, and "red; green" is one remark.
  const parted = others.filter((line) =>
    line
      .split(likely)
      .slice(1)
      .some((rest) => /^\S/.test(rest)),
  );
  const separator = first.includes(likely) || parted.length > 1 ? likely : ',';
  for (let at = 0; at < text.length; at++) {
    const character = text[at]!;
    if (kind === 'quoted') {
      if (character !== '"') cell += character;
      else if (text[at + 1] === '"') cell += text[++at];
      else kind = 'plain';
    } else if (character === '\n') endRow();
    else if (kind === 'formula') {
      if (character === separator && !inString && depth <= 0) endCell();
      else {
        if (character === '"') inString = !inString;
        else if (!inString) depth += Number(character === '(') - Number(character === ')');
        cell += character;
      }
    } else if (character === separator) endCell();
    else if (character === '"' && !cell.trim()) [cell, kind] = ['', 'quoted'];
    else {
      if (character === '=' && !cell.trim()) kind = 'formula';
      cell += character;
    }
  }
  if (cell || row.length > 0) endRow();
  return rows;
}

/** The first row is the head. */
export function csvSheetTab(rows: readonly string[][], name: string): string {
  const filled = Math.max(0, ...rows.map((row) => row.length));
  const formulas = rows.flat().filter(isFormula).map(withRows);
  const read = readerAmong(rows.flat(), ENGLISH);
  const { end, within } = namedCells(formulas, { r: rows.length - 1, c: filled - 1 });
  const width = formulas.length ? Math.max(filled, end.c + 1) : filled;
  const below = Array<string[]>(formulas.length ? Math.max(0, end.r + 1 - rows.length) : 0).fill([]);
  const written = [...rows, ...below].map((row, at) => {
    const tag = at === 0 ? 'th' : 'td';
    const cells = Array.from({ length: width }, (_, column) => cellHtml(tag, row[column] ?? '', within, read));
    return `<tr>${cells.join('')}</tr>`;
  });
  return sheetTabHtml(name, written.join('\n'));
}

function cellHtml(
  tag: string,
  text: string,
  within: (formula: string) => string,
  read: (text: string) => number | null,
): string {
  if (isFormula(text)) return formulaCellHtml(tag, within(withRows(inTableSigns(text.trim(), ENGLISH))));
  // In German, "1.200" stands beside "850,50".
  const number = read(text);
  return `<${tag}${number === null ? '' : ` data-lx-grid-value="${number}"`}>${escapeHtml(text)}</${tag}>`;
}

/** The page's language. */
const ENGLISH = gridLocaleForLang('en');

/** Also one that begins with a number, as in "=100*B2/B3". Numbers alone, and a heading such as "=== Q1 ===", stand as written. */
function isFormula(text: string): boolean {
  const formula = text.trim();
  const isOne = /^=\s*[\w"'$(.+-]/.test(formula) && isWrittenFormula(formula);
  if (!isOne || formula.length > MOST_FORMULA) return false;
  return /^=[a-z(]/i.test(formula) || formulaRefRects(formula).length > 0;
}
