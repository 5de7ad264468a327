// Finding a key in a range, for MATCH and the two lookups.
import { compare, numberOf } from './calculation.ts';
import { type ConditionPlace, criterionTest, dayOrderIn, sameValue } from './criteria.ts';
import { CalcError, type GridArg, type GridValue, used } from './values.ts';

/**
 * The index of the key among the range's values, or -1. Type 0 takes the key as a criterion; a positive type finds the
 * last number that is not above it, a negative one the last that is not below it. The values need not be sorted.
 */
export function matchIn(
  key: GridValue,
  range: GridArg | undefined,
  type: number,
  place: ConditionPlace,
): number {
  if (!range) throw CalcError.of('#N/A');
  // An empty line of a form asks for nothing.
  if (key === '') return -1;
  const order = () => dayOrderIn(range, [key], place);
  if (type === 0) return range.v.findIndex(criterionTest(key, undefined, undefined, order, place.locale.lang));
  const wanted = numberOf(key);
  let best = -1;
  for (let at = 0; at < range.v.length; at++) {
    const value = numberOf(range.v[at]!);
    if (value === null || wanted === null) {
      if (sameValue(range.v[at]!, key)) return at;
    } else if (compare(value, wanted) * type <= 0) best = at;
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
  place: ConditionPlace,
): GridValue {
  if (!range) throw CalcError.of('#N/A');
  const { v, w, h, cells } = range;
  const lane: GridArg =
    dir === 'v'
      ? { v: v.filter((_, at) => at % w === 0), w: 1, h, ...(cells && { cells: { ...cells, c1: cells.c0 } }) }
      : { v: v.slice(0, w), w, h: 1, ...(cells && { cells: { ...cells, r1: cells.r0 } }) };
  const found = matchIn(key, lane, approximate ? 1 : 0, place);
  if (found < 0) throw CalcError.of('#N/A');
  if (!(index >= 1 && index <= (dir === 'v' ? w : h))) throw CalcError.of('#REF!');
  const other = Math.floor(index) - 1;
  return used(dir === 'v' ? v[found * w + other]! : v[other * w + found]!);
}
