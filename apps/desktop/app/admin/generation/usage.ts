// What the vendors bill, in their own units.
import { fmtNum } from '../kit/numbers.ts';

const SHOWN_IN_MINUTES = 120;

/** "1,234 characters", "119 s of audio", "2.5 min of audio", "3 images" */
export function billedLabel(n: number, unit: string): string {
  if (unit === 'chars') return `${fmtNum(n)} characters`;
  if (unit !== 'seconds') return `${fmtNum(n)} ${unit}`;
  return n < SHOWN_IN_MINUTES ? `${fmtNum(n)} s of audio` : `${(n / 60).toFixed(1)} min of audio`;
}

/** A single call costs parts of a cent. */
export function fmtUsd(dollars: number): string {
  return `$${dollars.toFixed(dollars > 0 && dollars < 1 ? 3 : 2)}`;
}
