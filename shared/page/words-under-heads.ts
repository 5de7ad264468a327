// Somebody has written words into a new row of a table, each under its heading, and others change the columns before they can know of that
// row. The cells of the table's first row tell where its words belong.
import { namedColumns, ROWS_COMPARED, type RowPair } from '../sheets/column-change.ts';
import { GRID_ATTRS } from '../sheets/grid-attrs.ts';
import type { TextSplice } from '../text/text-merge.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { ID_IN_TAG } from './mend-blocks.ts';
import { type Cell, cellsOf, wordsIn } from './rows-beside-columns.ts';

/**
 * The rows that anybody has made lately. They are no measure for others: two windows that took each other's new rows for it would go on
 * changing them for ever.
 */
type Marks = Pick<ReadonlySet<string>, 'has'>;

/** What somebody has written in a new row: each cell with words, and the column that it stood in. */
export interface WordsOfRow {
  cells: readonly { id: string | undefined; markup: string; column: number }[];
  heads: Heads;
}

/** The cells of a table's first rows. By the marks of the rows: their ids as they stand in their tags. */
type Heads = ReadonlyMap<string, readonly Cell[]>;

/** Of the rows with these marks. What stands in them says nothing of the columns: others may not have seen them yet. */
export function wordsOfRows(
  text: string,
  marks: ReadonlySet<string>,
  latest: Marks,
): ReadonlyMap<string, WordsOfRow> {
  return new Map(
    rowsWithHeads(text, marks, latest).map(({ mark, cells, heads }) => [
      mark,
      {
        heads,
        cells: cells.flatMap(({ id, markup }, column) => (wordsIn(markup) ? [{ id, markup, column }] : [])),
      },
    ]),
  );
}

/** The marks of the rows whose table has got other columns since. */
export function rowsBesideMoved(text: string, rows: ReadonlyMap<string, WordsOfRow>, latest: Marks): string[] {
  return rowsWithHeads(text, new Set(rows.keys()), latest).flatMap(({ mark, heads }) => {
    const { before, after, areNamed } = columnsOfBoth(rows.get(mark)!.heads, heads);
    // Without ids, others who are just writing in as many columns may look like it.
    const isSame = before.length === after.length && !(areNamed && String(before) !== String(after));
    return isSame ? [] : [mark];
  });
}

/** The words of such a row that have gone with the column of another. */
export function wordsGone(
  text: string,
  rows: ReadonlyMap<string, WordsOfRow>,
  latest: Marks,
): [mark: string, words: string[]][] {
  return rowsWithHeads(text, new Set(rows.keys()), latest).map(({ mark, cells }) => {
    const written = rows.get(mark)!.cells;
    const found = placesOf(written, cells);
    return [mark, written.flatMap(({ markup }, n) => (found[n]! < 0 ? [wordsIn(markup)] : []))];
  });
}

/**
 * Puts the words of such rows under their heads again, with more or fewer empty cells between them, and brings back those that have gone
 * with the column of another; from the end of the text to its start. `areBack`: their writer had brought them back, and now their column may
 * have come back with them, too.
 */
export function underHeads(
  text: string,
  rows: ReadonlyMap<string, WordsOfRow>,
  latest: Marks,
  areBack: (mark: string, words: string) => boolean,
): TextSplice[] {
  return rowsWithHeads(text, new Set(rows.keys()), latest)
    .flatMap((found) => splicesIn(found, rows.get(found.mark)!, (words) => areBack(found.mark, words)))
    .sort((one, other) => other.index - one.index);
}

