// What two changed versions of a sheet or another table need when they are brought together: rows that stay whole, with cells in the right columns, and formulas
// that name the right cells.
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { rowsBesideColumns } from '#shared/page/rows-beside-columns.ts';
import { joinTwinRows, partTwinRows, withoutCopiedIds } from '#shared/page/twin-rows.ts';
import { formulasCarriedAlike, formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/** Rows or columns that both have added at the end have the same ids. Where they say different things, they are two. */
export function mergeSheets(
  base: string,
  mine: string,
  theirs: string,
  mergeWith: (theirs: string) => string | null,
): string | null {
  const known = new Set(base.match(ID_IN_TAG));
  const mark = `-${Math.random().toString(36).slice(2, 8)}`;
  const isNew = (at: number) =>
    !known.has(theirs.slice(at, theirs.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
  const apart = withSplices(theirs, partTwinRows(theirs, mine, isNew, mark));
  const together = mergeWith(withSplices(apart, formulasCarriedAlike(base, mine, apart)));
  if (together === null) return null;
  const merged = withoutCopiedIds(together, theirs);
  const joined = withSplices(
    merged,
    joinTwinRows(merged, () => true),
  );
  const whole = withSplices(joined, rowsBesideColumns(base, mine, apart, joined));
  return withSplices(whole, formulasOfBoth(base, mine, apart, whole));
}
