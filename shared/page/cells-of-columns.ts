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
 * others.
 */
export function cellsUnderColumns(text: string, isMeant: (at: number) => boolean = () => true): TextSplice[] {
  // In a longer one, the cells have no names.
  if (text.length > LONGEST_NAMED || !ANY_NAMED.test(text)) return [];
  const tables = Map.groupBy(rowsIn(text), ({ table }) => table);
  return [...tables.values()]
    .flatMap(([first, ...rows]) => {
      const heads = cellsOf(first!.markup).map(({ id }) => (id ? columnName(id) : ''));
      if (heads.length === 0 || heads.includes('') || new Set(heads).size < heads.length) return [];
      const covered = rowsBelowTallCells([first!, ...rows]);
      return rows.flatMap((row) => {
        const splices = covered.has(row) ? [] : splicesIn(row, heads);
        // Whose row it is takes long to find out in a long page.
        return splices.length > 0 && isMeant(row.index) ? splices : [];
      });
    })
    .sort((one, other) => other.index - one.index);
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

function splicesIn({ id: rowId, index, markup }: Row, heads: readonly string[]): TextSplice[] {
  const cells = cellsOf(markup);
  const names = cells.map(({ id }) => nameIn(id));
  if (names.length === heads.length && names.every((name, at) => name === heads[at])) return [];
  const places = placesOf(cells, names, heads);
  // Rows that are older than their names, or whose first row is another one by now, are known by their ids alone.
  const named = names.filter(Boolean).length;
  const others = cells.filter((cell, at) => !names[at] && (cell.id || !isBlank(cell)));
  const isOlder =
    named <= others.length || !others.every((cell) => isBlank(cell) && !COLOURED.test(cell.markup));
  if (isOlder || places.filter((place) => place >= 0).length * 2 < named) return [];

  // A word that had gone behind the others has its column back.
  const inOrder = heaviestRising(
    places.flatMap((newAt, at) => (newAt < 0 ? [] : [{ at, newAt, weight: isBlank(cells[at]!) ? 1 : 100 }])),
  );
  const stay = new Set(inOrder.map(([at]) => at));
  const moved = new Map(
    places.flatMap((place, at) => (place < 0 || stay.has(at) ? [] : [[place, cells[at]!]])),
  );
  const splices: TextSplice[] = [];
  let [next, from, behind] = [0, 0, ''];
  for (const at of [...stay, cells.length]) {
    const place = places[at] ?? heads.length;
    const isEnd = at === cells.length;
    const gap = cells.slice(from, at);
    const unknown = gap.filter((_, n) => places[from + n]! < 0);
    const [spare, full] = [unknown.filter(isBlank), unknown.filter((cell) => !isBlank(cell))];
    const missing = heads.slice(next, place);
    const areThere = full.length > 0 && gap.length === missing.length;
    // It can't be known whether their column has gone, or got its name from another row.
    if (full.length > 0 && missing.length > 0 && !areThere && !isEnd) return [];
    const stays = (cell: Cell) => areThere || (isEnd && full.includes(cell));
    for (const cell of gap) {
      if (!stays(cell))
        splices.push({ index: index + cell.index, deleteCount: cell.markup.length, insert: '' });
    }
    const more = missing.map((name, n) => {
      const blank = spare[n]?.markup.replace(OWN_ID, '') ?? '<td></td>';
      const id = ` ${ELEMENT_ID_ATTR}="${cellIdInColumn(rowId, name)}"`;
      return moved.get(next + n)?.markup ?? blank.replace(/^<t[dh]/i, (tag) => tag + id);
    });
    // Words behind the last column stay where they are.
    const end = (isEnd ? full[0] : cells[at])?.index ?? markup.length;
    if (more.length > 0 && !areThere)
      splices.push({ index: index + end, deleteCount: 0, insert: more.join('') });
    if (!isEnd && !areThere) behind += full.map((cell) => cell.markup).join('');
    [next, from] = [place + 1, at + 1];
  }
  if (behind) splices.push({ index: index + markup.length, deleteCount: 0, insert: behind });
  return splices;
}

/** Where each cell belongs; -1 for one whose column isn't there. Two may have filled up the row at once: then only one of both counts. */
function placesOf(
  cells: readonly Cell[],
  names: readonly (string | undefined)[],
  heads: readonly string[],
): number[] {
  const chosen = new Map<string, number>();
  for (const [at, name] of names.entries()) {
    const other = name === undefined ? undefined : chosen.get(name);
    if (name && (other === undefined || (isBlank(cells[other]!) && !isBlank(cells[at]!)))) chosen.set(name, at);
  }
  return names.map((name, at) => (name && chosen.get(name) === at ? heads.indexOf(name) : -1));
}

/** Nobody would miss it. */
function isBlank({ markup }: Cell): boolean {
  return wordsIn(markup) === '' && !HOLDS_MORE.test(markup);
}

/** A formula may show nothing, and a picture says nothing. */
const HOLDS_MORE = new RegExp(`<(?!/?(?:t[dh]|br)\\b)| ${GRID_ATTRS.formula}=`, 'i');
/** The first row may be shorter than the others, and a cell right of it have a look. */
const COLOURED = /^<[^<>]* style="/i;
const OWN_ID = new RegExp(` ${ELEMENT_ID_ATTR}="[^"]*"`);
