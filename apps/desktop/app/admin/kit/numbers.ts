// Figures as the staff's screens write them.
import { formatFor } from '../../core/words/dates.ts';
import { detectLocale } from '../../core/words/translate.ts';

const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

/** An amount in cents: "$1,234.50", "-$0.05", and "5.00 EUR" in every currency but the dollar. */
export function fmtMoney(cents: number, currency = 'USD'): string {
  const digits = formatFor(Intl.NumberFormat, detectLocale(), TWO_DECIMALS).format(Math.abs(cents) / 100);
  const [before, after] = currency === 'USD' ? ['$', ''] : ['', currency && ` ${currency}`];
  return `${cents < 0 ? '-' : ''}${before}${digits}${after}`;
}
