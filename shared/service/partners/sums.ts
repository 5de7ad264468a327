// Sums of money in whole cents. Currencies are never added up: a figure has a sum for each.

export interface Money {
  cents: number;
  currency: string;
}

/** One for each currency, in the order in which they first occur; none when there is nothing to add. */
export function sumByCurrency(amounts: Iterable<Money>): Money[] {
  const sums = new Map<string, number>();
  for (const { cents, currency } of amounts) sums.set(currency, (sums.get(currency) ?? 0) + cents);
  return [...sums].map(([currency, cents]) => ({ cents, currency }));
}
