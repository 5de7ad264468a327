/** What a clipboard from elsewhere says to a grid: rows of cells, from its markup or else from its text. */
import { FOOTNOTE_ATTR } from '#shared/documents/document-markup.ts';
import {
  decimalSignOf,
  MONEY_SIGNS,
  numberWithComma,
  parseNumericText,
  pointedThousands,
} from '#shared/sheets/formula/numeric-text.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { raisedFigures } from '#shared/text/raised-figures.ts';
import { partWordsSeenApart } from '../../editing/clipboard/seen-apart.ts';
import { lookOf } from '../cells/cell-look.ts';
import { formattedCells, isOwnTable } from './copied-table.ts';
import { type PlacedCell, pastedCellText } from './place-cell.ts';

/** Null for anything but several cells, or so many of ours. */
export function pastedGridRows(text: string, html = '', leastOwn = 2): PlacedCell[][] | null {
  const fromTable = /<table[\s>]/i.test(html) ? rowsFromHtmlTable(html) : null;
  if (fromTable && fromTable.flat().length >= (isOwnTable(html) ? leastOwn : 2)) return fromTable;
  const plain = text.replace(/\r\n?/g, '\n');
  if (!/[\t\n]/.test(plain)) {
    const seen = linesSeen(plain, html).join(' ');
    return seen === plain ? null : [[cellWith(seen, null)]];
  }
  const lines = plain.replace(/\n$/, '');
  if (!lines) return null;
  const rows = lines.includes('\t') ? cellsInText(lines) : linesSeen(lines, html).map((line) => [line]);
  const sign = decimalSignOf(rows.flat());
  return rows.map((row) => row.map((words) => cellWith(words, readWith(sign, words))));
}

/** Browsers write words that stand beside each other as one, and 10⁶ as 106: there the markup beside the text knows better. */
function linesSeen(text: string, html: string): string[] {
  const lines = text.split('\n');
  if (!html) return lines;
  const template = document.createElement('template');
  template.innerHTML = html;
  const seen = partsOf(template.content).filter((part) => typeof part === 'string');
  const [written, drawn] = [lines, seen].map((all) => all.join(' ').trim().replace(/\s+/g, ' ')) as [
    string,
    string,
  ];
  const lettersOf = (words: string) => words.normalize('NFKC').replaceAll(' ', '');
  return written !== drawn && lettersOf(written) === lettersOf(drawn) ? seen : lines;
}

/**
 * In a document, only what is nothing but cells is several cells: lines and paragraphs are text, and so is a table with words
 * around it. A table that never calculates keeps what they show; nothing would look after the numbers behind it.
 */
export function pastedDocumentRows(text: string, html: string, table: Element): PlacedCell[][] | null {
  if (html.trim() ? !holdsOnlyCells(html) : !text.includes('\t') || !text.trim()) return null;
  const rows = pastedGridRows(text, html);
  if (table.hasAttribute(GRID_ATTRS.grid)) return rows;
  return (
    rows?.map((row) =>
      row.map(({ text: value, shown = value, markup }) => ({
        text: shown,
        formula: null,
        ...(markup && { markup }),
      })),
    ) ?? null
  );
}

function holdsOnlyCells(html: string): boolean {
  const template = document.createElement('template');
  template.innerHTML = html;
  const { content } = template;
  const table = content.querySelector('table');
  for (const el of [table, ...content.querySelectorAll('style, title, script')]) el?.remove();
  return table !== null && !content.textContent?.trim() && !content.querySelector('table, img');
}

