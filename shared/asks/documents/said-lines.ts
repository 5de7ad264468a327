// What a paper says, one thing a line, however it is laid out: "Policy number: HM-4471". In a table, what a value is stands at
// the head of its column or at the beginning of its row. In a list, each row is about somebody or something else.

import { cellsOf, markOf } from '../text/cells.ts';
import { isKnownLabel } from './known-labels.ts';

export interface SaidLine {
  text: string;
  /** All of the row, where it is one of a list. */
  row?: string;
}

const LONGEST_HEADING = 60;
/** Between the values of one label: no cells any more. */
const BESIDE = '  ';

/** A text without tables stays as it is. With `isList`, cells are also told by the mark of a file that has only such marks. */
export function saidLines(text: string, isList = false): SaidLine[] {
  const mark = isList ? markOf(text) : null;
  const rows = text
    .split('\n')
    .filter((line) => !/^\s*\|[\s|:-]*-[\s|:-]*$/.test(line))
    .map((line) =>
      DRAWN.test(line)
        ? line
            .trim()
            .slice(1, -1)
            .split('|')
            .map((cell) => cell.trim())
        : cellsOf(line, mark),
    );
  const said: SaidLine[] = [];
  let isKeyedAbove = false;
  for (let at = 0; at < rows.length; at++) {
    const cells = rows[at]!;
    if (!isTable(cells)) {
      isKeyedAbove = false;
      said.push({ text: cells.find(Boolean) ?? '' });
      continue;
    }
    // "Policyholder | Anna Lee", among labels with their values, is no heading.
    const isKeyed: boolean =
      cells.length === 2 &&
      !isKnownLabel(cells[1]!) &&
      !isNumber(rows[at + 1]?.[0] ?? '') &&
      (isKeyedAbove || !isAlike(rows.slice(at + 1)));
    const below: (readonly string[])[] = !isKeyed && isHeading(cells, rows[at + 1]) ? rowsBelow(rows, at) : [];
    if (below.length === 0) said.push(...keyed(cells));
    isKeyedAbove = below.length === 0;
    for (const row of below) said.push(...headed(cells, row, below.length > 1));
    at += below.length;
  }
  return inParagraphs(said);
}

/** "| Anna | 555-0101 |" */
const DRAWN = /^\s*\|.*\|\s*$/;

/** The same label in three paragraphs makes a list of them, too: "Phone" below each name. */
function inParagraphs(lines: readonly SaidLine[]): SaidLine[] {
  const paragraphs: SaidLine[][] = [[]];
  for (const line of lines) {
    if (line.text) paragraphs.at(-1)!.push(line);
    else paragraphs.push([]);
  }
  const labelsOf = (paragraph: readonly SaidLine[]): Set<string> =>
    new Set(paragraph.flatMap(({ text }) => /^[^:：]{2,30}(?=[:：])/.exec(text) ?? []));
  const labels = paragraphs.flatMap((paragraph) => [...labelsOf(paragraph)]);
  const isOfList = (label: string): boolean => labels.filter((other) => other === label).length > 2;
  return paragraphs.flatMap((paragraph) => {
    const row = [...labelsOf(paragraph)].some(isOfList) && paragraph.map(({ text }) => text).join(' ');
    return row ? paragraph.map((line) => ({ row, ...line })) : paragraph;
  });
}

/** Whether the second cells of the rows that follow have one form, as those of a list have: telephone numbers, or sums. */
function isAlike(rows: readonly (readonly string[])[]): boolean {
  const end = rows.findIndex((cells) => cells.length !== 2 || !cells.every(Boolean));
  const forms = rows.slice(0, end < 0 ? undefined : end).map(([, cell]) =>
    cell!
      .replace(/\p{L}+/gu, 'a')
      .replace(/\d+/g, '0')
      .replace(/[\s.,]+/g, ''),
  );
  return new Set(forms).size <= 1 + Math.floor(forms.length / 4);
}

function isTable(cells: readonly string[]): boolean {
  return cells.filter(Boolean).length > 1;
}

/** Words alone, with values below them. */
function isHeading(cells: readonly string[], next: readonly string[] = []): boolean {
  const isWords = cells.every((cell) => !/\d|[:：]$/.test(cell) && cell.length <= LONGEST_HEADING);
  return isWords && isTable(next) && next.some(hasDigits);
}

/** The rows of a heading: until the next one, or until lines of another sort begin. */
function rowsBelow(rows: readonly (readonly string[])[], head: number): (readonly string[])[] {
  const [width, first] = [rows[head]!.length, rows[head + 1]!];
  // A cell may be missing. Below a bill's numbers, other lines begin with words.
  const isRow = (cells: readonly string[], at: number): boolean =>
    isTable(cells) &&
    (cells.length === width || (width > 2 && cells.length === width - 1)) &&
    isNumber(cells[0]!) === isNumber(first[0]!) &&
    !(cells.every(Boolean) && (isHeading(cells, rows[at + 1]) || cells.every(hasOwnLabel)));
  let end = head + 1;
  while (end < rows.length && isRow(rows[end]!, end)) end++;
  return rows.slice(head + 1, end);
}

function headed(heads: readonly string[], cells: readonly string[], isList: boolean): SaidLine[] {
  const row = isList ? cells.join(' ') : undefined;
  // Which cell is missing, nobody knows.
  if (cells.length !== heads.length) return keyed(cells).map(({ text }) => ({ text, ...(row && { row }) }));
  const said = cells.flatMap((cell, at) =>
    cell && heads[at] ? { text: `${heads[at]}: ${cell}`, ...(row && { row }) } : [],
  );
  const [, ...values] = cells.filter(Boolean);
  // "Gross pay", with this month's and the year's beside it.
  const isKeyed = heads.length === 2 || (isList && values.every((cell) => /[.,]\d\d(?!\d)/.test(cell)));
  return isKeyed ? [...said, ...keyed(cells)] : said;
}

/** Labels with the values that stand behind them. */
function keyed(cells: readonly string[]): SaidLine[] {
  const said: SaidLine[] = [];
  const filled = cells.filter(Boolean);
  let label = '';
  for (const [at, cell] of filled.entries()) {
    const last = said.at(-1);
    const isKey = !hasDigits(cell) || (at === 0 && isWorded(cell));
    if (/\p{L}\s*[:：]\s*\S/u.test(cell)) {
      if (label) said.push({ text: label });
      said.push({ text: cell });
      label = '';
    } else if (isKey && at < filled.length - 1 && !(label && !hasDigits(filled[at + 1]!))) {
      if (label) said.push({ text: label });
      label = cell.replace(/\s*[:：]$/, '');
    } else if (label) {
      said.push({ text: `${label}: ${cell}` });
      label = '';
    } else if (last) last.text += BESIDE + cell;
    else said.push({ text: cell });
  }
  return said;
}

/** "Office visit $25" */
function hasOwnLabel(cell: string): boolean {
  return /^\p{L}{2}\D*\d[\d.,]*\D{0,2}$/u.test(cell);
}

/** "8812 3344 55", "PE0400 182 734"; but "1. floor" is none. */
function isNumber(cell: string): boolean {
  return cell.replace(/\D/g, '').length > cell.replace(/\P{L}/gu, '').length;
}

function hasDigits(cell: string): boolean {
  return /\d/.test(cell);
}

/** "Tax 19 %", "Balance on 30/09/2026"; but "Office visit $25" has its value with it. */
function isWorded(cell: string): boolean {
  return /^\p{L}{2}/u.test(cell) && !/[$€£₫]|[.,]\d\d(?![\d.,/])/.test(cell);
}
