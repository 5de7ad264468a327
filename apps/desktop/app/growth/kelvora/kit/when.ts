// Days, as the console writes them.
import { formatFor } from '../../../core/words/dates.ts';

/** "Mar 12", with its year when that is another one. "—" for what is no time. */
export function shortDate(time: string, now = new Date()): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '—';
  const year = date.getFullYear() === now.getFullYear() ? undefined : 'numeric';
  return formatFor(Intl.DateTimeFormat, 'en', { day: 'numeric', month: 'short', year }).format(date);
}

/** How many midnights have passed since then; 0 for what is ahead, or no time. */
export function daysSince(time: string, now = new Date()): number {
  const day = (date: Date): number => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return Math.max(0, (day(now) - day(new Date(time))) / 86_400_000 || 0);
}
