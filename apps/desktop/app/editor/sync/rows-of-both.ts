// Two people put rows into a sheet, or take some out, before either knows of the other. Each has changed the totals for their own rows
// alone. Whoever still has a change on its way when they hear of the other's lets them count both.
import { formulasOfBoth } from '#shared/sheets/formula/formulas-of-both.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { carriedSplices } from './carried-splices.ts';
import type { TextStep } from './homeless-words.ts';

/** What others have changed of the text `before`, which held this window's own changes, too. */
export interface ToldChange {
  before: string;
  steps: readonly TextStep[];
  /** Whoever made it knew some of what this window was still sending: their totals count that. */
  isAnswer: boolean;
}

/** Whether rows have come or gone with it. Whoever sorts a sheet takes them out and puts them in. */
export function changesRows({ before, steps }: ToldChange): boolean {
  const more = splicesOf(before, steps).map(
    ({ index, deleteCount, insert }) => rowsIn(insert) - rowsIn(before.slice(index, index + deleteCount)),
  );
  return more.reduce((sum, one) => sum + one, 0) !== 0;
}

function rowsIn(markup: string): number {
  return markup.match(/<tr\b/gi)?.length ?? 0;
}

/**
 * What lets the formulas of `now` count the rows of both, from its end to its start. `inRoom` is the page as it was when everybody had the same,
 * `told` all that others have changed since, and `mine` what this window had made of it.
 */
export function formulasBeside(
  inRoom: string,
  told: readonly ToldChange[],
  mine: string,
  now: string,
): TextSplice[] {
  let theirs = inRoom;
  for (const { before, steps } of told) {
    const carried = carriedSplices(before, splicesOf(before, steps), splicesBetween(before, theirs));
    if (!carried) return [];
    theirs = withSplices(theirs, carried);
  }
  // With their attributes, as people change them: what stands in one that goes would be left in its tag.
  return formulasOfBoth(inRoom, mine, theirs, now).map(({ index, deleteCount, insert }) => ({
    index: index - FORMULA.length,
    deleteCount: FORMULA.length + deleteCount + 1,
    insert: `${FORMULA}${insert}"`,
  }));
}

/** From the end of the text to its start. A formula takes the place of the one that this window has put there. */
function splicesOf(before: string, steps: readonly TextStep[]): TextSplice[] {
  const splices: TextSplice[] = [];
  let was = 0;
  let last: TextSplice | null = null;
  for (const { retain = 0, insert, delete: gone = 0 } of steps) {
    was += retain;
    if (retain > 0 || !last) {
      last = { index: was, deleteCount: 0, insert: '' };
      splices.unshift(last);
    }
    if (typeof insert === 'string') last.insert += insert;
    last.deleteCount += gone;
    was += gone;
  }
  return splices.map((splice) =>
    splice.insert.startsWith(FORMULA) ? insteadOfFormula(before, splice) : splice,
  );
}

const FORMULA = ` ${GRID_ATTRS.formula}="`;

function insteadOfFormula(before: string, splice: TextSplice): TextSplice {
  const { index, deleteCount, insert } = splice;
  const end = index + deleteCount;
  if (before.startsWith(FORMULA, end)) {
    const last = before.indexOf('"', end + FORMULA.length) + 1;
    return { index, deleteCount: last - index, insert };
  }
  const start = before.lastIndexOf(FORMULA, index - 1);
  const isRightBefore = start >= 0 && before.indexOf('"', start + FORMULA.length) + 1 === index;
  return isRightBefore ? { index: start, deleteCount: end - start, insert } : splice;
}
