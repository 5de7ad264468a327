/*
 * Chooses between values by tests and turns errors into values. Errors travel as thrown
 * CalcErrors, so the functions that handle them evaluate their first argument inside a try. IF and
 * IFS evaluate arguments one at a time, whereas AND and OR collect the numbers of all their
 * arguments before they test one.
 */
import { CalcError, type GridValue, truth, WrittenNumber } from '../formula/values.ts';
import { ANY, type FunctionCall, type FunctionFamily, fn, numbersAmong } from './grid-function.ts';

/** Choices and tests. Only the branch that is taken is worked out; no function catches "#CYCLE!". */
export const LOGIC: FunctionFamily = {
  IF: fn(1, 3, 'One value when the test holds, another when not', (call) => {
    const [at, otherwise] = call.truth(0) ? [1, 'TRUE'] : [2, 'FALSE'];
    // With a false test, =IF(A1>5, 1) has at = 2 and count = 2: no third argument exists, and the
    // answer is FALSE.
    if (call.count <= at) return otherwise;
    // A branch with nothing in it is 0.
    return call.has(at) ? call.value(at) : 0;
  }),
  IFS: fn(2, ANY, 'The value behind the first test that holds', (call) => {
    // Tests and values come in pairs, so an odd count would leave a test without its value.
    if (call.count % 2) throw CalcError.of('#VALUE!');
    for (let at = 0; at < call.count; at += 2) if (call.truth(at)) return call.value(at + 1);
    throw CalcError.of('#N/A');
  }),
  IFERROR: fn(2, 2, 'Another value in place of an error', (call) =>
    orElse(call, ({ code }) => code !== '#CYCLE!'),
  ),
  IFNA: fn(2, 2, 'Another value where nothing was found', (call) =>
    orElse(call, ({ code }) => code === '#N/A'),
  ),
  AND: fn(1, ANY, 'Whether every test holds', (call) => truth(tests(call).every((number) => number !== 0))),
  OR: fn(1, ANY, 'Whether any test holds', (call) => truth(tests(call).some((number) => number !== 0))),
  NOT: fn(1, 1, 'The opposite of a test', (call) => truth(!call.truth(0))),
  ISBLANK: fn(1, 1, 'Whether a cell is empty', (call) => truth(call.value(0) === '')),
  ISNUMBER: fn(1, 1, 'Whether a value is a number', (call) => {
    const value = call.value(0);
    return truth(typeof value === 'number' || (value instanceof WrittenNumber && value.isMoment));
  }),
  ISERROR: fn(1, 1, 'Whether a value is an error', (call) => {
    try {
      call.value(0);
      return 'FALSE';
    } catch (error) {
      // A cycle, and whatever is not a CalcError, must pass through instead of becoming an answer.
      if (error instanceof CalcError && error.code !== '#CYCLE!') return 'TRUE';
      throw error;
    }
  }),
};

function orElse(call: FunctionCall, isCaught: (error: CalcError) => boolean): GridValue {
  try {
    return call.value(0);
  } catch (error) {
    // The replacement is evaluated only when needed, and an error of its own reaches the caller.
    if (error instanceof CalcError && isCaught(error)) return call.value(1);
    throw error;
  }
}

function tests(call: FunctionCall): number[] {
  const numbers = numbersAmong(call.values());
  // Without this, AND over nothing but empty cells would hold, since every() is true for an empty
  // list.
  if (!numbers.length) throw CalcError.of('#VALUE!');
  return numbers;
}
