// Two people have written below the data of a sheet at once: the rows that it grew by stand there twice, under the same
// ids. What is in the second of two such rows belongs in the first. So it is with the cells that a row grew by right of the data.
import { namedColumns } from '../sheets/column-change.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '../sheets/grid-attrs.ts';
import { computeMinimalEdit, type TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { ID_IN_TAG } from './mend-blocks.ts';
import { withElementsAs } from './moved-elements.ts';

/** From the end of the text to its start. `isMine` says who wrote what stands at a place: one window joins each pair. */
export function joinTwinRows(text: string, isMine: (at: number) => boolean): TextSplice[] {
  const splices: TextSplice[] = [];
  if (!holdsTwins(text)) return splices;
  const known = new Map<string, readonly Cell[]>();
  for (const { 0: row, 1: id, index } of text.matchAll(ROW)) {
    const first = known.get(id!);
    const all = cellsIn(row, index);
    const cells = withoutTwins(all, id!);
    if (first) {
      if (isMine(index)) splices.push(...joined(text, first, cells, row, index));
      continue;
    }
    known.set(id!, cells);
    for (const twin of cells.length < all.length ? all : []) {
      const one = cells.includes(twin) ? undefined : cells.find((cell) => idOf(cell) === idOf(twin));
      if (one && isMine(twin.start))
        splices.push({ index: twin.start, deleteCount: twin.end - twin.start, insert: '' }, ...fill(one, twin));
    }
  }
  return splices.sort((one, other) => other.index - one.index);
}

/** Looking into all cells of a long sheet takes several times as long. */
function holdsTwins(text: string): boolean {
  const known = new Set<string>();
  return text.matchAll(ID_IN_TAG).some(([, id]) => known.size === known.add(id!).size);
}

/**
 * Vyr and other programs may copy a row with its ids, as they have in `theirs`. Such rows of `text` are no twins: only the first keeps its
 * ids.
 */
export function withoutCopiedIds(text: string, theirs: string): string {
  const copied = new Set<string>();
  const known = new Set<string>();
  const isSecond = (id: string) => known.size === known.add(id).size;
  for (const [, id] of theirs.matchAll(ROW_TAG)) if (isSecond(id!)) copied.add(id!);
  if (!copied.size) return text;
  known.clear();
  return text.replace(ROW, (row: string, id: string) =>
    copied.has(id) && isSecond(id) ? row.replace(ID_IN_TAG, '') : row,
  );
}

/**
 * Somebody has added rows or columns to a sheet while they were cut off, and others have added some of the same numbers in `theirs`. Where
 * these say other things in one cell, or have been sorted since, they are no twins: answers what gives those that `isOwn` other ids, which end with `mark`, from the
 * end of the text to its start.
 */
export function partTwinRows(
  text: string,
  theirs: string,
  isOwn: (at: number) => boolean,
  mark: string,
): TextSplice[] {
  const known = rowsIn(theirs);
  const both = Array.from(text.matchAll(ROW)).filter(({ 1: id }) => known.has(id!));
  const rows = both.filter(({ index }) => isOwn(index));
  const cells = both.flatMap(({ 0: row, 1: id, index }) =>
    isOwn(index)
      ? []
      : twinCells(cellsIn(row, index), cellsIn(known.get(id!)!, 0), id!).filter(([{ start }]) => isOwn(start)),
  );
  const order = [...known.keys()];
  const places = rows.map(({ 1: id }) => order.indexOf(id!));
  const areSorted = places.some((place, at) => at > 0 && place < places[at - 1]!);
  const parted = [
    ...(areSorted || rows.some(({ 0: row, 1: id }) => areApart(row, known.get(id!)!)) ? rows : []),
    ...(cells.some(([one, other]) => sayOther(one, other))
      ? cells.map(([{ tag, start }]) => ({ 0: tag, index: start }))
      : []),
  ];
  return parted
    .flatMap(({ 0: markup, index }) =>
      Array.from(markup.matchAll(ID_IN_TAG), ({ 0: { length }, index: at }) => ({
        index: index + at + length - 1,
        deleteCount: 0,
        insert: mark,
      })),
    )
    .sort((one, other) => other.index - one.index);
}

/** Those of a row that have the same names in both of its versions, by their places. */
function twinCells(cells: readonly Cell[], there: readonly Cell[], rowId: string): [one: Cell, other: Cell][] {
  const known = new Map(there.map((cell) => [idOf(cell), cell]));
  return cells.flatMap((cell) => {
    const twin = isNamedByRow(cell, rowId) ? known.get(idOf(cell)) : undefined;
    return twin ? [[cell, twin]] : [];
  });
}

/** In one cell at least, both say something, and not the same. */
function areApart(one: string, other: string): boolean {
  const there = cellsIn(other, 0);
  return cellsIn(one, 0).some((cell, at) => there[at] !== undefined && sayOther(cell, there[at]));
}

function sayOther(one: Cell, other: Cell): boolean {
  const [words, others] = [one.words.trim(), other.words.trim()];
  return words !== '' && others !== '' && words !== others;
}

/**
 * What two people have made of one text, and that text itself, with the rows and cells that either has put in, in all three. Rows that both
 * have made stand in the places of the second, with the words of both; in one cell those of the first count. `plain` takes out of a row what
 * only the first text may hold.
 */
export function withRowsOfBoth(
  base: string,
  one: string,
  other: string,
  plain: (row: string) => string = (row) => row,
): [base: string, one: string, other: string] {
  const [known, mine, theirs] = [base, one, other].map(rowsIn) as [Rows, Rows, Rows];
  const [own, others] = [newIn(mine, known, theirs), newIn(theirs, known, mine)];
  if (!known.size || own.size + others.size === 0) return [base, one, other];
  const joined = (row: string, id: string) => {
    const both = known.has(id) ? '' : (mine.get(id) ?? '') + (theirs.get(id) ?? '');
    const splices = joinTwinRows(both, () => true);
    return splices.length > 0 ? withSplices(both, splices) : row;
  };
  const here = one.replace(ROW, joined);
  const joinedThere = other.replace(ROW, (row, id) => plain(joined(row, id)));
  const [from, there] = withElementsAs(plain(here), own.difference(others), [base, joinedThere], 'with new');
  const [before, now] = withElementsAs(there, others, [from, here], 'with new');
  const both = own.intersection(others).difference(mine);
  return [both.size > 0 ? withEmpty(both, before) : before, now, there];
}

/** Cells that both have put in begin empty. Whoever hasn't written in one would have taken the other's words out of it otherwise. */
function withEmpty(cells: ReadonlySet<string>, text: string): string {
  return text.replace(CELL, (cell, tag: string, name: string) => {
    const [mark, id] = FIRST_ID.exec(tag) ?? [];
    return id !== undefined && cells.has(id) ? `<${name}${mark}></${name}>` : cell;
  });
}

/** The ids of new rows, and of new cells in those that the other has kept. */
function newIn(rows: Rows, known: Rows, other: Rows): Set<string> {
  return new Set(
    Array.from(rows).flatMap(([id, row]) => {
      const old = known.get(id);
      if (old === undefined) return [id];
      if (old === row || !other.has(id)) return [];
      return Array.from(row.matchAll(ID_IN_TAG)).flatMap(([mark, cell]) => (old.includes(mark) ? [] : [cell!]));
    }),
  );
}

/**
 * `base` may hold rows that others have told of ahead of `text`, which lacks them. Takes them out of it, and leaves in `wanted` what the person
 * has done there: the rows in which they have written, with those above, without the others' words.
 */
export function withOwnRows(text: string, base: string, wanted: string): [base: string, wanted: string] {
  const known = new Set(Array.from(text.matchAll(ROW_TAG), ([, id]) => id!));
  const told = known.size > 0 ? rowsBeside(known, base) : [];
  if (told.length === 0) return [base, wanted];
  const before = new Map(told.map(({ id, row }) => [id, row]));
  const now = rowsBeside(known, wanted);
  const lastOwn = now.findLastIndex(({ id, row }) => before.get(id) !== row);
  const apart = now.flatMap(({ id, index, row }, at) => {
    const old = before.get(id);
    if (old === undefined) return [];
    return [{ index, deleteCount: row.length, insert: at > lastOwn ? '' : withoutSame(row, old) }];
  });
  const gone = told.map(({ index, row }) => ({ index, deleteCount: row.length, insert: '' }));
  return [withSplices(base, gone.reverse()), withSplices(wanted, apart.reverse())];
}

/** Whether `next` may hold rows that `text` lacks. This is asked at each letter, and in a long sheet reading all rows takes its time. */
export function mayHoldNewRows(text: string, next: string): boolean {
  const edit = computeMinimalEdit(text, next);
  if (!edit) return false;
  // They can begin with the very letters that the one before them, or behind them, begins with.
  const start = Math.max(0, next.lastIndexOf('<', edit.index));
  return /<tr\b/i.test(next.slice(start, edit.index + edit.insert.length + '<tr '.length));
}

function rowsBeside(known: ReadonlySet<string>, text: string): { id: string; index: number; row: string }[] {
  return Array.from(text.matchAll(ROW_TAG))
    .filter(([, id]) => !known.has(id!))
    .map(({ 1: id, index }) => ({
      id: id!,
      index,
      row: text.slice(index, text.indexOf(ROW_END, index) + ROW_END.length),
    }));
}

/** The row without what its cells held before. */
function withoutSame(row: string, before: string): string {
  const old = cellsIn(before, 0);
  const same = cellsIn(row, 0).filter(({ tag, words }, at) => tag === old[at]?.tag && words === old[at].words);
  const emptied = same.map(({ start, tag, words }) => ({
    index: start,
    deleteCount: tag.length + words.length,
    insert: tag.replace(VALUE, ''),
  }));
  return withSplices(row, emptied.reverse());
}

type Rows = Map<string, string>;

function rowsIn(text: string): Rows {
  return new Map(Array.from(text.matchAll(ROW), ([row, id]) => [id!, row]));
}

function joined(
  text: string,
  first: readonly Cell[],
  cells: readonly Cell[],
  row: string,
  index: number,
): TextSplice[] {
  const start = text.slice(0, index).trimEnd().length;
  const twins = inSameColumns(first, cells);
  const last = first.at(-1);
  const end = Math.max(...twins.map((twin) => (twin ? cells.indexOf(twin) : -1)));
  const more = cells.filter((cell, at) => !twins.includes(cell) && (at > end || cell.words.trim()));
  const behind = more.map((cell) => text.slice(cell.start, cell.end)).join('');
  return [
    { index: start, deleteCount: index + row.length - start, insert: '' },
    ...first.flatMap((cell, at) => fill(cell, twins[at])),
    ...(last && behind ? [{ index: last.end, deleteCount: 0, insert: behind }] : []),
  ];
}

/** Those of the second row, by the places of the first: somebody may have moved one of the two before they heard of a column. */
function inSameColumns(first: readonly Cell[], cells: readonly Cell[]): (Cell | undefined)[] {
  const areAlike = first.length === cells.length && first.every(({ tag }, at) => tag === cells[at]!.tag);
  if (areAlike) return [...cells];
  const known = new Map(cells.flatMap((cell) => (idOf(cell) ? [[idOf(cell), cell]] : [])));
  if (first.some((cell) => known.has(idOf(cell)))) return first.map((cell) => known.get(idOf(cell)));
  if (first.length === cells.length) return [...cells];
  const [mine, theirs] = [cells, first].map((row) => row.map(({ words }) => words.trim())) as [
    string[],
    string[],
  ];
  // Two have made it at once: it begins with the same columns for both.
  if (!mine.some((words) => words && theirs.includes(words))) return first.map((_, at) => cells[at]);
  const [names, namesOfFirst] = namedColumns([[mine, theirs]]);
  return namesOfFirst.map((name) => cells[names.indexOf(name)]);
}

interface Cell {
  start: number;
  tag: string;
  words: string;
  /** Where the words begin. */
  index: number;
  end: number;
}

const ROW = /<tr\b[^<>]* data-lumivex-ele-id="([^"]*)"[^<>]*>(?:(?!<\/?t(?:r|able)\b).)*<\/tr>/gs;
const ROW_TAG = /<tr\b[^<>]* data-lumivex-ele-id="([^"]*)"/g;
const ROW_END = '</tr>';
/** What a cell's tag says of its words. */
const VALUE = new RegExp(
  ` (?:${[GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error, GRID_NUM_ATTR].join('|')})="[^"]*"`,
  'g',
);
const CELL = /(<(t[dh])\b[^<>]*>)(.*?)<\/\2>/gs;
const ATTRIBUTE = /\s([^\s=<>"]+)(?:="[^"]*")?/g;

function cellsIn(row: string, start: number): Cell[] {
  return [...row.matchAll(CELL)].map(({ 0: whole, 1: tag, 3: words, index }) => ({
    start: start + index,
    tag: tag!,
    words: words!,
    index: start + index + tag!.length,
    end: start + index + whole.length,
  }));
}

/** Only cells that are named by their row are twins: others have been copied with their ids. */
function withoutTwins(cells: readonly Cell[], rowId: string): readonly Cell[] {
  const known = new Set<string>();
  return cells.filter((cell) => {
    const id = idOf(cell);
    const isTwin = id !== undefined && known.has(id) && isNamedByRow(cell, rowId);
    if (id) known.add(id);
    return !isTwin;
  });
}

function isNamedByRow(cell: Cell, rowId: string): boolean {
  const id = idOf(cell);
  return id?.startsWith(rowId) === true && /^-\d+$/.test(id.slice(rowId.length));
}

function idOf({ tag }: Cell): string | undefined {
  return FIRST_ID.exec(tag)?.[1];
}

const FIRST_ID = new RegExp(ID_IN_TAG.source);

/** Where both have written in one cell, the first stays. */
function fill(cell: Cell, twin: Cell | undefined): TextSplice[] {
  if (cell.words.trim() || !twin?.words.trim()) return [];
  cell.words = twin.words;
  const names = attributesOf(cell).map(([name]) => name);
  const more = attributesOf(twin).flatMap(([name, attribute]) => (names.includes(name) ? [] : [attribute]));
  const words = { index: cell.index, deleteCount: 0, insert: twin.words };
  return more.length ? [words, { index: cell.index - 1, deleteCount: 0, insert: more.join('') }] : [words];
}

function attributesOf({ tag }: Cell): [name: string, attribute: string][] {
  return Array.from(tag.matchAll(ATTRIBUTE), ([attribute, name]) => [name!, attribute]);
}
