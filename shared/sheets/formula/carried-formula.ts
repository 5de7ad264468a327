// A formula belongs to its row: how it reads after others have sorted the rows, or put some in, without knowing of it. What it names
// in other columns goes along with these.
import { adjustForEdits, followSortedRow, type StructuralEdit } from './adjust-references.ts';

/**
 * Answers how a formula reads now that was written in the row with that id. `then` and `now` are the ids of the rows in their order;
 * `isSorted` says that they may have been sorted.
 */
export function carriedWithRows(
  then: readonly string[],
  now: readonly string[],
  isSorted: boolean,
): (formula: string, row: string) => string {
  const edits = rowEdits(then, now, isSorted);
  if (edits) return (formula) => adjustForEdits(formula, edits);
  // Some may have gone before the others were sorted, and some have come since.
  const { gone, come } = rowsCameAndWent(then, now);
  const [old, next] = rowsOfBoth(then, now);
  const [before, after] = [placesOf(old), placesOf(next)];
  const first = next.findIndex((id, at) => id !== old[at]);
  const last = next.findLastIndex((id, at) => id !== old[at]);
  return (formula, row) => {
    const [from, to] = [before.get(row), after.get(row)];
    if (from === undefined || to === undefined) return formula;
    const sorted = followSortedRow(adjustForEdits(formula, gone), to - from, first, last);
    return adjustForEdits(sorted, come);
  };
}

/** The rows that stand in both, in the order of either. */
export function rowsOfBoth(then: readonly string[], now: readonly string[]): [old: string[], next: string[]] {
  const [known, left] = [new Set(then), new Set(now)];
  return [then.filter((id) => left.has(id)), now.filter((id) => known.has(id))];
}

/** What has happened to the columns, by their ids. */
export function columnEdits(then: readonly string[], now: readonly string[]): StructuralEdit[] {
  const { gone, come } = cameAndWent(then, now);
  return [
    ...gone.map((index) => ({ kind: 'deleteCol' as const, index })),
    ...come.map((index) => ({ kind: 'insertCol' as const, index })),
  ];
}

/** The rows that came and went, and the one that was carried elsewhere. Null when they were sorted. */
function rowEdits(then: readonly string[], now: readonly string[], isSorted: boolean): StructuralEdit[] | null {
  const [old, next] = rowsOfBoth(then, now);
  const first = old.findIndex((id, at) => id !== next[at]);
  if (first < 0) return rowByRow(then, now, new Set(then));
  const { gone, come } = rowsCameAndWent(then, now);
  const last = old.findLastIndex((id, at) => id !== next[at]);
  const carried = [
    { from: first, to: last },
    { from: last, to: first },
  ].find(({ from, to }) =>
    old
      .toSpliced(from, 1)
      .toSpliced(to, 0, old[from]!)
      .every((id, at) => id === next[at]),
  );
  return isSorted || !carried ? null : [...gone, { kind: 'moveRow', ...carried }, ...come];
}

/** Of the same place, new rows stand in front of those that are gone: a range that ended there holds them, too. */
function rowByRow(
  then: readonly string[],
  now: readonly string[],
  known: ReadonlySet<string>,
): StructuralEdit[] {
  const edits: StructuralEdit[] = [];
  let [index, at] = [0, 0];
  for (const id of then) {
    for (; at < now.length && !known.has(now[at]!); at++) edits.push({ kind: 'insertRow', index: index++ });
    if (now[at] !== id) edits.push({ kind: 'deleteRow', index });
    else [index, at] = [index + 1, at + 1];
  }
  return edits;
}

function rowsCameAndWent(
  then: readonly string[],
  now: readonly string[],
): Record<'gone' | 'come', StructuralEdit[]> {
  const { gone, come } = cameAndWent(then, now);
  return {
    gone: gone.map((index) => ({ kind: 'deleteRow', index })),
    come: come.map((index) => ({ kind: 'insertRow', index })),
  };
}

/** The places of those that are gone, last to first, and of the new ones: one after the other, that makes the new order. */
export function cameAndWent(
  then: readonly string[],
  now: readonly string[],
): { gone: number[]; come: number[] } {
  const [known, left] = [new Set(then), new Set(now)];
  // Whoever writes behind the last one takes a spare one, and moves none.
  const end = now.findLastIndex((id) => known.has(id));
  return {
    gone: then.flatMap((id, index) => (left.has(id) ? [] : [index])).reverse(),
    come: now.flatMap((id, index) => (known.has(id) || index > end ? [] : [index])),
  };
}

function placesOf(ids: readonly string[]): ReadonlyMap<string, number> {
  return new Map(ids.map((id, at) => [id, at]));
}
