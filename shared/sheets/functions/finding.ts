/*
 * Answers lookups with a value or a place from a range. The searching is left to lookupIn and
 * matchIn; the index arithmetic of INDEX and its bounds are worked out here, and a failure leaves
 * as a thrown CalcError.
 */
import { lookupIn, matchIn } from '../formula/lookups.ts';
import { CalcError, used } from '../formula/values.ts';
import { type FunctionCall, type FunctionFamily, fn } from './grid-function.ts';

/** Looking things up in ranges. */
export const FINDING: FunctionFamily = {
  VLOOKUP: fn(3, 4, 'Finds a row by its first column and reads another', (call) => looked(call, 'v')),
  HLOOKUP: fn(3, 4, 'Finds a column by its first row and reads another', (call) => looked(call, 'h')),
  MATCH: fn(2, 3, 'The place of a value in a range', (call) => {
    const found = matchIn(call.value(0), call.arg(1), call.number(2, 1), call.parser);
    // Places from matchIn start at 0 and a negative one means no match, while the formula counts
    // from 1.
    if (found < 0) throw CalcError.of('#N/A');
    return found + 1;
  }),
  INDEX: fn(2, 3, 'The cell at a row and a column of a range', (call) => {
    const { v, w, h } = call.arg(0);
    // In a range one row high a single index counts columns: =INDEX(A1:D1, 3) reads row 1, column
    // 3.
    const isLine = call.count === 2 && h === 1;
    const row = isLine ? 1 : Math.floor(call.number(1, 1)) || oneOf(h);
    // A column left out becomes 0 and goes to oneOf: =INDEX(B1:B9, 4) has w = 1 and gets column 1.
    const col = isLine ? Math.floor(call.number(1)) : Math.floor(call.number(2, 0)) || oneOf(w);
    if (row < 1 || row > h || col < 1 || col > w) throw CalcError.of('#REF!');
    // Values lie row by row: row 2, column 3 of a range 4 wide is v[6].
    return used(v[(row - 1) * w + col - 1]!);
  }),
};

function looked(call: FunctionCall, dir: 'v' | 'h') {
  return lookupIn(call.value(0), call.arg(1), call.number(2), call.truth(3, true), dir, call.parser);
}

/** 0 means all of them, which is one value only where there is one. */
function oneOf(size: number): number {
  if (size !== 1) throw CalcError.of('#VALUE!');
  return 1;
}