function splicesIn(
  { cells, heads, start, length }: RowWithHeads,
  words: WordsOfRow,
  areBack: (words: string) => boolean,
): TextSplice[] {
  const { before, after } = columnsOfBoth(words.heads, heads);
  if (cells.length === 0 || after.length === 0) return [];
  /** The cells that are there, by the places that they belong in, and the markup of those that aren't. */
  const there = new Map<number, number>();
  const missing = new Map<number, string>();
  const found = placesOf(words.cells, cells);
  for (const [n, cell] of words.cells.entries()) {
    const [place, at] = [after.indexOf(before[cell.column] ?? ''), found[n]!];
    if (place < 0 || (at >= 0 && !wordsIn(cells[at]!.markup))) continue;
    if (at >= 0) there.set(place, at);
    else if (saysAny(heads, place) || !saysAny(words.heads, cell.column)) missing.set(place, cell.markup);
  }
  const splices: TextSplice[] = [];
  let [next, done] = [0, 0];
  for (const [place, at] of [...there]
    .sort(([one], [other]) => one - other)
    .concat([[after.length, cells.length]])) {
    // The columns stand in another order now.
    if (at < next) return [];
    const between = cells.slice(next, at);
    // Without ids, a word that has gone may have been another's to replace.
    const isReplaced = between.some(
      (cell) => !cell.id && wordsIn(cell.markup) && !found.includes(cells.indexOf(cell)),
    );
    const places = Array.from({ length: Math.max(0, place - done) }, (_, n) =>
      isReplaced ? '' : (missing.get(done + n) ?? ''),
    );
    // A cell that has come back twice is spare, too.
    const isTwin = (cell: Cell) =>
      words.cells.some((one, n) => found[n]! >= 0 && cells[found[n]!] !== cell && isSame(one, cell));
    const spare = between.filter((cell) => !wordsIn(cell.markup) || isTwin(cell));
    const more = between.length - places.filter((markup) => !markup).length;
    const surplus = more > 0 ? spare.slice(-more) : [];
    const kept = between.filter((cell) => !surplus.includes(cell));
    for (const { index, markup } of surplus)
      splices.push({ index: start + index, deleteCount: markup.length, insert: '' });
    for (const cell of kept)
      if (isTwin(cell) && areBack(wordsIn(cell.markup)))
        splices.push({ index: start + cell.index, deleteCount: cell.markup.length, insert: '<td></td>' });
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
  return splices;
}

/** An empty column is a new one in place of one that had words, or somebody has emptied it: neither brings any back. */
function saysAny(heads: Heads, column: number): boolean {
  return heads.values().some((cells) => wordsIn(cells[column]?.markup ?? '') !== '');
}

type CellOfRow = Pick<Cell, 'id' | 'markup'>;

/** Where these stand now; -1 for those that have gone. */
function placesOf(written: readonly CellOfRow[], cells: readonly Cell[]): number[] {
  const taken = new Set<number>();
  return written.map((one) => {
    const at = cells.findIndex((cell, place) => !taken.has(place) && isSame(one, cell));
    taken.add(at);
    return at;
  });
}

/** The cells of a long sheet have no ids. A formula names other cells, and shows another result, when columns have come. */
function isSame(one: CellOfRow, other: CellOfRow): boolean {
  if (one.id && other.id) return one.id === other.id;
  const [said, says] = [one, other].map(({ markup }) => (FORMULA.test(markup) ? '=' : wordsIn(markup)));
  return said === says;
}

const FORMULA = new RegExp(`^<[^>]* ${GRID_ATTRS.formula}=`);

interface ColumnsOfBoth {
  before: readonly string[];
  after: readonly string[];
  /** By the ids of their cells. */
  areNamed: boolean;
}

/** Names for the columns, which are the same in both for those that have stayed. There are none where both have no row in common. */
function columnsOfBoth(then: Heads, now: Heads): ColumnsOfBoth {
  const rows = [...then].flatMap(([mark, cells]): CellPair[] =>
    now.has(mark) ? [[cells, now.get(mark)!]] : [],
  );
  const named = rows.find((row) => row.every(haveIds));
  const idsIn = (cells: readonly Cell[]) => cells.map(({ id }) => id!);
  const wordsOf = (cells: readonly Cell[]) => cells.map(({ markup }) => wordsIn(markup));
  const [before, after] = named
    ? [idsIn(named[0]), idsIn(named[1])]
    : namedColumns(rows.map(([old, cells]): RowPair => [wordsOf(old), wordsOf(cells)]));
  return { before, after, areNamed: named !== undefined };
}

type CellPair = readonly [then: readonly Cell[], now: readonly Cell[]];

function haveIds(cells: readonly Cell[]): boolean {
  return cells.length > 0 && cells.every(({ id }) => id);
}

interface RowWithHeads {
  mark: string;
  start: number;
  length: number;
  cells: readonly Cell[];
  heads: Heads;
}

function rowsWithHeads(text: string, marks: ReadonlySet<string>, latest: Marks): RowWithHeads[] {
  /** By the places of their tables. */
  const known = new Map<number, Heads>();
  return [...marks].flatMap((mark) => {
    // Most are new at the end of a long sheet.
    const place = text.lastIndexOf(mark);
    const start = text.lastIndexOf('<tr', place);
    const table = text.lastIndexOf('<table', start);
    if (place < 0 || start < 0 || table < 0) return [];
    // Somebody else has made the same row, and one of the two is about to put both together.
    if (text.slice(Math.max(table, start - FARTHEST_TWIN), start).includes(mark)) return [];
    if (!known.has(table)) known.set(table, headsOf(text, table, latest));
    const heads = known.get(table)!;
    const row = text.slice(start, text.indexOf('</tr', start));
    return heads.size > 0 ? [{ mark, start, length: row.length, cells: cellsOf(row), heads }] : [];
  });
}

const FARTHEST_TWIN = 100_000;

function headsOf(text: string, table: number, latest: Marks): Heads {
  const heads = new Map<string, readonly Cell[]>();
  const end = text.indexOf('</table', table);
  let at = text.indexOf('<tr', table);
  let named = 0;
  for (; at >= 0 && at < end && heads.size < ROWS_COMPARED; at = text.indexOf('<tr', at + 1)) {
    const row = text.slice(at, text.indexOf('</tr', at));
    const [mark = ''] = ID_IN_ROW.exec(row) ?? [];
    const cells = latest.has(mark) ? [] : cellsOf(row);
    if (cells.length > 0) heads.set(mark, cells);
    if (haveIds(cells) && ++named === MOST_NAMED) break;
  }
  return heads;
}

/** Where cells have ids, one row tells the columns. Somebody may move the first of them. */
const MOST_NAMED = 4;
const ID_IN_ROW = new RegExp(ID_IN_TAG.source);

/** The marks of the rows in `inserted` that an earlier text lacks, and, among few, of those that have only moved. */
export function newRowsIn(
  before: string,
  inserted: string,
  hasMoved: (mark: string, at: number) => boolean = () => false,
): string[] {
  const rows = Array.from(inserted.matchAll(ROW));
  // With the first row that is written in it, all numbers of another program's sheet may get their mark.
  const known = rows.length > MOST_NEW_ROWS ? new Set(before.match(ID_IN_TAG)) : null;
  const added = rows.filter(({ 1: mark, index }) =>
    known ? !known.has(mark!) : !before.includes(mark!) || hasMoved(mark!, index),
  );
  // Whoever pastes a whole list doesn't write between others' changes.
  return added.length > MOST_NEW_ROWS ? [] : added.map(([, mark]) => mark!);
}

export const MOST_NEW_ROWS = 50;
const ROW = new RegExp(`<tr\\b(?=[^<>]*?( ${ELEMENT_ID_ATTR}="[^"]*"))[^<>]*>`, 'gi');
