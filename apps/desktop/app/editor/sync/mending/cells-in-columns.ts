// Somebody makes a row of a table, or moves one, while others put in columns or take some out before they can know of that. Whoever has put the
// row there sees to it that each of its cells stands in its column, whatever was on its way.
//
// A cell belongs to a row and to a column, and its id says to which. In a long sheet, cells have no ids: there, their letters tell, which keep their
// names through a step. The rows of others say which columns have come and gone, and the cells of the person's own go along.
import type * as Y from 'yjs';
import { areNamed, cellsInOrder, cellsUnderColumns, tablesIn } from '#shared/page/cells-of-columns.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { type Cell, cellsOf, type Row, rowsIn, wordsIn } from '#shared/page/rows-beside-columns.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { growRows } from '../grown-rows.ts';
import { lettersOf } from '../letters.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import { type Changes, changedPlaces } from './changed-places.ts';

/** `steps`, one after the other, have led to the shared text from `before`, where the person's rows stood in order. */
export function putInColumns(
  memory: PageMemory,
  shared: Y.Text,
  before: string,
  steps: readonly Changes[],
): void {
  if (changeCells(steps[0]!)) {
    const text = textNow(shared);
    const splices = columnsAlong(before, text, steps, isOwnRow(memory, shared), memory.cellsBack);
    splice(shared, growRows(shared, splices));
  }
  splice(shared, cellsUnderColumns(textNow(shared), isOwnRow(memory, shared), before));
}

/** What others have just told, with all that is mended after it until somebody asks for these steps, which ends that. */
export function changesFrom(shared: Y.Text, told: Changes): () => Changes[] {
  const steps = [told];
  let text = textNow(shared);
  const note = (event: Y.YTextEvent) => {
    steps.push(changedPlaces(text, event.delta));
    text = textNow(shared);
  };
  shared.observe(note);
  return () => {
    shared.unobserve(note);
    return steps;
  };
}

/** Asks whose row begins at a place. The tags of one that they have brought back are nobody's. */
function isOwnRow(memory: PageMemory, shared: Y.Text): (at: number) => boolean {
  const text = textNow(shared);
  // By itself, each of 50,000 rows would be looked for in the whole page.
  let idOf: ReturnType<typeof lettersOf> | null = null;
  return (at) => {
    const [mark = ''] = text.slice(at, text.indexOf('>', at)).match(ID_IN_TAG) ?? [];
    return memory.broughtBack.has(mark) || memory.authors.has((idOf ??= lettersOf(shared))(at).client);
  };
}

/** Whether cells have come into rows that stay, or gone out of them. The shared text may tell "td></td><" of one. */
export function changeCells(changes: Changes): boolean {
  return changes.some(({ removed, arrived }) => {
    const changed = removed || arrived;
    return CELL.test(changed) && !ROW.test(changed);
  });
}

const CELL = /\bt[dh]\b[^<>]*>/i;
const ROW = /<tr\b/i;

/**
 * For tables whose cells have no names; from the end of `now` to its start. `back` is what the person's rows had lost with somebody's column, and
 * got back: that column may come back with it, too.
 */
function columnsAlong(
  before: string,
  now: string,
  steps: readonly Changes[],
  isOwn: (at: number) => boolean,
  back: Set<string>,
): TextSplice[] {
  const rowsNow = new Map(rowsIn(now).map((row) => [row.index, row]));
  const own = new Set(rowsNow.keys().filter(isOwn));
  if (own.size === 0) return [];
  const placeNow = (at: number) =>
    steps.reduce((place, step) => (place < 0 ? place : placeThrough(step, place)), at);
  return tablesIn(before)
    .flatMap((all) => {
      const rows = all.flatMap((was): RowPair[] => {
        const now = rowsNow.get(placeNow(was.index + 1) - 1);
        return now ? [{ was, now }] : [];
      });
      if (rows.length === 0 || areNamed(rows.map(({ now }) => now))) return [];
      // Others know the rows that aren't this person's, and have changed their columns with the table's.
      const known = cellsAlong(rows.find(({ now }) => !own.has(now.index)) ?? rows[0]!, placeNow);
      const columns = known.cells.map((cell) => known.was.indexOf(cell));
      const width = known.was.length;
      const areSame = columns.length === width && columns.every((column, at) => column === at);
      return rows.flatMap((row) => {
        if (areSame && row.was.markup.length === row.now.markup.length) return [];
        return own.has(row.now.index) ? splicesAlong(row, placeNow, columns, width, back) : [];
      });
    })
    .sort((one, other) => other.index - one.index);
}

