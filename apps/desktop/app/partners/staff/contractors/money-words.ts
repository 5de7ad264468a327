/*
 * Turns a list of amounts into one text, a sum per currency, with a formatted zero when there are
 * none.
 */
import { type Money, sumByCurrency } from '#shared/service/partners/sums.ts';
import { fmtMoney } from '../../../admin/kit/numbers.ts';

/** "$30.00", and "$30.00 + 5.00 EUR" for several currencies. */
export function moneyWords(amounts: readonly Money[]): string {
  const sums = sumByCurrency(amounts).map(({ cents, currency }) => fmtMoney(cents, currency));
  return sums.join(' + ') || fmtMoney(0);
}
