// Somebody has written words into a new row of a table, each under its heading, and others change the columns before they can know of that
// row. The cells of the table's first row tell where its words belong.
import type { TextSplice } from '../text/text-merge.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { type Cell, cellsOf, wordsIn } from './rows-beside-columns.ts';

/** The words of a row, by the ids of their cells: each cell, and the id of the one above it in the first row. */
export type WordsOfRow = ReadonlyMap<string, { markup: string; head: string }>;

/** `mark` is the id of the row as it stands in its tag. */
export function wordsOfRow(text: string, mark: string): WordsOfRow {
  const found = rowWithHeads(text, mark);
  const cells = (found?.cells ?? []).map(({ id, markup }, at) => ({ id, markup, head: found!.heads[at]?.id }));
  return new Map(
    cells.flatMap(({ id, markup, head }) => (id && head && wordsIn(markup) ? [[id, { markup, head }]] : [])),
  );
}

/**
 * Puts the words of a row under their heads again, with more or fewer empty cells between them, and brings back those that have gone with
 * the column of another; from its end to its start.
 */
export function underHeads(text: string, mark: string, words: WordsOfRow): TextSplice[] {
  const found = rowWithHeads(text, mark);
  if (!found || found.cells.length === 0) return [];
  const { cells, heads, start, length } = found;
  const order = heads.map(({ id }) => id);
  /** The cells that are there, by the places that they belong in, and the markup of those that aren't. */
  const there = new Map<number, number>();
  const missing = new Map<number, string>();
  for (const [id, { markup, head }] of words) {
    const place = order.indexOf(head);
    const at = cells.findIndex((cell) => cell.id === id);
    if (place < 0 || (at >= 0 && !wordsIn(cells[at]!.markup))) continue;
    if (at < 0) missing.set(place, markup);
    else there.set(place, at);
  }
  const splices: TextSplice[] = [];
  let [next, done] = [0, 0];
  for (const [place, at] of [...there]
    .sort(([one], [other]) => one - other)
    .concat([[order.length, cells.length]])) {
    // The columns stand in another order now.
    if (at < next) return [];
    const between = cells.slice(next, at);
    const places = Array.from({ length: Math.max(0, place - done) }, (_, n) => missing.get(done + n) ?? '');
    // A cell that has come back twice is spare, too.
    const isTwin = (cell: Cell) => words.has(cell.id ?? '') && cells.find(({ id }) => id === cell.id) !== cell;
    const spare = between.filter((cell) => !wordsIn(cell.markup) || isTwin(cell));
    const more = between.length - places.filter((markup) => !markup).length;
    const surplus = more > 0 ? spare.slice(-more) : [];
    const kept = between.filter((cell) => !surplus.includes(cell));
    for (const { index, markup } of surplus)
      splices.push({ index: start + index, deleteCount: markup.length, insert: '' });
    let behind = '';
    for (const markup of places) {
      if (kept.length === 0) behind += markup || '<td></td>';
      else if (markup) splices.push({ index: start + kept[0]!.index, deleteCount: 0, insert: markup });
      else kept.shift();
    }
    const end = cells[at]?.index ?? length;
    if (behind) splices.push({ index: start + end, deleteCount: 0, insert: behind });
    [next, done] = [at + 1, place + 1];
  }
  return splices.sort((one, other) => other.index - one.index);
}

interface RowWithHeads {
  start: number;
  length: number;
  cells: readonly Cell[];
  heads: readonly Cell[];
}

function rowWithHeads(text: string, mark: string): RowWithHeads | null {
  const place = text.indexOf(mark);
  const start = text.lastIndexOf('<tr', place);
  const table = text.lastIndexOf('<table', start);
  const first = text.indexOf('<tr', table);
  if (place < 0 || table < 0 || first >= start) return null;
  const rowAt = (at: number) => text.slice(at, text.indexOf('</tr', at));
  const [cells, heads] = [rowAt(start), rowAt(first)].map(cellsOf) as [Cell[], Cell[]];
  return { start, length: rowAt(start).length, cells, heads };
}

/** The marks of the rows in `inserted` that an earlier text lacks. In a long sheet, cells have no ids: nothing can be said of its rows. */
export function newRowsIn(before: string, inserted: string): string[] {
  const marks = Array.from(inserted.matchAll(ROW_OF_NAMED), ([, mark]) => mark!);
  // Whoever pastes a whole list doesn't write between others' changes.
  return marks.length > MOST_NEW_ROWS ? [] : marks.filter((mark) => !before.includes(mark));
}

const MOST_NEW_ROWS = 50;
const ROW_OF_NAMED = new RegExp(
  `<tr\\b(?=[^<>]*?( ${ELEMENT_ID_ATTR}="[^"]*"))[^<>]*>(?:(?!</?tr).)*?<t[dh]\\b[^<>]* ${ELEMENT_ID_ATTR}=`,
  'gis',
);
