// How much a share says: on a small base it is only told as a count.
import { fmtInt, roundHalfUp } from '../sheet/numbers.ts';
import { kOfN } from '../sheet/rates.ts';

export type Confidence = 'none' | 'raw' | 'indicative' | 'solid';

const INDICATIVE_FROM = 20;
const SOLID_FROM = 100;

export function confidenceOf(n: number): Confidence {
  if (!(n > 0)) return 'none';
  if (n < INDICATIVE_FROM) return 'raw';
  return n < SOLID_FROM ? 'indicative' : 'solid';
}

export const isSolid = (n: number): boolean => confidenceOf(n) === 'solid';

/** Of a number in per cent: "12.5%". */
export const pct1 = (pct: number): string => `${roundHalfUp(pct, 1)}%`;

export interface RateReading {
  kind: Confidence | 'unmeasurable';
  /** What stands as the figure: a count where the base is too small for a rate. */
  value: string;
  /** "3 of 7" */
  counts: string;
}

/** `pct` is null for what can't be measured. `retained` is worked out where it isn't given. */
export function readRate(pct: number | null, n: number, retained?: number): RateReading {
  const grade = confidenceOf(n);
  if (grade === 'none') return { kind: 'none', value: '—', counts: '0 of 0' };
  if (pct === null) return { kind: 'unmeasurable', value: '—', counts: `— of ${fmtInt(n)}` };
  const counts = kOfN(retained ?? roundHalfUp((pct / 100) * n), n);
  return { kind: grade, value: grade === 'raw' ? counts : pct1(pct), counts };
}
