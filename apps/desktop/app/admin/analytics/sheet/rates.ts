// Shares with what they are shares of, and how a figure has changed.
import type { Measured } from '#shared/service/admin/analytics/window.ts';
import { fmtInt, roundHalfUp } from './numbers.ts';

export interface Rate {
  /** A fraction; null when there is nothing to take a share of. */
  value: number | null;
  /** "43%", "<1%" for what is less but not nothing, and null without a base. */
  pct: string | null;
  /** "3 of 7" */
  kOfN: string;
}

export function rate(k: number, n: number): Rate {
  const value = n > 0 ? k / n : null;
  return { value, pct: value === null ? null : pct(value), kOfN: kOfN(k, n) };
}

/** Only people who have had the time for it are judged. */
export const measured = ({ eligible, returned }: Measured): Rate => rate(returned, eligible);

/** A fraction as a text; a dash for none. */
export function pct(fraction: number | null | undefined): string {
  if (typeof fraction !== 'number' || !Number.isFinite(fraction)) return '—';
  return fraction > 0 && fraction < 0.01 ? '<1%' : `${roundHalfUp(fraction * 100)}%`;
}

/** The colour of a share that finishes something. */
export function finishTone(share: number | null): string | undefined {
  if (share === null) return undefined;
  return share >= 0.6 ? 'var(--ds-good)' : share >= 0.3 ? 'var(--ds-warn)' : 'var(--ds-danger)';
}

/** Of what the service does its part in, in per cent. */
export function reliabilityTone(pct: number | null | undefined): string {
  if (pct === null || pct === undefined) return 'var(--ds-ink-3)';
  if (pct >= 95) return 'var(--ds-good)';
  return pct >= 80 ? 'var(--ds-warn)' : 'var(--ds-danger)';
}

export const kOfN = (k: number, n: number): string => `${fmtInt(k)} of ${fmtInt(n)}`;

/** To follow the word "in". */
export const rangeLabel = (days: number): string =>
  days === 1 ? 'the last day' : `the last ${fmtInt(days)} days`;

export interface Change {
  text: string;
  dir: 'none' | 'new' | 'flat' | 'up' | 'down';
}

const FLAT_BELOW = 0.03;

/** Against the period before, which was as long. */
export function delta(now: number | null | undefined, before: number | null | undefined): Change {
  if (!now && !before) return { text: 'nothing in either period', dir: 'none' };
  if (!before) return { text: 'new — none the period before', dir: 'new' };
  const change = ((now ?? 0) - before) / before;
  if (Math.abs(change) < FLAT_BELOW) return { text: 'about the same as the period before', dir: 'flat' };
  const dir = change > 0 ? 'up' : 'down';
  return { text: `${dir} ${roundHalfUp(Math.abs(change) * 100)}% on the period before`, dir };
}
