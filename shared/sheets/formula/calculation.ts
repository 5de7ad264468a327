// Values as numbers, and what can't be calculated with them.
import { parseNumericText } from './numeric-text.ts';
import { CalcError, type GridValue } from './values.ts';

/** An empty text is 0, the booleans are 1 and 0; a text that is no number throws. */
export function asNumber(value: GridValue): number {
  if (typeof value === 'number') return value;
  const text = value.trim();
  if (text === '') return 0;
  if (text === 'TRUE') return 1;
  if (text === 'FALSE') return 0;
  const number = parseNumericText(text);
  if (number === null) throw CalcError.of('#VALUE!');
  return number;
}

/** A root of a negative number is none. */
export function powerOf(base: number, exponent: number): number {
  const power = base ** exponent;
  if (Number.isNaN(power)) throw CalcError.of('#VALUE!');
  return power;
}
