// People name more cells than there are, to be on the safe side: =SUM(B:B), =SUM(B2:B5000).
import { readWritten, replaceOutsideStrings, writeReference } from './formula-text.ts';

/** Whole columns, as B:B, with all the rows that a workbook has. */
export function withRows(formula: string): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(COLUMNS, (_, from: string, to: string) => `${from}$1:${to}$1048576`),
  );
}

/** Ranges that begin in the table end with it. Whatever names nothing in it stays an error. */
export function endingWithTable(formula: string, { rows, cols }: { rows: number; cols: number }): string {
  return replaceOutsideStrings(withRows(formula), (stretch) =>
    stretch.replace(RANGE, (text, first: string, second: string) => {
      const [from, to] = [readWritten(first), readWritten(second)];
      if (!from || !to || from.row >= rows || from.col >= cols || (to.row < rows && to.col < cols)) return text;
      return `${first}:${writeReference(to, { row: Math.min(to.row, rows - 1), col: Math.min(to.col, cols - 1) })}`;
    }),
  );
}

/** Not those of another sheet. */
const COLUMNS = /(?<![\w$.!:])(\$?[A-Z]{1,3}):(\$?[A-Z]{1,3})(?![\w$.(:])/gi;
const RANGE = /(?<![\w$.!:])(\$?[a-z]+\$?\d+):(\$?[a-z]+\$?\d+)(?!\d|\s*\()/gi;
