// Makes a sheet of the CSV or TSV that a chat has written. Models write formulas as they stand, with commas in them, so a formula
// is one cell to its end.
import { sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';

const MOST_FORMULA = 2000;

/** Without rows that hold nothing. */
export function rowsFrom(content: string, isTsv: boolean): string[][] {
  if (!isTsv) return parseChatCsv(content);
  return content
    .replace(/\r\n?/g, '\n')
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => line.split('\t'));
}

export function parseChatCsv(content: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = '';
  /** What the cell is, and within a formula whether a comma ends it. */
  let kind: 'plain' | 'quoted' | 'formula' = 'plain';
  let inString = false;
  let depth = 0;
  const endCell = () => {
    row.push(cell);
    [cell, kind, inString, depth] = ['', 'plain', false, 0];
  };
  const endRow = () => {
    endCell();
    if (row.some((one) => one.trim())) rows.push(row);
    row = [];
  };
  const text = content.replace(/\r\n?/g, '\n');
  for (let at = 0; at < text.length; at++) {
    const character = text[at]!;
    if (kind === 'quoted') {
      if (character !== '"') cell += character;
      else if (text[at + 1] === '"') cell += text[++at];
      else kind = 'plain';
    } else if (character === '\n') endRow();
    else if (kind === 'formula') {
      if (character === ',' && !inString && depth <= 0) endCell();
      else {
        if (character === '"') inString = !inString;
        else if (!inString) depth += Number(character === '(') - Number(character === ')');
        cell += character;
      }
    } else if (character === ',') endCell();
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
  const width = Math.max(0, ...rows.map((row) => row.length));
  const written = rows.map((row, at) => {
    const tag = at === 0 ? 'th' : 'td';
    const cells = Array.from({ length: width }, (_, column) => cellHtml(tag, row[column] ?? ''));
    return `<tr>${cells.join('')}</tr>`;
  });
  return sheetTabHtml(name, written.join('\n'));
}

function cellHtml(tag: string, text: string): string {
  const formula = text.trim();
  const isFormula = /^=[a-z(]/i.test(formula) && formula.length <= MOST_FORMULA;
  return isFormula
    ? `<${tag} data-lx-grid-formula="${escapeHtml(formula)}"></${tag}>`
    : `<${tag}>${escapeHtml(text)}</${tag}>`;
}
