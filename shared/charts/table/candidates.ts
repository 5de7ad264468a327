// The charts that a table offers, best first, each with the reason that people are told.
import type { ChartColumn, ChartProfile, ChartSpec } from './chart-types.ts';
import { aggregateFor } from './profile.ts';

/** The first one is the default. One of kind "none" stands alone, and says why nothing can be plotted. */
export function candidates(profile: ChartProfile): ChartSpec[] {
  const { time, categories, measures, rowCount } = profile;
  const x = time[0] ?? categories[0];
  if (!rowCount) return [nothing('the table has no rows yet')];
  if (!measures.length) return [nothing('no column holds numbers')];
  if (!x) return [nothing('no column names the rows')];
  const found = measures.flatMap((y, at) =>
    (x.role === 'time' ? overTime(x, y, categories) : byCategory(x, y)).map((spec) => ({
      ...spec,
      score: spec.score - at * 15,
    })),
  );
  const together = alike(measures);
  if (together.length > 1) found.push(...severalOf(x, together));
  return found.sort((a, b) => b.score - a.score);
}

const MOST_SERIES = 8;
const MOST_SLICES = 6;
/** From so many bars on, lying ones are easier to read. */
const MANY_BARS = 9;
const MOST_BARS = 24;

function nothing(why: string): ChartSpec {
  return { kind: 'none', score: 0, why, series: null, aggregate: null, format: null, limit: null };
}

function specOf(x: ChartColumn, y: ChartColumn): Omit<ChartSpec, 'kind' | 'score' | 'why'> {
  return {
    x,
    y,
    series: null,
    limit: null,
    aggregate: x.hasRepeats ? aggregateFor(y) : null,
    format: y.format,
  };
}

function overTime(x: ChartColumn, y: ChartColumn, categories: readonly ChartColumn[]): ChartSpec[] {
  const spec = specOf(x, y);
  const split = categories.find(({ distinct }) => distinct > 1 && distinct <= MOST_SERIES);
  const found: ChartSpec[] = [
    { ...spec, kind: 'line', score: 90, why: `a line shows how “${y.name}” goes up and down over time` },
    { ...spec, kind: 'bar', score: 78, why: `a bar for each period compares “${y.name}” from one to the next` },
    { ...spec, kind: 'area', score: 60, why: `an area shows how much “${y.name}” there is over time` },
    { ...spec, kind: 'bar-h', score: 30, why: `lying bars leave room for the names of ${x.distinct} periods` },
    ...ring(x, y, spec, 24),
  ];
  if (x.hasRepeats && split) {
    const why = `each period comes once for each ${split.name.toLowerCase()}, so each has a line of its own`;
    found.push({ ...spec, kind: 'line', score: 95, why, series: split, aggregate: null });
  }
  return found;
}

function byCategory(x: ChartColumn, y: ChartColumn): ChartSpec[] {
  const spec = specOf(x, y);
  const isMany = x.distinct >= MANY_BARS;
  const limit = x.distinct > MOST_BARS ? MOST_BARS : null;
  const detail = limit ? { detail: `only the ${limit} largest are shown` } : {};
  const found: ChartSpec[] = [
    {
      ...spec,
      ...detail,
      limit,
      kind: 'bar',
      score: isMany ? 74 : 84,
      why: `bars compare “${y.name}” side by side`,
    },
    {
      ...spec,
      ...detail,
      limit,
      kind: 'bar-h',
      score: isMany ? 86 : 72,
      why: `lying bars leave room for the names of ${x.distinct} rows`,
    },
  ];
  // Rates don't add up to a whole, and nobody compares more slices.
  const suitsRing = x.distinct > 1 && x.distinct <= MOST_SLICES && aggregateFor(y).fn === 'sum';
  const inOrder = `shows “${y.name}” in the order of the rows`;
  found.push(
    ...ring(x, y, spec, suitsRing ? 66 : 24),
    { ...spec, kind: 'line', score: 34, why: `a line ${inOrder}` },
    { ...spec, kind: 'area', score: 20, why: `an area ${inOrder}` },
  );
  return found;
}

function ring(
  x: ChartColumn,
  y: ChartColumn,
  spec: Omit<ChartSpec, 'kind' | 'score' | 'why'>,
  score: number,
): ChartSpec[] {
  const why = `a ring shows the share of each ${x.name.toLowerCase()}`;
  return y.hasNegatives ? [] : [{ ...spec, kind: 'pie', score, why }];
}

/** The first measures that can stand on one scale. */
function alike(measures: readonly ChartColumn[]): ChartColumn[] {
  return measures.filter(({ format }) => format === measures[0]!.format).slice(0, 4);
}

function severalOf(x: ChartColumn, measures: ChartColumn[]): ChartSpec[] {
  const spec = { ...specOf(x, measures[0]!), measures };
  const alike = `${measures.length} columns hold numbers of one kind, so they`;
  return [
    { ...spec, kind: 'bar-grouped', score: 64, why: `${alike} stand side by side` },
    { ...spec, kind: 'line', score: 32, why: `${alike} share one scale` },
    { ...spec, kind: 'area', score: 18, why: `${alike} share one scale` },
  ];
}
