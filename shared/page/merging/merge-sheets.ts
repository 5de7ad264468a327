// What a file needs besides, where both have changed a sheet or another table: rows that say different things are two, and formulas name the
// right cells. While somebody types, the room sees to that.
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { partTwinRows } from '#shared/page/twin-rows.ts';
import { formulasOfBoth, withFormulasAlike } from '#shared/sheets/formula/formulas-of-both.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { placedAlike, type Texts, tablesInOrder } from './both.ts';

/** Rows or columns that both have added at the end have the same ids. */
export function mergeSheets(
  [base, mine, theirs]: Texts,
  mergeWords: (texts: Texts) => string | null,
): string | null {
  const known = new Set(base.match(ID_IN_TAG));
  const mark = `-${Math.random().toString(36).slice(2, 8)}`;
  const isNew = (at: number) =>
    !known.has(theirs.slice(at, theirs.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
  const apart = withSplices(theirs, partTwinRows(theirs, mine, isNew, mark));
  const [was, their] = withFormulasAlike(base, mine, apart);
  const together = mergeWords(placedAlike([was, mine, their]));
  if (together === null) return null;
  const both = tablesInOrder(together, [base, mine, apart]);
  return withSplices(both, formulasOfBoth(base, mine, apart, both));
}