/** Spreadsheet programs put a cell that has several lines in quotes, and its own quotes twice. */
function cellsInText(text: string): string[][] {
  const rows: string[][] = [[]];
  for (const [, quoted, plain = '', end] of text.matchAll(
    /(?:"([^"]*(?:""[^"]*)*)"(?=[\t\n]|$)|([^\t\n]*))(\t|\n|$)/g,
  )) {
    rows.at(-1)!.push(quoted?.replaceAll('""', '"') ?? plain);
    if (end === '\n') rows.push([]);
    if (!end) break;
  }
  return rows;
}

/** The rows of all its tables, one below the other. Each line of words beside them is a row of one cell. */
export function rowsFromHtmlTable(html: string): PlacedCell[][] | null {
  try {
    const template = document.createElement('template');
    template.innerHTML = html;
    const { content } = template;
    const first = content.querySelector('table');
    const parts = first && isOwnTable(html) ? [first] : partsOf(content);
    const cells = parts.flatMap((part) => (typeof part === 'string' ? [] : cellsOf(part)));
    const named = /mso-displayed-decimal-separator:\s*"?\\?([.,])/i.exec(html)?.[1] as DecimalSign | undefined;
    const sign = named ?? decimalSignOf(cells.map((cell) => cell.textContent!.trim()));
    const formatted = formattedCells(html, cells);
    const read = (cell: Element) => ({ ...copiedValue(cell, sign), ...contentOf(formatted.get(cell)) });
    const rows = parts.flatMap((part) =>
      typeof part === 'string'
        ? [[cellWith(part, readWith(sign, part))]]
        : placedRows([...part.rows], read).filter((row) => row.length),
    );
    return rows.length ? rows : null;
  } catch {
    return null;
  }
}

function cellsOf(table: HTMLTableElement): HTMLTableCellElement[] {
  return [...table.rows].flatMap((row) => [...row.cells]);
}

/** Tables, and the lines of words between them, from top to bottom. */
function partsOf(content: DocumentFragment): (string | HTMLTableElement)[] {
  for (const el of content.querySelectorAll('style, title, script, [hidden]')) el.remove();
  partWordsSeenApart(content);
  writeRaisedFigures(content);
  unwrapLines(content);
  for (const table of content.querySelectorAll('table')) if (isFrame(table)) openFrame(table);
  const tables = [...content.querySelectorAll('table')].filter(
    (table) => !table.parentElement?.closest('table'),
  );
  for (const table of tables)
    table.replaceWith(...(table.caption ? [lineWith(table.caption)] : []), lineWith(TABLE));
  const lines = pastedCellText(lineWith(content)).split('\n');
  return lines.flatMap((line) => (line === TABLE ? tables.shift()! : line || []));
}

/** Stands for a table among lines. */
const TABLE = '\uFFFC';

function lineWith(...words: (string | Node)[]): HTMLElement {
  const line = document.createElement('div');
  line.append(...words);
  return line;
}

/** Mails are laid out in tables: what holds other tables, and has no two cells with words beside each other, is no table itself. */
function isFrame(table: HTMLTableElement): boolean {
  const hasWords = (cell: Element) => cell.textContent!.trim() !== '';
  return (
    table.querySelector('table') !== null &&
    [...table.rows].every((row) => [...row.cells].filter(hasWords).length < 2)
  );
}

function openFrame(table: HTMLTableElement): void {
  table.replaceWith(...cellsOf(table).map((cell) => lineWith(...cell.childNodes)));
}

/** Markup is wrapped at a column of its source. */
function unwrapLines(content: DocumentFragment): void {
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (text.data.includes('\n') && !text.parentElement?.closest('pre, [style*="white-space"]'))
      text.data = text.data.replace(/[ \t\r\n]+/g, ' ');
  }
}

/** 10⁶ is no 106, and in a table the number of a note behind an amount is no part of it. */
function writeRaisedFigures(content: DocumentFragment): void {
  for (const raised of content.querySelectorAll('sup, [style*="vertical-align: super"]')) {
    const words = raised.textContent!.trim();
    const isNote = raised.matches(`:is(td, th) :is(a *, :has(a), [${FOOTNOTE_ATTR}])`);
    if (isNote && BEHIND_AMOUNT.test(raised.previousSibling?.textContent ?? '')) raised.remove();
    else raised.replaceWith(raisedFigures(words) ?? words);
  }
}

const BEHIND_AMOUNT = new RegExp(`[\\d%${MONEY_SIGNS}]\\s*$`);

/** Each cell in its own column: what a merged one covers, to the right or in the rows below, is an empty cell. */
function placedRows(rows: HTMLTableRowElement[], read: (cell: Element) => PlacedCell): PlacedCell[][] {
  /** For each column, the first row that no cell from above reaches into. */
  const free: number[] = [];
  return rows.map((row, at) => {
    const placed: PlacedCell[] = [];
    const passCovered = () => {
      while ((free[placed.length] ?? 0) > at) placed.push({ text: '', formula: null });
    };
    for (const cell of row.cells) {
      passCovered();
      for (let column = 0; column < Math.min(50, Math.max(1, cell.colSpan)); column++) {
        free[placed.length] = at + Math.max(1, cell.rowSpan);
        placed.push(column === 0 ? read(cell) : { text: '', formula: null });
      }
    }
    passCovered();
    return placed;
  });
}

/** Of a cell of ours: its formats, links and pictures, and its colours. */
function contentOf(cell: Element | undefined): Partial<PlacedCell> {
  if (!cell) return {};
  return { look: lookOf(cell), ...(cell.querySelector(':not(br)') && { markup: cell.innerHTML }) };
}

/**
 * Spreadsheet programs write the number in full beside what the cell shows, or at least the sign that stands before decimals.
 * Elsewhere the other amounts tell.
 */
function copiedValue(cell: Element, sign: DecimalSign | null): PlacedCell {
  const shown = pastedCellText(cell);
  const inJson = /^\{"1":3,"3":([^,}]+)/.exec(cell.getAttribute('data-sheets-value') ?? '')?.[1];
  return cellWith(shown, cell.getAttribute('sdval') ?? inJson ?? readWith(sign, shown));
}

type DecimalSign = ',' | '.';

/**
 * The number of a text that could be another one elsewhere. Null for all others, and where only the table's language can tell: "1.200".
 * Where nothing tells, "1,200" comes from an English page: few write three decimals.
 */
function readWith(sign: DecimalSign | null, shown: string): string | null {
  const withComma = numberWithComma(shown);
  if (sign === ',' || withComma === null) return withComma?.toString() ?? null;
  if (sign === null && pointedThousands(shown) !== null) return null;
  return parseNumericText(shown)?.toString() ?? null;
}

function cellWith(shown: string, value: string | null): PlacedCell {
  const isNumber = value !== null && /^-?\d+(?:\.\d+)?(?:e[+-]?\d+)?$/i.test(value);
  return isNumber ? { text: value, shown, formula: null, format: null } : { text: shown, formula: null };
}
