// Most check digits are made of a sum in which each place has a weight of its own.

/** The sum of the leading digits, each times its weight. */
export function weighed(digits: string, weights: readonly number[]): number {
  return weights.reduce((sum, weight, at) => sum + Number(digits[at]) * weight, 0);
}
