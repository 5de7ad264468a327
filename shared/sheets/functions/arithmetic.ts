/*
 * Rounds, divides and raises numbers for formulas, and keeps binary fractions from showing in the
 * results. Quotients and numbers to be rounded first go through 15 significant digits, so that a
 * value a hair below a whole number isn't taken for the one beneath. Input without a result ends
 * the formula by a thrown CalcError.
 */
import { powerOf } from '../formula/calculation.ts';
import { CalcError } from '../formula/values.ts';
import { type FunctionFamily, fn, real } from './grid-function.ts';

/** Rounding, powers and remainders. */
export const ARITHMETIC: FunctionFamily = {
  ROUND: fn(1, 2, 'Rounds to so many decimals', (call) =>
    rounded(call.number(0), call.number(1, 0), Math.round),
  ),
  ROUNDUP: fn(1, 2, 'Rounds away from zero', (call) => rounded(call.number(0), call.number(1, 0), Math.ceil)),
  ROUNDDOWN: fn(1, 2, 'Rounds towards zero', (call) => rounded(call.number(0), call.number(1, 0), Math.floor)),
  CEILING: fn(1, 3, 'Rounds up to a multiple', (call) => {
    // Without a step, the number's own sign gives 1 or -1, and 0 gives 1, so the default never
    // meets the error for mixed signs.
    const number = call.number(0);
    return toMultiple(number, call.number(1, Math.sign(number) || 1), call.truth(2, false), Math.ceil);
  }),
  FLOOR: fn(1, 3, 'Rounds down to a multiple', (call) => {
    const number = call.number(0);
    return toMultiple(number, call.number(1, Math.sign(number) || 1), call.truth(2, false), Math.floor);
  }),
  INT: fn(1, 1, 'Rounds down to a whole number', (call) => Math.floor(withoutNoise(call.number(0)))),
  ABS: fn(1, 1, 'A number without its sign', (call) => Math.abs(call.number(0))),
  MOD: fn(2, 2, 'What a division leaves over', (call) => {
    const [number, divisor] = [call.number(0), call.number(1)];
    if (divisor === 0) throw CalcError.of('#DIV/0!');
    // Flooring gives the rest the sign of the divisor: MOD(-7, 3) is -7 + 9 = 2, and MOD(7, -3) is
    // -2.
    const rest = number - divisor * Math.floor(withoutNoise(number / divisor));
    // MOD(0.3, 0.1) leaves about -5.6e-17 after three whole steps, which has to count as nothing.
    return Math.abs(rest) < Math.abs(number) * 1e-15 ? 0 : rest;
  }),
  POWER: fn(2, 2, 'A number raised to a power', (call) => powerOf(call.number(0), call.number(1))),
  SQRT: fn(1, 1, 'The square root', (call) => real(Math.sqrt(call.number(0)))),
  LOG10: fn(1, 1, 'The logarithm to the base of 10', (call) => {
    const number = call.number(0);
    if (number <= 0) throw CalcError.of('#VALUE!');
    return Math.log10(number);
  }),
};

/** Halves go away from zero, and 1.005 counts as the decimal number that it is written as. */
function rounded(number: number, places: number, round: (number: number) => number): number {
  // Places must be whole, as they become part of an exponent: "e1.9" would be NaN. Negative ones
  // round before the point, so 1250 to -2 places is 12.5, then 13, then 1300.
  const digits = Math.trunc(places);
  const whole = round(shifted(withoutNoise(Math.abs(number)), digits));
  return Math.sign(number) * shifted(whole, -digits);
}

/**
 * Moves the decimal point in the text of the number, as multiplying would bring noise: 1.005 * 100
 * is just below 100.5, while "1.005e2" is 100.5 and rounds to 1.01 in the end. An exponent already
 * there, as in 1e-7, is added to.
 */
function shifted(number: number, places: number): number {
  const [digits, exponent = '0'] = String(number).split('e');
  return Number(`${digits}e${Number(exponent) + places}`);
}

function withoutNoise(number: number): number {
  return Number(number.toPrecision(15));
}

/** `byAmount` rounds a negative number as if it were positive. */
function toMultiple(
  number: number,
  step: number,
  byAmount: boolean,
  round: (number: number) => number,
): number {
  // Goes first, since a step of 0 would be divided by below.
  if (number === 0 || step === 0) return 0;
  if (number > 0 && step < 0) throw CalcError.of('#VALUE!');
  const size = Math.abs(step);
  // For -2.5 in steps of 1, Math.ceil gives -2, and by amount -3. The sign of the step doesn't
  // matter here.
  return byAmount && number < 0
    ? -size * round(withoutNoise(-number / size))
    : size * round(withoutNoise(number / size));
}
