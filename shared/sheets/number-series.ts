// Numbers that go up or down by the same step, as people begin them to have them continued: 10, 20, 30.

export interface NumberSeries {
  first: number;
  step: number;
  /** So many digits behind the point belong to every member. */
  decimals: number;
  /** How many stand before it at least, in "007". */
  digits?: number;
  /** All are written with a plus, as telephone numbers are. */
  hasPlus?: boolean;
}

/**
 * Null for fewer than two texts, for a text that is no plain number or too long to be counted on, and for steps of different size.
 */
export function seriesOf(texts: readonly string[]): NumberSeries | null {
  const plain = texts.map((text) => text.trim());
  if (plain.length < 2 || !plain.every((text) => PLAIN_NUMBER.test(text))) return null;
  if (plain.some((text) => text.replace(/\D/g, '').length > MOST_DIGITS)) return null;
  const decimals = Math.max(...plain.map((text) => text.split('.')[1]?.length ?? 0));
  const values = plain.map(Number);
  // Adding zero makes a plain one of "-0".
  const steps = values.slice(1).map((value, at) => Number((value - values[at]!).toFixed(decimals)) + 0);
  if (!steps.every((step) => step === steps[0])) return null;
  const series: NumberSeries = { first: values[0]!, step: steps[0]!, decimals };
  if (plain.some((text) => /^[+-]?0\d/.test(text)))
    series.digits = Math.max(...plain.map((text) => /\d+/.exec(text)![0].length));
  if (plain.every((text) => text.startsWith('+'))) series.hasPlus = true;
  return series;
}

/** Written as the others are; the first one is at 0. */
export function memberOf({ first, step, decimals, digits = 0, hasPlus }: NumberSeries, at: number): string {
  const number = first + step * at;
  const [whole, ...behind] = Math.abs(number).toFixed(decimals).split('.');
  const sign = number < 0 ? '-' : hasPlus ? '+' : '';
  return sign + [whole!.padStart(digits, '0'), ...behind].join('.');
}

/** A number keeps no more. */
const MOST_DIGITS = 15;

const PLAIN_NUMBER = /^[+-]?\d+(?:\.\d+)?$/;
