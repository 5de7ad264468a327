// Formulas as texts: which cells they name, and how they read at another place. Nothing here evaluates anything, and what
// stands in quotes is left alone.
import { refAt, spanOf, toRef } from './references.ts';
import type { GridRect } from './values.ts';

/** Whether a cell's text is evaluated. */
export function looksLikeFormula(text: string | null | undefined): text is string {
  if (!text) return false;
  const trimmed = text.charCodeAt(0) === 61 ? text : text.trim();
  return trimmed.length > 1 && trimmed.charCodeAt(0) === 61;
}

/** Passes every stretch outside quotes through `rewrite`. Two quotes in a row do not end a text. */
export function replaceOutsideStrings(formula: string, rewrite: (stretch: string) => string): string {
  let result = '';
  let at = 0;
  for (;;) {
    const open = formula.indexOf('"', at);
    if (open < 0) return result + rewrite(formula.slice(at));
    result += rewrite(formula.slice(at, open));
    at = endOfString(formula, open);
    result += formula.slice(open, at);
    if (at >= formula.length) return result;
  }
}

/**
 * The rectangles that a formula names, in the order in which they are written. A grid reads all its formulas so after
 * each edit.
 */
export function formulaRefRects(formula: string): GridRect[] {
  const rects: GridRect[] = [];
  if (!looksLikeFormula(formula)) return rects;
  for (let at = 0; at < formula.length; ) {
    const code = formula.charCodeAt(at);
    if (code === 34) {
      at = endOfString(formula, at);
      continue;
    }
    const first = code === 36 || code >= 65 ? refAt(formula, at) : null;
    if (!first || isCall(formula, first.end)) {
      at = first ? first.end : endOfWord(formula, at);
      continue;
    }
    const second = formula.charCodeAt(first.end) === 58 ? refAt(formula, first.end + 1) : null;
    const last = second && !isCall(formula, second.end) ? second : first;
    rects.push(spanOf(first, last));
    at = last.end;
  }
  return rects;
}

/** The formula at another place: what isn't anchored with "$" moves along. */
export function offsetFormula(formula: string, rows: number, cols: number): string {
  if (!looksLikeFormula(formula) || (rows === 0 && cols === 0)) return formula;
  return replaceReferences(formula, ({ row, col, isRowFixed, isColFixed }) => ({
    row: isRowFixed ? row : row + rows,
    col: isColFixed ? col : col + cols,
  }));
}

export interface WrittenReference {
  row: number;
  col: number;
  isRowFixed: boolean;
  isColFixed: boolean;
}

/** Writes every reference anew, each end of a range by itself; one that falls off the grid becomes "#REF!". */
export function replaceReferences(
  formula: string,
  move: (reference: WrittenReference) => { row: number; col: number },
): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(REFERENCE, (text) => {
      const reference = readWritten(text);
      return reference ? writeReference(reference, move(reference)) : text;
    }),
  );
}

export function readWritten(text: string): WrittenReference | null {
  const found = refAt(text, 0);
  if (!found || found.end !== text.length) return null;
  const { row, col } = found;
  return { row, col, isRowFixed: text.lastIndexOf('$') > 0, isColFixed: text[0] === '$' };
}

/** With the "$" signs where they were. */
export function writeReference(
  { isRowFixed, isColFixed }: Pick<WrittenReference, 'isRowFixed' | 'isColFixed'>,
  { row, col }: { row: number; col: number },
): string {
  if (row < 0 || col < 0) return '#REF!';
  const text = toRef(row, col);
  const digits = text.search(/\d/);
  return `${isColFixed ? '$' : ''}${text.slice(0, digits)}${isRowFixed ? '$' : ''}${text.slice(digits)}`;
}

/** Not a function such as LOG10(…). */
const REFERENCE = /\$?[a-z]+\$?\d+(?!\d|\s*\()/gi;

/** Behind the closing quote, or the end of a text that isn't closed. */
function endOfString(formula: string, open: number): number {
  for (let at = open + 1; at < formula.length; at++) {
    if (formula.charCodeAt(at) !== 34) continue;
    if (formula.charCodeAt(at + 1) !== 34) return at + 1;
    at++;
  }
  return formula.length;
}

/** Whether what ends there is a function's name. */
function isCall(formula: string, end: number): boolean {
  let at = end;
  while (formula.charCodeAt(at) <= 32) at++;
  return formula.charCodeAt(at) === 40;
}

/** One character on, or past the letters that begin there: they are no reference. */
function endOfWord(formula: string, from: number): number {
  let at = from;
  while (LETTER.test(formula[at] ?? '')) at++;
  return Math.max(at, from + 1);
}

const LETTER = /[a-z]/i;
