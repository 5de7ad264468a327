// Counts by day and country, as the charts of a section draw them.
import type { CountryCount } from '#shared/service/admin/analytics/window.ts';
import { UNKNOWN_COUNTRIES } from './names.ts';

export interface CountRow {
  day: Date | string;
  country?: string | null;
  count: number;
}

export interface MixDay {
  /** As ISO has it, in UTC. */
  dayKey: string;
  total: number;
  /** The largest first. */
  countries: CountryCount[];
}

export interface MixSegment {
  /** A country's code, or "other". */
  key: string;
  colour: string;
  count: number;
  /** Of the day's total, from 0 to 1. */
  share: number;
}

/** Answers `OTHER_COLOUR` for a country that has no colour of its own. */
export type ColourOf = (country: string) => string;

export const OTHER_COLOUR = 'var(--ds-ink-3)';

/** A section's colours for the countries that matter most to it. */
export const hasOwnColour = (country: string, colourOf: ColourOf, other: string = OTHER_COLOUR): boolean =>
  !UNKNOWN_COUNTRIES.has(country) && colourOf(country) !== other;

type Rows = readonly (CountRow | null | undefined)[];

/** The days in order of time. */
export function pivotDayCountry(rows: Rows): MixDay[] {
  const byDay = Map.groupBy(counted(rows), ({ day }) => dayKeyOf(day));
  return [...byDay.keys()].sort().map((dayKey) => {
    const countries = byCountry(byDay.get(dayKey)!);
    return { dayKey, countries, total: sumOf(countries) };
  });
}

/** Of all days together, the largest first. */
export const windowTotals = (rows: Rows): CountryCount[] => byCountry(counted(rows));

/** Countries without a colour are one segment, the last. */
export function mixSegments(day: MixDay, colourOf: ColourOf, other: string = OTHER_COLOUR): MixSegment[] {
  if (day.total === 0) return [];
  const segment = (key: string, colour: string, count: number): MixSegment => {
    return { key, colour, count, share: count / day.total };
  };
  const isOwn = ({ country }: CountryCount): boolean => hasOwnColour(country, colourOf, other);
  const own = day.countries.filter(isOwn);
  const rest = sumOf(day.countries) - sumOf(own);
  const segments = own.map(({ country, count }) => segment(country, colourOf(country), count));
  return rest > 0 ? [...segments, segment('other', other, rest)] : segments;
}

export const sumOf = (counts: readonly { count: number }[]): number =>
  counts.reduce((sum, { count }) => sum + count, 0);

const counted = (rows: Rows): CountRow[] =>
  rows.filter((row): row is CountRow => !!row && Number.isFinite(row.count) && row.count > 0);

function byCountry(rows: readonly CountRow[]): CountryCount[] {
  const counts = new Map<string, number>();
  for (const { country, count } of rows) counts.set(country || '?', (counts.get(country || '?') ?? 0) + count);
  return [...counts]
    .map(([country, count]) => ({ country, count }))
    .sort((a, b) => b.count - a.count || (a.country < b.country ? -1 : 1));
}

function dayKeyOf(day: Date | string): string {
  const date = new Date(day);
  return Number.isNaN(date.getTime()) ? String(day) : date.toISOString().slice(0, 10);
}
