// Finding a key in a range, for MATCH and the two lookups.
import { criterionTest, numberIn, sameValue } from './criteria.ts';
import { CalcError, type GridArg, type GridValue } from './values.ts';

/**
 * The index of the key among the range's values, or -1. Type 0 takes the key as a criterion; a positive type finds the
 * last number that is not above it, a negative one the last that is not below it. The values need not be sorted.
 */
export function matchIn(key: GridValue, range: GridArg | undefined, type: number): number {
  if (!range) throw CalcError.of('#N/A');
  if (type === 0) return range.v.findIndex(criterionTest(key));
  const wanted = numberIn(key);
  let best = -1;
  for (let at = 0; at < range.v.length; at++) {
    const value = numberIn(range.v[at]!);
    if (value === null || wanted === null) {
      if (sameValue(range.v[at]!, key)) return at;
    } else if (type > 0 ? value <= wanted : value >= wanted) best = at;
  }
  return best;
}

/** Seeks the key in the first column ("v") or the first row, and answers from the index-th one. */
export function lookupIn(
  key: GridValue,
  range: GridArg | undefined,
  index: number,
  approximate: boolean,
  dir: 'v' | 'h',
): GridValue {
  if (!range) throw CalcError.of('#N/A');
  const { v, w, h } = range;
  const lane = dir === 'v' ? v.filter((_, at) => at % w === 0) : v.slice(0, w);
  const found = matchIn(key, { v: lane, w: 1, h: lane.length }, approximate ? 1 : 0);
  if (found < 0) throw CalcError.of('#N/A');
  if (!(index >= 1 && index <= (dir === 'v' ? w : h))) throw CalcError.of('#REF!');
  const other = Math.floor(index) - 1;
  return dir === 'v' ? v[found * w + other]! : v[other * w + found]!;
}
