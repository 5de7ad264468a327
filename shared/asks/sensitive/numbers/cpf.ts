// Taxpayers' numbers of Brazil (CPF).

import { digitsOf } from '../../fields/value-forms.ts';
import { weighed } from './weighed.ts';

export function cpfValid(text: string): boolean {
  const digits = digitsOf(text);
  if (digits.length !== 11 || /^(\d)\1+$/.test(digits)) return false;
  // Place 9 is weighed 10 down to 2, place 10 11 down to 2: 390533447 sums to 221, rest 1, so 0;
  // with that 0, 259, rest 6, so 5.
  return [9, 10].every((place) => checkAt(digits, place) === Number(digits[place]));
}

function checkAt(digits: string, place: number): number {
  const rest =
    weighed(
      digits,
      Array.from({ length: place }, (_, at) => place + 1 - at),
    ) % 11;
  return rest < 2 ? 0 : 11 - rest;
}
