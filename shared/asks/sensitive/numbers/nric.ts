// Singapore's numbers of citizens (NRIC, with S and T) and of foreigners (FIN, with F, G and M).

import { weighed } from './weighed.ts';

const LETTERS: Readonly<Record<string, string>> = {
  S: 'JZIHGFEDCBA',
  T: 'JZIHGFEDCBA',
  F: 'XWUTRQPNMLK',
  G: 'XWUTRQPNMLK',
  M: 'XWUTRQPNJLK',
};
const ADDED: Readonly<Record<string, number>> = { T: 4, G: 4, M: 3 };

/** Nine characters. */
export function nricValid(text: string): boolean {
  const number = text.toUpperCase();
  if (!/^[STFGM]\d{7}[A-Z]$/.test(number)) return false;
  const series = number[0]!;
  const sum = weighed(number.slice(1), [2, 7, 6, 5, 4, 3, 2]) + (ADDED[series] ?? 0);
  return LETTERS[series]![sum % 11] === number[8];
}
