// Amounts as partners read them, in their own language.
import type { Money } from '#shared/service/partners/sums.ts';
import { formatFor } from '../../core/words/dates.ts';
import { detectLocale } from '../../core/words/translate.ts';

export function moneyText({ cents, currency }: Money): string {
  try {
    return formatFor(Intl.NumberFormat, detectLocale(), { style: 'currency', currency }).format(cents / 100);
  } catch {
    return `${(cents / 100).toFixed(2)} ${currency}`;
  }
}

/** A line for each currency; one of nothing where there is none. */
export function sumLines(sums: readonly Money[]): string[] {
  return (sums.length > 0 ? sums : [{ cents: 0, currency: 'USD' }]).map(moneyText);
}
