// How a score stands against the pass mark. Each tone has a colour of its own.
import { PASS_PCT } from '#shared/responses/reports.ts';

export type Tone = 'high' | 'mid' | 'low' | 'none';

export const DEFAULT_PASS_PCT = PASS_PCT;
/** So many points below the pass mark are still close to it. */
export const MID_BAND = 20;

export function scoreTone(pct: number | null | undefined, passPct = DEFAULT_PASS_PCT): Tone {
  if (typeof pct !== 'number' || !Number.isFinite(pct)) return 'none';
  const mark = Number.isFinite(passPct) ? Math.min(100, Math.max(0, passPct)) : DEFAULT_PASS_PCT;
  if (pct >= mark) return 'high';
  return pct >= mark - MID_BAND ? 'mid' : 'low';
}

/** A question is as hard as it is, whatever its quiz asks for. */
export function questionTone(pctCorrect: number | null | undefined, _passPct?: number): Tone {
  return scoreTone(pctCorrect);
}

export function skillTone(band: string | undefined): Tone {
  if (band === 'mastered') return 'high';
  if (band === 'developing') return 'mid';
  return band === 'needs-work' ? 'low' : 'none';
}
