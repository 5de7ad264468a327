// Figures as the staff's screens write them.
import { formatFor } from '../../core/words/dates.ts';
import { detectLocale } from '../../core/words/translate.ts';

const PLAIN = {};
const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

/** An amount in cents: "$1,234.50", "-$0.05", and "5.00 EUR" in every currency but the dollar. */
export function fmtMoney(cents: number, currency = 'USD'): string {
  const digits = formatFor(Intl.NumberFormat, detectLocale(), TWO_DECIMALS).format(Math.abs(cents) / 100);
  const [before, after] = currency === 'USD' ? ['$', ''] : ['', currency && ` ${currency}`];
  return `${cents < 0 ? '-' : ''}${before}${digits}${after}`;
}

/** "1,234.5", in the person's own way. */
export function fmtNum(value: number): string {
  return formatFor(Intl.NumberFormat, detectLocale(), PLAIN).format(value);
}

const DAY_MS = 86_400_000;

/** In whole days: "today", "yesterday", "3d ago", "in 2d". A dash for what is no date. */
export function ago(date: Date | string | null | undefined): string {
  const days = Math.round((Date.now() - (date ? new Date(date).getTime() : Number.NaN)) / DAY_MS);
  if (Number.isNaN(days)) return '—';
  if (days < -1) return `in ${-days}d`;
  return days > 1 ? `${days}d ago` : ['tomorrow', 'today', 'yesterday'][days + 1]!;
}

/** "40s", "5m", "3h", "2d" */
export function shortAge(seconds: number): string {
  if (seconds < 60) return `${Math.floor(seconds)}s`;
  if (seconds < 3600) return `${Math.floor(seconds / 60)}m`;
  return seconds < 86_400 ? `${Math.floor(seconds / 3600)}h` : `${Math.floor(seconds / 86_400)}d`;
}