/** A row before and after the steps. */
interface RowPair {
  was: Row;
  now: Row;
}

/** `columns` are those of the table, by the places that they had before: below zero for one that is new. */
function splicesAlong(
  row: RowPair,
  placeNow: (at: number) => number,
  columns: readonly number[],
  width: number,
  back: Set<string>,
): TextSplice[] {
  const { was, cells } = cellsAlong(row, placeNow);
  if (was.length !== width) return [];
  const old = cellsOf(row.was.markup);
  const come = cells.filter((cell) => !was.includes(cell));
  const nameOf = (cell: Cell) => `${row.now.id} ${wordsIn(cell.markup)}`;
  const isBack = (cell: Cell) => wordsIn(cell.markup) !== '' && back.has(nameOf(cell));
  const wanted = columns.map((column): Cell | string => {
    const next = column < 0 ? come.shift() : was[column];
    if (column < 0) return !next || isBack(next) ? EMPTY_CELL : next;
    // A cell goes with its column alone. Somebody has seen this row before it had all of them, and meant another one.
    if (!next) back.add(nameOf(old[column]!));
    return next ?? old[column]!.markup;
  });
  // Two have filled up the row at once: what has come without a column belongs in an empty cell beside it.
  for (const cell of come) {
    const at = cells.indexOf(cell);
    const spare = [cells[at + 1], cells[at - 1]].find((one) => one && wordsIn(one.markup) === '');
    if (spare && wordsIn(cell.markup) !== '') wanted[wanted.indexOf(spare)] = cell;
  }
  // Its column is no more, but somebody has just written it.
  const left = was.filter((cell) => cell && !wanted.includes(cell) && wordsIn(cell.markup) !== '');
  const all = [...wanted, ...(left as Cell[])];
  // Of two empty cells, nobody can tell which has come. Whoever is writing in one would lose it.
  if (markupOf(all) === markupOf(cells)) return [];
  return cellsInOrder(row.now, cells, all);
}

function markupOf(cells: readonly (Cell | string)[]): string {
  return cells.map((cell) => (typeof cell === 'string' ? cell : cell.markup)).join('');
}

const EMPTY_CELL = '<td></td>';

/**
 * The cells of a row as they stand now, and by the places that they had before: none for those that are gone. They are known by their words, and
 * by their tags where these are others by now: of the tags, one that has come or gone beside it may have taken a part.
 */
function cellsAlong(
  row: RowPair,
  placeNow: (at: number) => number,
): { cells: readonly Cell[]; was: readonly (Cell | undefined)[] } {
  const cells = cellsOf(row.now.markup);
  const old = cellsOf(row.was.markup);
  const was = new Map<Cell, Cell>();
  const taken = new Set<Cell>();
  const follow = (cell: Cell, letter: number) => {
    if (was.has(cell)) return;
    const at = placeNow(row.was.index + cell.index + letter) - row.now.index;
    const now = cells.find(({ index, markup }) => at > index && at < index + markup.length);
    if (!now || taken.has(now)) return;
    was.set(cell, now);
    taken.add(now);
  };
  for (const cell of old) if (wordsIn(cell.markup)) follow(cell, cell.markup.indexOf('>') + 1);
  for (const cell of old) follow(cell, 1);
  for (const cell of old) follow(cell, cell.markup.length - 2);
  return { cells, was: old.map((cell) => was.get(cell)) };
}

/** Where a letter stands after the changes; below zero when it is gone. */
function placeThrough(changes: Changes, at: number): number {
  const last = changes[firstWhere(changes, ({ was }) => was > at) - 1];
  if (!last) return at;
  const behind = at - last.was - last.removed.length;
  return behind < 0 ? -1 : last.is + last.arrived.length + behind;
}
