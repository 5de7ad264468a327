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
  const apart = withOwnTwins(base, mine, theirs);
  const [was, their] = withFormulasAlike(base, mine, apart);
  const together = mergeWords(placedAlike([was, mine, their]));
  if (together === null) return null;
  const both = tablesInOrder(together, [base, mine, apart]);
  return withSplices(both, formulasOfBoth(base, mine, apart, both));
}

/** `theirs` with other ids where both have given the same ones to different things. */
function withOwnTwins(base: string, mine: string, theirs: string): string {
  const [known, own, others] = [base, mine, theirs].map((text) => new Set(text.match(ID_IN_TAG)));
  const twins = others!.intersection(own!).difference(known!);
  if (twins.size === 0) return theirs;
  const isTwin = (at: number) =>
    twins.has(theirs.slice(at, theirs.indexOf('>', at)).match(ID_IN_TAG)?.[0] ?? '');
  const mark = `-${Math.random().toString(36).slice(2, 8)}`;
  return withSplices(theirs, partTwinRows(theirs, mine, isTwin, mark));
}
