// How long a choice or a file takes to arrive.
import { fmtInt, roundHalfUp } from '../../sheet/numbers.ts';

/** "45 s", "2 min", "1 h 30 min", "3 days"; a dash when nobody knows. */
export function fmtDuration(ms: number | null | undefined): string {
  if (typeof ms !== 'number' || !Number.isFinite(ms)) return '—';
  const seconds = roundHalfUp(ms / 1000);
  if (seconds < 60) return `${seconds} s`;
  const minutes = roundHalfUp(seconds / 60);
  if (minutes < 60) return `${minutes} min`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return minutes % 60 === 0 ? `${hours} h` : `${hours} h ${minutes % 60} min`;
  const days = roundHalfUp(hours / 24);
  return days === 1 ? '1 day' : `${fmtInt(days)} days`;
}
