import type { FindRow } from '../records/find-row.ts';
import { type Facet, facetValue } from './facets.ts';

/** What a person has answered to a narrowing question. */
export interface FacetAnswer {
  facet: Facet;
  source: 'derived' | 'engine';
  option: { id: string; refs: readonly string[] };
}

/** The rows that fit all answers, then those that may. */
export function narrowRows<T extends FindRow>(
  rows: readonly T[],
  answers: readonly FacetAnswer[],
  now: number,
): T[] {
  const sure: T[] = [];
  const maybe: T[] = [];
  const chosen = answers.map(({ option }) => new Set(option.refs));
  for (const row of rows) {
    let isSure = true;
    const fits = answers.every(({ facet, source, option }, at) => {
      if (chosen[at]!.has(row.ref)) return true;
      if (source === 'engine') return false;
      const value = facetValue(row, facet, now);
      if (value === null) isSure = false;
      return value === null || value === option.id;
    });
    if (fits) (isSure ? sure : maybe).push(row);
  }
  return [...sure, ...maybe];
}
