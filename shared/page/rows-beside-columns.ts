// One person has put a column into a table, or taken one away, and couldn't know of a row that another has added meanwhile: what stands in
// it would be read as something else, such as a price as a number of pieces.

import { namedColumns } from '../sheets/column-change.ts';
import type { StructuralEdit } from '../sheets/formula/adjust-references.ts';
import { columnEdits } from '../sheets/formula/carried-formula.ts';
import { GRID_ATTRS } from '../sheets/grid-attrs.ts';
import type { TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { ID_IN_TAG } from './mend-blocks.ts';

/**
 * Gives such rows of `now`, which holds what both have made of `base`, the columns of the others; from its end to its start. `mine` is `now`
 * itself where only the rows of this person are new in it: these were made for the columns of `base`.
 */
export function rowsBesideColumns(base: string, mine: string, theirs: string, now: string): TextSplice[] {
  const rowsById = (text: string): Rows => new Map(rowsIn(text).map((row) => [row.id, row]));
  const [before, here, there] = [rowsById(base), rowsById(mine), rowsById(theirs)];
  const rows = rowsIn(now);
  const moved = rows.flatMap((row) => {
    const [was, my, their] = [before, here, there].map((known) => known.get(row.id));
    return was && my && their ? withoutColumns(row, was, [my, their]) : [];
  });
  const isGone = (at: number) => moved.some(({ index }) => index === at);
  return [here, there]
    .flatMap((own) => {
      const other = own === here ? there : here;
      const edits = new Map<number, readonly StructuralEdit[]>();
      const added = rows.filter(({ id }) => own.has(id) && !other.has(id));
      return added.flatMap((row) => {
        if (!edits.has(row.table)) {
          // Beside those of the others, its writer may have put in columns of their own.
          const known = rows
            .filter(({ id, table }) => table === row.table && own.has(id) && other.has(id))
            .slice(0, MOST_COMPARED)
            .map(({ id, index, markup }) => ({
              id,
              left: cellsOf(markup).filter((cell) => !isGone(index + cell.index)),
            }));
          const made = own === here && mine === now ? before : own;
          const pairs = known.flatMap(({ id, left }): CellPair[] =>
            made.has(id) ? [[cellsOf(made.get(id)!.markup), left]] : [],
          );
          edits.set(row.table, editsBetween(pairs, row.isInGrid));
        }
        return withColumns(row, edits.get(row.table)!);
      });
    })
    .concat(moved)
    .sort((one, other) => other.index - one.index);
}

const MOST_COMPARED = 50;

function withoutFormula(cell: string): string {
  return cell.replace(FORMULA, '');
}

const FORMULA = new RegExp(` ${GRID_ATTRS.formula}="[^"]*"`);

/** Somebody has moved the row while another took a column away: its cell came along. */
function withoutColumns({ index, markup }: Row, was: Row, sides: readonly Row[]): TextSplice[] {
  // In a long sheet, only the rows have ids: nobody can tell which of their cells came along.
  if (!was.markup.includes(ELEMENT_ID_ATTR, was.markup.indexOf('>'))) return [];
  const ids = was.markup.match(ID_IN_TAG)!;
  if (sides.every((side) => ids.every((id) => side.markup.includes(id)))) return [];
  const old = new Map(cellsOf(was.markup).map(({ id, markup: cell }) => [id, withoutFormula(cell)]));
  // In a sheet that has grown long, the cells have lost their ids: none of them is gone.
  const kept = sides
    .map((side) => cellsOf(side.markup))
    .filter((cells) => cells.some(({ id }) => id && old.has(id)))
    .map((cells) => ({
      ids: new Set(cells.map(({ id }) => id)),
      // Other programs may leave out the id of one cell alone.
      unnamed: new Set(cells.flatMap((cell, at) => (cell.id ? [] : leftWithoutId(cell, at, cells)))),
    }));
  return cellsOf(markup)
    .filter(
      (cell, at, cells) =>
        cell.id &&
        old.get(cell.id) === withoutFormula(cell.markup) &&
        kept.some(({ ids, unnamed }) => !ids.has(cell.id) && !unnamed.has(leftWithoutId(cell, at, cells))),
    )
    .map((cell) => ({ index: index + cell.index, deleteCount: cell.markup.length, insert: '' }));
}

/** What a cell is known by then: its words, or the place of an empty one among as many cells. */
function leftWithoutId({ markup }: Cell, at: number, { length }: readonly Cell[]): string {
  return wordsIn(markup) || `<${at}/${length}>`;
}

export function wordsIn(cell: string): string {
  return cell.replace(/<[^<>]*>|&nbsp;/g, '').trim();
}

/** The cells of one row, before and after. */
type CellPair = readonly [before: readonly Cell[], after: readonly Cell[]];

function editsBetween(all: readonly CellPair[], isInGrid: boolean): readonly StructuralEdit[] {
  // In a long sheet, the cell in which somebody has been has an id, and those beside it have none.
  const unnamed = all.filter((row) => row.flat().every(({ id }) => !id));
  const pairs = unnamed.length * 2 > all.length ? unnamed : all;
  // Of two empty cells that both have put in, one may be left.
  const [fullest] = pairs.toSorted(([, one], [, next]) => next.length - one.length);
  if (!fullest) return [];
  const ids = fullest.map((cells) => cells.map(({ id }) => id)) as [string[], string[]];
  const areNamed = ids.every((names) => names.length > 0 && names.every(Boolean));
  // Without ids, others who are just writing in as many columns may look like one that has moved.
  if (!areNamed && (ids.some((names) => names.some(Boolean)) || ids[0].length === ids[1].length)) return [];
  const [then, now] = areNamed ? ids : columnsByWords(pairs);
  // A sheet goes on behind its last column: there, nothing has to be put in.
  const end = isInGrid ? now.length : now.findLastIndex((id) => then.includes(id)) + 1;
  const behind = now.slice(end).map((_, at) => ({ kind: 'insertCol', index: end + at }) as const);
  return [...columnEdits(then, now), ...behind];
}

/** The cells of a long sheet have no ids. */
function columnsByWords(pairs: readonly CellPair[]): [then: string[], now: string[]] {
  const words = (cells: readonly Cell[]) => cells.map(({ markup }) => wordsIn(markup));
  return namedColumns(pairs.map(([before, after]) => [words(before), words(after)]));
}

/**
 * Of two people, one has deleted rows while the other put in a column, or took one out: that has changed each row, and yet nobody has written in
 * these. Answers the three texts without them, which would come back otherwise.
 */
export function withoutRowsGone(
  base: string,
  one: string,
  other: string,
): [base: string, one: string, other: string] {
  const [was, ...sides] = [base, one, other].map(rowsIn) as [Row[], Row[], Row[]];
  const before = new Map(was.map((row) => [row.id, row]));
  const gone = sides.map((rows, at) => {
    const left = new Set(sides[1 - at]!.map(({ id }) => id));
    return rows.filter((row) => !left.has(row.id) && hasOnlyOtherColumns(before.get(row.id), row));
  });
  const ids = new Set(gone.flat().map(({ id }) => id));
  return [
    withoutRows(
      base,
      was.filter(({ id }) => ids.has(id)),
    ),
    withoutRows(one, gone[0]!),
    withoutRows(other, gone[1]!),
  ];
}

function hasOnlyOtherColumns(was: Row | undefined, { markup }: Row): boolean {
  const [old, now] = [was?.markup ?? '', markup].map((row) =>
    cellsOf(row).map((cell) => withoutFormula(cell.markup)),
  ) as [string[], string[]];
  if (old.length === now.length || old.length === 0 || now.length === 0) return false;
  let at = 0;
  return now.every((cell) => EMPTY.test(cell) || (at = old.indexOf(cell, at) + 1) > 0);
}

const EMPTY = /^<[^<>]*><\/[^<>]*>$/;

function withoutRows(text: string, rows: readonly Row[]): string {
  const gone = rows.map(({ index, markup }) => ({
    index,
    deleteCount: markup.length + ROW_END.length,
    insert: '',
  }));
  return withSplices(text, gone.reverse());
}

const ROW_END = '</tr>';

type Rows = ReadonlyMap<string, Row>;

export interface Row {
  id: string;
  /** Which table of the text it is in. */
  table: number;
  isInGrid: boolean;
  index: number;
  markup: string;
}

const TABLE_OR_ROW = new RegExp(
  `</?table\\b[^<>]*|<tr\\b(?=[^<>]*>)[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"[^<>]*>`,
  'gi',
);

export function rowsIn(text: string): Row[] {
  let count = 0;
  // A cell can hold a table of its own.
  const open = [{ table: 0, isInGrid: false }];
  return Array.from(text.matchAll(TABLE_OR_ROW)).flatMap(({ 0: tag, 1: id, index }) => {
    if (/^<table/i.test(tag)) open.push({ table: ++count, isInGrid: tag.includes(` ${GRID_ATTRS.grid}`) });
    else if (tag.startsWith('</')) open.pop();
    const end = text.indexOf('</tr', index);
    const place = open.at(-1) ?? { table: 0, isInGrid: false };
    return id && end > 0 ? [{ id, ...place, index, markup: text.slice(index, end) }] : [];
  });
}

export interface Cell {
  id: string | undefined;
  index: number;
  markup: string;
}

/** None where one of them takes the place of several, or holds a table of its own. */
export function cellsOf(row: string): Cell[] {
  if (/ (?:col|row)span=|<table\b/i.test(row)) return [];
  return Array.from(row.matchAll(CELL), ({ 0: markup, 2: id, index }) => ({ id, index, markup }));
}

/** A tag alone, where its end is missing. */
const CELL = new RegExp(
  `<(t[dh])\\b(?:[^<>]*? ${ELEMENT_ID_ATTR}="([^"]*)")?[^<>]*>(?:[^<]*(?:<(?!/?t[dh]\\b)[^<]*)*</\\1[^<>]*>)?`,
  'gi',
);

function withColumns({ index, markup }: Row, edits: readonly StructuralEdit[]): TextSplice[] {
  if (edits.length === 0) return [];
  const old = cellsOf(markup);
  const cells: (Cell | null)[] = [...old];
  const splices: TextSplice[] = [];
  let behind = '';
  for (const edit of edits) {
    if (edit.kind === 'insertCol' && edit.index <= cells.length) cells.splice(edit.index, 0, null);
    const [gone] = edit.kind === 'deleteCol' ? cells.splice(edit.index, 1) : [];
    if (!gone) continue;
    splices.push({ index: index + gone.index, deleteCount: gone.markup.length, insert: '' });
    // Its column is no more, but somebody has just written it.
    if (wordsIn(gone.markup)) behind += gone.markup;
  }
  if (behind) splices.push({ index: index + markup.length, deleteCount: 0, insert: behind });
  let end = markup.length;
  for (const cell of cells.toReversed()) {
    if (!cell) splices.push({ index: index + end, deleteCount: 0, insert: '<td></td>' });
    else end = cell.index;
  }
  return splices;
}
