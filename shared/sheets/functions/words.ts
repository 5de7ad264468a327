/*
 * Reads arguments as texts and returns a joined, cut or changed text, or a length. Texts are
 * spread into arrays before they are counted or cut, so an emoji stored as two units counts as one
 * and isn't split.
 */
import { CalcError, used } from '../formula/values.ts';
import { ANY, type FunctionCall, type FunctionFamily, fn } from './grid-function.ts';

/** Joining and cutting texts. Characters are counted as people see them written, not as they are stored. */
export const WORDS: FunctionFamily = {
  CONCAT: fn(1, ANY, 'Joins texts', joined),
  CONCATENATE: fn(1, ANY, 'Joins texts', joined),
  LEFT: fn(1, 2, 'The first characters', (call) => cut(call, 0, counted(call, 1, 1))),
  RIGHT: fn(1, 2, 'The last characters', (call) => {
    const wanted = counted(call, 1, 1);
    const letters = [...call.text(0)];
    // Without the lower bound, three letters of "abc" with 5 wanted would be sliced from -2 and
    // lose the "a".
    return letters.slice(Math.max(0, letters.length - wanted)).join('');
  }),
  MID: fn(3, 3, 'Characters from the middle', (call) => {
    const from = Math.floor(call.number(1));
    if (from < 1) throw CalcError.of('#VALUE!');
    // MID of "abcdef" from 3 with 2 wanted cuts from place 2 up to 4: "cd".
    return cut(call, from - 1, from - 1 + counted(call, 2));
  }),
  LEN: fn(1, 1, 'How many characters a text has', (call) => [...call.text(0)].length),
  UPPER: fn(1, 1, 'In capitals', (call) => call.text(0).toUpperCase()),
  LOWER: fn(1, 1, 'In small letters', (call) => call.text(0).toLowerCase()),
  TRIM: fn(1, 1, 'Without spaces that aren’t needed', (call) => call.text(0).trim().replace(/ {2,}/g, ' ')),
};

function joined(call: FunctionCall): string {
  return call
    .values()
    .map((value) => call.textOf(used(value)))
    .join('');
}

function cut(call: FunctionCall, from: number, to: number): string {
  return [...call.text(0)].slice(from, to).join('');
}

function counted(call: FunctionCall, at: number, otherwise?: number): number {
  // Rounding down comes before the test, so 2.9 counts as 2, but -0.5 becomes -1 and is refused.
  const wanted = Math.floor(call.number(at, otherwise));
  if (wanted < 0) throw CalcError.of('#VALUE!');
  return wanted;
}
