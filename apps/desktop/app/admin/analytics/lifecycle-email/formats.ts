// Figures and times of mails, in the viewer's own way.
import { formatDateTime } from '../../../core/words/dates.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import { fmtNum } from '../../kit/numbers.ts';
import { fixed, roundHalfUp } from '../sheet/numbers.ts';

/**
 * A span of 24 hours, so ages are counted by time gone by and not by dates on the calendar.
 */
const DAY_MS = 86_400_000;

/**
 * Only a missing count becomes a dash; 0 is a count like others.
 */
export const num = (count: number | null | undefined): string =>
  typeof count === 'number' ? fmtNum(count) : '—';

/** A fraction: 0.123 is "12.3%". */
export const rate = (fraction: number | null | undefined): string =>
  typeof fraction === 'number' ? `${fixed(fraction * 100, 1)}%` : '—';

/**
 * A whole of 0 gives a dash instead of a division by zero; 1 of 4 is "25%".
 */
export const wholePct = (part: number, whole: number): string =>
  whole > 0 ? `${roundHalfUp((part / whole) * 100)}%` : '—';

export const pct = (part: number, whole: number): string => rate(whole > 0 ? part / whole : null);

export const when = (time: string | null): string => (time ? formatDateTime(time, detectLocale()) : '—');

/** In whole days that are over. */
export function ago(time: string | null, now = Date.now()): string {
  if (!time) return 'never';
  // 47 hours are one whole day, so "yesterday"; 48 are "2d ago". A time slightly ahead of this
  // clock comes out negative and counts as today.
  const days = Math.floor((now - Date.parse(time)) / DAY_MS);
  if (days <= 0) return 'today';
  return days === 1 ? 'yesterday' : `${days}d ago`;
}
