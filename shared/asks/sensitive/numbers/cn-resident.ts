// Resident identity numbers of China (GB 11643).

import { weighed } from './weighed.ts';

const WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2];

/** Eighteen characters: 17 digits, with the day of birth in them, and a check character. */
export function cnResidentValid(text: string): boolean {
  const number = text.toUpperCase();
  if (!/^\d{17}[\dX]$/.test(number)) return false;
  const [year, month, day] = [number.slice(6, 10), number.slice(10, 12), number.slice(12, 14)].map(Number);
  const wasBorn = year! >= 1900 && year! <= 2100 && month! >= 1 && month! <= 12 && day! >= 1 && day! <= 31;
  return wasBorn && '10X98765432'[weighed(number, WEIGHTS) % 11] === number[17];
}
