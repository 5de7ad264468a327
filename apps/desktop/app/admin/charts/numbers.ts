// Figures as the charts write them, the same for everybody who looks.

const EXACT = new Intl.NumberFormat('en-US');
const SHORT = new Intl.NumberFormat('en-US', { notation: 'compact', maximumFractionDigits: 1 });

/** "12,480" */
export const fmtExact = (count: number): string => EXACT.format(count);

/** "980", "12.5K" */
export const fmt = (count: number): string => (Math.abs(count) < 10_000 ? EXACT : SHORT).format(count);

/** "34%", "<1%" for what is less but not nothing, and a dash where there is no whole. */
export function pct(part: number, whole: number): string {
  if (!(whole > 0)) return '—';
  const share = (part / whole) * 100;
  return share > 0 && share < 1 ? '<1%' : `${Math.round(share)}%`;
}

/** How much of a track is filled, from 0 to 100. */
export function trackPct(value: number, max: number): number {
  return max > 0 && value > 0 ? Math.min(100, (value / max) * 100) : 0;
}

/** The top of a scale that has room for all of them; never 0. */
export function topOf(values: readonly number[], given?: number): number {
  const most = given ?? values.reduce((top, value) => Math.max(top, value), 0);
  return most > 0 ? most : 1;
}
