// In a table, each column has one name, which all windows know: it is made of the id that its topmost cell has. What a row grows by, and each
// new row, is named by it. Wherever a column has come or gone before somebody could hear of a new row, the names of its cells tell which of
// them belongs under which heading.
import { GRID_ATTRS } from '../sheets/grid-attrs.ts';
import { heaviestRising } from '../text/heaviest-rising.ts';
import type { TextSplice } from '../text/text-merge.ts';
import { withSplices } from '../text/with-splices.ts';
import { ELEMENT_ID_ATTR } from './element-id.ts';
import { type Cell, cellsOf, type Row, rowsBesideColumns, rowsIn, wordsIn } from './rows-beside-columns.ts';

/** Of a cell that is named by its column, that name; of another one, the name that it gives its column when it is its topmost cell. */
export function columnName(cellId: string): string {
  const own = nameIn(cellId);
  if (own) return own;
  let hash = 0;
  for (let at = 0; at < cellId.length; at++) hash = (Math.imul(hash, 31) + cellId.charCodeAt(at)) >>> 0;
  return String(FIRST_NAME + (hash % FIRST_NAME));
}

export function cellIdInColumn(rowId: string, column: string): string {
  return `${rowId}-${column}`;
}

/** No sheet has as many columns: a number of so many digits is no place in a row. */
const FIRST_NAME = 4_000_000;
/** Where two rows that were made apart have the same number, one gets more behind it. */
const NAME = /-([4-7]\d{6})(?:-[a-z\d]{1,6})*$/;

function nameIn(cellId: string | undefined): string | undefined {
  return cellId && NAME.exec(cellId)?.[1];
}

/** `now` holds what both have made of `base`. Afterwards, all its rows have the columns that both have left, and each cell stands in its own. */
export function withColumnsOfBoth(base: string, mine: string, theirs: string, now: string): string {
  const widened = withSplices(now, rowsBesideColumns(base, mine, theirs, now));
  return withSplices(widened, cellsUnderColumns(widened));
}

/**
 * Puts the cells of such rows under their headings again, from the end of the text to its start. A word whose column is gone goes behind the
 * others. `before` is the text until a moment ago: there, cells that are older than these names stood under their headings.
 */
export function cellsUnderColumns(
  text: string,
  isMeant: (at: number) => boolean = () => true,
  before = '',
): TextSplice[] {
  // In a longer one, the cells have no names.
  if (text.length > LONGEST_NAMED || !ANY_NAMED.test(text)) return [];
  let older: OlderCells | null = null;
  const known = () => (older ??= olderCells(before));
  return tablesIn(text)
    .flatMap((all) => {
      const heads = cellsOf(all[0]!.markup).map(({ id }) => (id ? columnName(id) : ''));
      if (heads.length === 0 || heads.includes('') || new Set(heads).size < heads.length) return [];
      const covered = rowsBelowTallCells(all);
      return all.slice(1).flatMap((row) => {
        if (covered.has(row)) return [];
        const splices = splicesIn(row, heads, known);
        // Whose row it is takes long to find out in a long page.
        return splices.length > 0 && isMeant(row.index) ? splices : [];
      });
    })
    .sort((one, other) => other.index - one.index);
}

export function tablesIn(text: string): Row[][] {
  return [...Map.groupBy(rowsIn(text), ({ table }) => table).values()];
}

/** Whether any cells are named by their columns. */
export function areNamed(rows: readonly Row[]): boolean {
  return rows.some(({ markup }) => ANY_NAMED.test(markup));
}

/** A merged cell above stands in one of their columns. */
function rowsBelowTallCells(rows: readonly Row[]): ReadonlySet<Row> {
  const covered = rows.flatMap(({ markup }, at) => {
    const heights = Array.from(markup.matchAll(/ rowspan="(\d+)"/gi), ([, height]) => Number(height));
    return heights.length > 0 ? rows.slice(at + 1, at + Math.max(...heights)) : [];
  });
  return new Set(covered);
}

const LONGEST_NAMED = 5_000_000;
const ANY_NAMED = new RegExp(` ${ELEMENT_ID_ATTR}="[^"]*-[4-7]\\d{6}"`);

/** Cells that are older than the names of their columns, by their ids. */
type OlderCells = ReadonlyMap<string, { column: string; markup: string }>;

