// The rows of a delimited text. Finding where each row begins is quick; its cells are cut out only when it is shown.
import { type Delimiter, delimiterOf } from '#shared/sheets/csv-delimiter.ts';

export interface DelimitedText {
  header: string[];
  /** Rows without the header. */
  total: number;
  rows(offset: number, limit: number): string[][];
}

/**
 * Without a delimiter, the one that the first rows use most evenly is taken. Empty lines are no rows. The window stays
 * usable while a long text is looked through.
 */
export async function delimitedText(
  source: string,
  delimiter: Delimiter = delimiterOf(source.slice(0, 20_000)),
): Promise<DelimitedText> {
  // Some old programs end their lines with a carriage return alone.
  const text = source.includes('\n') ? source : source.replaceAll('\r', '\n');
  const starts = await rowStarts(text, delimiter);
  const rowAt = (index: number): string[] => {
    const cells: string[] = [];
    readRow(text, starts[index]!, delimiter, cells);
    return cells;
  };
  return {
    header: starts.length > 0 ? rowAt(0) : [],
    total: Math.max(0, starts.length - 1),
    rows(offset, limit) {
      const end = Math.min(starts.length - 1, offset + limit);
      const rows: string[][] = [];
      for (let row = offset; row < end; row++) rows.push(rowAt(row + 1));
      return rows;
    },
  };
}

/** Looks on for so long before others have their turn. */
const TURN_MS = 8;

async function rowStarts(text: string, delimiter: Delimiter): Promise<number[]> {
  const starts: number[] = [];
  let quote = text.indexOf('"');
  let start = 0;
  let turnEnds = performance.now() + TURN_MS;
  while (start < text.length) {
    if (starts.length % 1024 === 1023 && performance.now() > turnEnds) {
      await new Promise((resolve) => setTimeout(resolve));
      turnEnds = performance.now() + TURN_MS;
    }
    const newline = text.indexOf('\n', start);
    const lineEnd = newline === -1 ? text.length : newline;
    if (quote !== -1 && quote < start) quote = text.indexOf('"', start);
    // Only a quoted cell can hold a line's end.
    const hasQuote = quote !== -1 && quote < lineEnd;
    const next = hasQuote ? readRow(text, start, delimiter) : lineEnd + 1;
    const isEmpty = lineEnd === start || (lineEnd === start + 1 && text[start] === '\r');
    if (!isEmpty) starts.push(start);
    start = next;
  }
  return starts;
}

/** Puts a row's cells into `cells` and answers where the next row begins. */
function readRow(text: string, start: number, delimiter: Delimiter, cells?: string[]): number {
  let at = start;
  for (;;) {
    const close = text[at] === '"' ? closingQuote(text, at + 1) : -1;
    // A quote that is never closed is part of its cell.
    const from = close === -1 ? at : close + 1;
    let end = from;
    while (end < text.length && text[end] !== delimiter && text[end] !== '\n') end++;
    const isLast = text[end] !== delimiter;
    const rest = text.slice(from, isLast && text[end - 1] === '\r' && end > from ? end - 1 : end);
    cells?.push(close === -1 ? rest : text.slice(at + 1, close).replaceAll('""', '"') + rest);
    at = end + 1;
    if (isLast) return at;
  }
}

function closingQuote(text: string, from: number): number {
  let quote = text.indexOf('"', from);
  while (quote !== -1 && text[quote + 1] === '"') quote = text.indexOf('"', quote + 2);
  return quote;
}
