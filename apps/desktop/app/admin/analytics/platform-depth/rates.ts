// How this section writes its shares, and by which of them somebody should worry.
import type { Tone } from '../../kit/tones.ts';
import { fixed, roundHalfUp } from '../sheet/numbers.ts';

/** In per cent already: "34.5%". */
export const fmtPct = (pct: number | null): string => (pct === null ? 'n/a' : `${roundHalfUp(pct, 1)}%`);

/** "6.3"; a dash where there is nothing to divide by. */
export const fmtRatio = (part: number, whole: number): string => (whole > 0 ? fixed(part / whole, 1) : '—');

/** The tone of a conversion. */
export function convChip(pct: number | null): Tone {
  if (pct === null) return 'neutral';
  if (pct >= 50) return 'good';
  return pct >= 15 ? 'warn' : 'bad';
}
