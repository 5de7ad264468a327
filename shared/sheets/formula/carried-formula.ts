// A formula belongs to its row: how it reads after others have sorted the rows, or put some in, without knowing of it.
import { adjustFormulaRefs, type StructuralEdit } from './adjust-references.ts';
import { offsetFormula } from './formula-text.ts';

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
  if (edits) return (formula) => edits.reduce(adjustFormulaRefs, formula);
  const [old, places] = [placesOf(then), placesOf(now)];
  return (formula, row) => {
    const [from, to] = [old.get(row), places.get(row)];
    return from === undefined || to === undefined ? formula : offsetFormula(formula, to - from, 0);
  };
}

/** The rows that came and went, and the one that was carried elsewhere. Null when they were sorted. */
function rowEdits(then: readonly string[], now: readonly string[], isSorted: boolean): StructuralEdit[] | null {
  const [known, left] = [new Set(then), new Set(now)];
  const gone = then.flatMap((id, index) => (left.has(id) ? [] : [{ kind: 'deleteRow' as const, index }]));
  // Whoever writes below the last row takes a spare one, and moves none.
  const end = now.findLastIndex((id) => known.has(id));
  const come = now.flatMap((id, index) =>
    known.has(id) || index > end ? [] : [{ kind: 'insertRow' as const, index }],
  );
  const [old, next] = [then.filter((id) => left.has(id)), now.filter((id) => known.has(id))];
  const first = old.findIndex((id, at) => id !== next[at]);
  if (first < 0) return [...gone.reverse(), ...come];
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
  return isSorted || !carried ? null : [...gone.reverse(), { kind: 'moveRow', ...carried }, ...come];
}

function placesOf(ids: readonly string[]): ReadonlyMap<string, number> {
  return new Map(ids.map((id, at) => [id, at]));
}