function olderCells(text: string): OlderCells {
  const older = new Map<string, { column: string; markup: string }>();
  for (const [first, ...rows] of tablesIn(text)) {
    const heads = cellsOf(first!.markup).map(({ id }) => (id ? columnName(id) : ''));
    for (const row of rows) {
      const cells = cellsOf(row.markup);
      if (cells.length !== heads.length) continue;
      for (const [at, { id, markup }] of cells.entries())
        if (id && !nameIn(id)) older.set(id, { column: heads[at]!, markup });
    }
  }
  return older;
}

function namesOf(
  cells: readonly Cell[],
  heads: readonly string[],
  known: () => OlderCells,
): readonly (string | undefined)[] {
  const names = cells.map(({ id }) => nameIn(id));
  if (names.every(Boolean)) return names;
  const isInOrder =
    cells.length === heads.length && cells.every(({ id }, at) => id && (names[at] ?? heads[at]) === heads[at]);
  return isInOrder ? heads : names.map((name, at) => name ?? known().get(cells[at]!.id ?? '')?.column);
}

function splicesIn(row: Row, heads: readonly string[], known: () => OlderCells): TextSplice[] {
  const cells = cellsOf(row.markup);
  const names = namesOf(cells, heads, known);
  if (names.length === heads.length && names.every((name, at) => name === heads[at])) return [];
  const places = names.map((name) => (name ? heads.indexOf(name) : -1));
  // Two have filled up the row at once, and one of them is about to join these cells.
  if (places.some((place, at) => place >= 0 && places.indexOf(place) < at)) return [];
  // Nobody knows the columns of rows whose first row is another one by now, nor of those that were never seen in order.
  const named = names.filter(Boolean).length;
  const others = cells.filter((cell, at) => !names[at] && (cell.id || !isBlank(cell)));
  const isUnknown =
    named <= others.length || !others.every((cell) => isBlank(cell) && !COLOURED.test(cell.markup));
  if (isUnknown || places.filter((place) => place >= 0).length * 2 < named) return [];

  const wanted: (Cell | string)[] = heads.map((name, place) => {
    const id = ` ${ELEMENT_ID_ATTR}="${cellIdInColumn(row.id, name)}"`;
    return cells[places.indexOf(place)] ?? `<td${id}></td>`;
  });
  for (const [at, cell] of cells.entries()) {
    // Somebody has moved the row while another took a column away: its cell came along.
    const isOlder = !nameIn(cell.id) && known().get(cell.id ?? '')?.markup === cell.markup;
    if (places[at]! >= 0 || isBlank(cell) || isOlder) continue;
    // It can't be known whether its column has gone, or got its name from another row.
    const place = (places[at - 1] ?? -1) + 1;
    const isThere = typeof wanted[place] === 'string' && (places[at + 1] ?? heads.length) === place + 1;
    if (isThere) wanted[place] = cell;
    else wanted.push(cell);
  }
  return cellsInOrder(row, cells, wanted);
}

/**
 * What makes the cells of a row these, from its end to its start: some of its own, and the markup of others. As few as possible make room, and
 * empty ones first.
 */
export function cellsInOrder(
  row: Row,
  cells: readonly Cell[],
  wanted: readonly (Cell | string)[],
): TextSplice[] {
  const places = cells.flatMap((cell, at) => {
    const newAt = wanted.indexOf(cell);
    return newAt < 0 ? [] : [{ at, newAt, weight: isBlank(cell) ? 1 : 100 }];
  });
  const stay = new Set<Cell | string | null>(heaviestRising(places).map(([at]) => cells[at]!));
  const splices = cells
    .filter((cell) => !stay.has(cell))
    .map(({ index, markup }) => ({ index: row.index + index, deleteCount: markup.length, insert: '' }));
  let [next, more] = [row.markup.length, ''];
  for (const cell of [...wanted.toReversed(), null]) {
    if (cell && !stay.has(cell)) {
      more = (typeof cell === 'string' ? cell : cell.markup) + more;
      continue;
    }
    if (more) splices.push({ index: row.index + next, deleteCount: 0, insert: more });
    [next, more] = [(cell as Cell | null)?.index ?? 0, ''];
  }
  return splices;
}

/** Nobody would miss it. */
function isBlank({ markup }: Cell): boolean {
  return wordsIn(markup) === '' && !HOLDS_MORE.test(markup);
}

/** A formula may show nothing, and a picture says nothing. */
const HOLDS_MORE = new RegExp(`<(?!/?(?:t[dh]|br)\\b)| ${GRID_ATTRS.formula}=`, 'i');
/** The first row may be shorter than the others, and a cell right of it have a look. */
const COLOURED = /^<[^<>]* style="/i;
