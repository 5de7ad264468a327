// Numbers that go up or down by the same step, as people begin them to have them continued: 10, 20, 30.

export interface NumberSeries {
  first: number;
  step: number;
  /** So many digits behind the point belong to every member. */
  decimals: number;
}

/** Null for fewer than two texts, for a text that is no plain number and for steps of different size. */
export function seriesOf(texts: readonly string[]): NumberSeries | null {
  const plain = texts.map((text) => text.trim());
  if (plain.length < 2 || !plain.every((text) => PLAIN_NUMBER.test(text))) return null;
  const decimals = Math.max(...plain.map((text) => text.split('.')[1]?.length ?? 0));
  const values = plain.map(Number);
  // Adding zero makes a plain one of "-0".
  const steps = values.slice(1).map((value, at) => Number((value - values[at]!).toFixed(decimals)) + 0);
  return steps.every((step) => step === steps[0]) ? { first: values[0]!, step: steps[0]!, decimals } : null;
}

const PLAIN_NUMBER = /^[+-]?\d+(?:\.\d+)?$/;
