// What the figures about the desktop program say.

import type { TrendSeries } from '../../charts/multi-series-trend.tsx';
import { CHART_C } from '../../charts/palette.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { fmtInt, roundHalfUp } from '../sheet/numbers.ts';

/** Of the countries that are named, the largest first. */
export const COUNTRY_COLORS = SERIES_COLORS;
/** Has the counts without a country on record. */
export const NO_COUNTRY = '?';
/** The series of all countries that aren't named. */
export const OTHER = 'other';

/** A share of so few says nothing: the difference itself is shown. */
const MIN_FOR_SHARE = 20;

/** One value for each bucket, which is a map from a country's code to its count. */
export function countrySeries(
  buckets: readonly Readonly<Record<string, number>>[],
  nameOf: (country: string) => string,
  named = COUNTRY_COLORS.length,
): TrendSeries[] {
  const sums = new Map<string, number>();
  for (const bucket of buckets)
    for (const [country, count] of Object.entries(bucket)) sums.set(country, (sums.get(country) ?? 0) + count);
  const known = [...sums]
    .filter(([country, sum]) => country !== NO_COUNTRY && sum > 0)
    .sort(([a, sumA], [b, sumB]) => sumB - sumA || a.localeCompare(b))
    .map(([country]) => country);
  const valuesOf = (countries: readonly string[]): number[] =>
    buckets.map((bucket) => countries.reduce((sum, country) => sum + countIn(bucket, country), 0));
  const series = known.slice(0, named).map((country, index) => ({
    key: country,
    label: nameOf(country),
    color: COUNTRY_COLORS[index % COUNTRY_COLORS.length]!,
    values: valuesOf([country]),
  }));
  const others = known.slice(named);
  if (others.length > 0)
    series.push({ key: OTHER, label: 'Other', color: CHART_C.border, values: valuesOf(others) });
  if ((sums.get(NO_COUNTRY) ?? 0) > 0)
    series.push({
      key: NO_COUNTRY,
      label: 'Not recorded',
      color: CHART_C.faint,
      values: valuesOf([NO_COUNTRY]),
    });
  return series;
}

const countIn = (bucket: Readonly<Record<string, number>>, country: string): number =>
  Object.hasOwn(bucket, country) ? bucket[country]! : 0;

/** "+50% vs the 30 days before"; null when there is nothing to compare. */
export function changeVsPrev(
  now: number | null | undefined,
  before: number | null | undefined,
  days: number,
): string | null {
  const span = `the ${days} days before`;
  const [current, previous] = [now ?? 0, before ?? 0];
  if (!current && !previous) return null;
  if (!previous) return `all new vs ${span}`;
  if (current === previous) return `same as ${span}`;
  const difference = Math.abs(current - previous);
  const sign = current > previous ? '+' : '−';
  const size = previous < MIN_FOR_SHARE ? fmtInt(difference) : `${roundHalfUp((difference / previous) * 100)}%`;
  return `${sign}${size} vs ${span}`;
}
