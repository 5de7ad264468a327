// What two changed versions of a sheet or another table need when they are brought together: rows that stay whole, with cells in the right columns, and formulas
// that name the right cells.

import { withColumnsOfBoth } from '#shared/page/cells-of-columns.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { joinTwinRows, partTwinRows, withoutCopiedIds } from '#shared/page/twin-rows.ts';
import { formulasCarriedAlike, formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/** Rows or columns that both have added at the end have the same ids. Where they say different things, they are two. */
export function mergeSheets(
  base: string,
  mine: string,
  theirs: string,
  mergeWith: (theirs: string) => string | null,
  mayMixRows: boolean,
): string | null {
  const known = new Set(base.match(ID_IN_TAG));
  const mark = `-${Math.random().toString(36).slice(2, 8)}`;
  const isNew = (at: number) =>
    !known.has(theirs.slice(at, theirs.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
  const apart = withSplices(theirs, partTwinRows(theirs, mine, isNew, mark));
  const carried = withSplices(apart, formulasCarriedAlike(base, mine, apart));
  const together = mergeWith(withOwnCells(base, mine, carried, mark));
  if (together === null) return null;
  const merged = withoutCopiedIds(together.replaceAll(mark + OWN, ''), theirs);
  const joined = withSplices(
    merged,
    joinTwinRows(merged, () => true),
  );
  const isStray = () => hasStrayCell(joined, [mine, apart]) || hasStrayWords(joined, [mine, apart], known);
  if (!mayMixRows && isStray()) return null;
  const whole = withColumnsOfBoth(base, mine, apart, joined);
  return withSplices(whole, formulasOfBoth(base, mine, apart, whole));
}

/**
 * Both may have put a column into one place, and say the same in a row of it, or nothing: these are two cells all the same, or that row would
 * be one short, and say all that follows of other columns. Marks those of `theirs`.
 */
function withOwnCells(base: string, mine: string, theirs: string, mark: string): string {
  const [old, my, their] = [base, mine, theirs].map(rowsOfCells) as [RowsOfCells, RowsOfCells, RowsOfCells];
  /** The rows that have cells from before beside new ones. */
  const grownIn = (cells: RowsOfCells) => {
    const rowsOf = (isOld: boolean) =>
      new Set(cells.entries().flatMap(([id, row]) => (old.has(id) === isOld ? [row] : [])));
    return rowsOf(true).intersection(rowsOf(false));
  };
  const grown = grownIn(my).intersection(grownIn(their));
  if (grown.size === 0) return theirs;
  return theirs.replace(CELL, (tag, id) =>
    grown.has(their.get(id) ?? '') && !old.has(id) && !my.has(id) ? tag + mark + OWN : tag,
  );
}

const OWN = '-own';
const CELL = new RegExp(`<t[dh]\\b[^<>]*? ${ELEMENT_ID_ATTR}="([^"]*)"[^<>]*>`, 'g');

/** One has taken a row out and put another in its place, while the other has put in a column: a cell of the first row stands in the second. */
function hasStrayCell(merged: string, versions: readonly string[]): boolean {
  const known = versions.map(rowsOfCells);
  return rowsOfCells(merged)
    .entries()
    .some(([cell, row]) => {
      const rows = known.flatMap((cells) => cells.get(cell) ?? []);
      return rows.length > 0 && !rows.includes(row);
    });
}

/** The same where the other has only written in the first row: a cell of the second says what nobody has written there. */
function hasStrayWords(merged: string, versions: readonly string[], known: ReadonlySet<string>): boolean {
  const newCells = (text: string) =>
    new Map(
      text.matchAll(CELL).flatMap(({ 0: tag, 1: id, index }) => {
        const begin = index + tag.length;
        const isNew = !known.has(` ${ELEMENT_ID_ATTR}="${id}"`);
        return isNew ? [[id!, text.slice(begin, text.indexOf('</t', begin))] as const] : [];
      }),
    );
  const written = versions.map(newCells);
  if (written.every(({ size }) => size === 0)) return false;
  return newCells(merged)
    .entries()
    .some(([id, words]) => {
      const said = written.flatMap((cells) => cells.get(id) ?? []);
      return said.length === 1 && said[0] !== words;
    });
}

type RowsOfCells = ReadonlyMap<string, string>;

/** By the ids of the cells, that of the row in which each stands. */
function rowsOfCells(text: string): RowsOfCells {
  const rows = new Map<string, string>();
  let row = '';
  for (const [, name, id = ''] of text.matchAll(ROW_OR_CELL)) {
    if (name === 'tr') row = id;
    else if (id && row) rows.set(id, row);
  }
  return rows;
}

const ROW_OR_CELL = new RegExp(`<(t[rdh])\\b(?:[^<>]*? ${ELEMENT_ID_ATTR}="([^"]*)")?`, 'g');
