/** Months of one language that are people in the others: "photos of Marta". They say neither a time nor a language. */
export const MONTH_NAMES_OF_PEOPLE: ReadonlySet<string> = new Set(
  'marta maja marca marc marco mart augusta juna maia'.split(' '),
);
