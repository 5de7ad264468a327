// Spans of time, and how a count has changed from one to the next.
import { fixed, fmtInt, roundHalfUp } from '../../sheet/numbers.ts';

/** "12 sec", "45 min", "1.5 h", "3 days"; a dash when nobody knows. */
export function duration(minutes: number | null | undefined): string {
  if (typeof minutes !== 'number' || !Number.isFinite(minutes)) return '—';
  if (minutes < 1) return `${Math.max(1, roundHalfUp(minutes * 60))} sec`;
  if (minutes < 60) return `${roundHalfUp(minutes)} min`;
  const hours = minutes / 60;
  return hours < 48 ? `${short(hours)} h` : `${short(hours / 24)} days`;
}

/** One decimal below 10, unless it is a 0. */
const short = (value: number): string =>
  value < 10 ? fixed(value, 1).replace(/\.0$/, '') : fmtInt(roundHalfUp(value));

export interface Change {
  text: string;
  dir: 'up' | 'down' | 'flat';
}

/** Against the period before, which was as long. */
export function change(now: number, before: number | null | undefined, days: number): Change {
  if (!before)
    return now > 0
      ? { text: 'none the period before', dir: 'up' }
      : { text: 'none the period before either', dir: 'flat' };
  const percent = roundHalfUp((Math.abs(now - before) / before) * 100);
  if (percent === 0) return { text: `the same as the ${days} days before`, dir: 'flat' };
  const dir = now > before ? 'up' : 'down';
  return { text: `${dir} ${percent}% on the ${days} days before`, dir };
}
