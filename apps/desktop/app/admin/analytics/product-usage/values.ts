// How the usage sheet writes its figures.
import { roundHalfUp } from '../sheet/numbers.ts';

export const num = (value: number | string | null | undefined, suffix = ''): string =>
  value === null || value === undefined ? '—' : `${value}${suffix}`;

/** In whole seconds, minutes, or hours and minutes: "59s", "1m", "1h 0m". */
export function fmtMs(ms: number | null | undefined): string {
  if (typeof ms !== 'number' || !Number.isFinite(ms)) return '—';
  const seconds = roundHalfUp(ms / 1000);
  if (seconds < 60) return `${seconds}s`;
  const minutes = roundHalfUp(seconds / 60);
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

/** In per cent. What is 0 still shows a sliver: it is on the scale of the others. */
export const filledPart = (value: number, most: number): number =>
  most > 0 ? Math.min(100, Math.max(1, roundHalfUp((value / most) * 100))) : 0;
