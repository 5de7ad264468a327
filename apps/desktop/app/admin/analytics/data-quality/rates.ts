// Rates are drawn in per cent.
import { fixed } from '../sheet/numbers.ts';

/** As a fraction; not a number where there is none, which leaves a gap in a line. */
export const rateFrac = (rate: number | null | undefined): number =>
  typeof rate === 'number' && Number.isFinite(rate) ? rate : Number.NaN;

export const inPercent = (rate: number | null | undefined): number => rateFrac(rate) * 100;

/** "82.9%" */
export const percentText = (value: number): string => (Number.isNaN(value) ? '—' : `${fixed(value, 1)}%`);
