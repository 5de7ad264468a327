// Where a line shows account numbers, Social Security numbers and card numbers.

import { cardNumbersIn } from './numbers/card.ts';
import { IBAN_START, ibanEnd } from './numbers/iban.ts';

export type SecretRun = [start: number, end: number];

const SSN_ANY =
  /(?<![\p{L}\p{N}]|[\p{L}\p{N}]-)\d{3}(?:-\d{2}-|–\d{2}–|‑\d{2}‑| \d{2} |\u00a0\d{2}\u00a0)\d{4}(?![\p{L}\p{N}]|-\d)/gu;

/** Account numbers come first, then Social Security numbers, then cards. */
export function secretRuns(line: string): SecretRun[] {
  const runs: SecretRun[] = [];
  for (const { index } of line.matchAll(IBAN_START)) {
    const end = ibanEnd(line, index);
    if (end !== undefined) runs.push([index, end]);
  }
  for (const { 0: number, index } of line.matchAll(SSN_ANY)) runs.push([index, index + number.length]);
  return [...runs, ...cardNumbersIn(line)];
}
