// Two people have changed one text, and neither knew of the other. What both have made of it is put together in three steps, wherever they
// meet: in the page's file, or while one of them types.
//
//   base ─┬─ mine ───┐   1. `placedAlike`: what either has moved or put in stands in the same place in all three.
//         └─ theirs ─┤   2. So only words differ. The caller merges them: a file asks the person about the same ones, whoever types keeps all.
//                    └─  3. `tablesInOrder`: each row stands once, and each cell under its heading.
import { withColumnsOfBoth } from '#shared/page/cells-of-columns.ts';
import { withoutRowsGone } from '#shared/page/rows-beside-columns.ts';
import { joinTwinRows, withoutCopiedIds, withRowsOfBoth } from '#shared/page/twin-rows.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { withMovesOfBoth } from './moves-of-both.ts';

/** The text that both began with, and what each has made of it. */
export type Texts = [base: string, mine: string, theirs: string];

/** `plain` takes out of a row what only `mine` may hold, as the caret. */
export function placedAlike(texts: Texts, plain?: (row: string) => string): Texts {
  const left = texts[0].includes('<tr') ? withoutRowsGone(...texts) : texts;
  const [base, mine, theirs] = withMovesOfBoth(left);
  return theirs.includes('<tr') ? withRowsOfBoth(base, mine, theirs, plain) : [base, mine, theirs];
}

/** `both` is what has become of the three, as they were at first. */
export function tablesInOrder(both: string, [base, mine, theirs]: Texts): string {
  const once = rowsOnce(both, theirs);
  return once === mine ? once : withColumnsOfBoth(base, mine, theirs, once);
}

/** The same where it isn't known for sure what both began with: then its columns tell nothing. */
export function rowsOnce(both: string, theirs: string): string {
  const named = withoutCopiedIds(both, theirs);
  return withSplices(
    named,
    joinTwinRows(named, () => true),
  );
}
