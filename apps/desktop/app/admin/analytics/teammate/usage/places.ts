// Where people come from who look at the teammate, begin with it and stay.
import type { PlaceRow, TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import type { Sorted } from '../../../../core/kit/table/sort-arrow.tsx';
import { flaggedName, isRegionCode } from '../../../countries/names.ts';
import { plural, roundHalfUp, shortDay } from '../../sheet/numbers.ts';

/**
 * The order is that of the table's headings, and the names are what a sort token may hold. Three
 * of them, 'devices', 'people' and 'cameBack', are not fields of PlaceRow, so value() has to
 * translate them.
 */
export const PLACE_COLUMNS = ['visitors', 'downloads', 'started', 'devices', 'people', 'cameBack'] as const;
export type PlaceColumn = (typeof PLACE_COLUMNS)[number];

export interface PlaceSort {
  column: PlaceColumn;
  direction: NonNullable<Sorted>;
}

export const isUnknownCountry = (country: string): boolean => !isRegionCode(country);

export const placeLabel = (country: string): string =>
  isUnknownCountry(country) ? 'No country on record' : flaggedName(country);

/** What a row is sorted by. Where nobody can be judged yet is below those where nobody has come back. */
export function value(row: PlaceRow, column: PlaceColumn): number {
  // A share is never below 0, so -1 puts a country with nobody to judge under one where 0 of 3
  // came back.
  if (column === 'cameBack') return row.week1Of > 0 ? (row.week1 ?? 0) : -1;
  if (column === 'devices') return row.devices7d;
  return column === 'people' ? row.active7d : row[column];
}

/** Such as "started", or "started-up" for the fewest first. */
export function parsePlaceSort(token: string | null): PlaceSort {
  const [name, way] = (token ?? '').split('-');
  // Looking the name up in the list, not as a key of an object, means a word such as "constructor"
  // finds nothing. An unknown name falls back to visitors, most first, even if it ends in "-up".
  const column = PLACE_COLUMNS.find((one) => one === name);
  return { column: column ?? 'visitors', direction: column && way === 'up' ? 'asc' : 'desc' };
}

/** A column's first press has the most first, the second turns it round. */
export function nextSort(token: string | null, pressed: PlaceColumn): string {
  // From no token, which reads as visitors with the most first, pressing visitors gives
  // "visitors-up", and pressing it again gives "visitors".
  const { column, direction } = parsePlaceSort(token);
  return column === pressed && direction === 'desc' ? `${pressed}-up` : pressed;
}

/**
 * The row without a country is taken out before sorting, so that its place does not depend on the
 * column. filter makes a new array, which is why sorting in place leaves the caller's list as it
 * was. The sign turns only the chosen column round: ties still go by most visitors, then by
 * country code, in both directions.
 */
export function sortPlaces(
  places: readonly PlaceRow[],
  token: string | null,
): { known: PlaceRow[]; unknown: PlaceRow | null } {
  const { column, direction } = parsePlaceSort(token);
  const sign = direction === 'asc' ? 1 : -1;
  const known = places
    .filter(({ country }) => !isUnknownCountry(country))
    .sort(
      (a, b) =>
        sign * (value(a, column) - value(b, column)) ||
        b.visitors - a.visitors ||
        a.country.localeCompare(b.country),
    );
  return { known, unknown: places.find(({ country }) => isUnknownCountry(country)) ?? null };
}

export interface PlaceTotals
  extends Pick<PlaceRow, 'visitors' | 'downloads' | 'started' | 'devices7d' | 'active7d'> {
  /** So many came back in week 1, of those who can be judged. */
  kept: number;
  /**
   * The sum of week1Of, and so what `kept` has to be divided by.
   */
  of: number;
}

/**
 * Adds up all the rows, the one without a country too. Week 1 arrives as a share, so it is turned
 * back into people before adding: 1/3 of 3 is 1. Rounding each row takes away what floating point
 * leaves over, and a null share counts as 0.
 */
export function placeTotals(places: readonly PlaceRow[]): PlaceTotals {
  const sum = (of: (row: PlaceRow) => number): number => places.reduce((total, row) => total + of(row), 0);
  return {
    visitors: sum(({ visitors }) => visitors),
    downloads: sum(({ downloads }) => downloads),
    started: sum(({ started }) => started),
    devices7d: sum(({ devices7d }) => devices7d),
    active7d: sum(({ active7d }) => active7d),
    kept: sum(({ week1, week1Of }) => roundHalfUp((week1 ?? 0) * week1Of)),
    of: sum(({ week1Of }) => week1Of),
  };
}

export function filterPeopleLine(places: readonly PlaceRow[]): string {
  const line =
    "People go by their account's country, else where they first signed in from; visits and clicks by where the request came from.";
  // No such row, or one with 0 accounts, leaves just the general sentence.
  const without = places.find(({ country }) => isUnknownCountry(country))?.accounts ?? 0;
  if (without === 0) return line;
  const [has, is] = without === 1 ? ['has', 'is'] : ['have', 'are'];
  return `${line} ${plural(without, 'person', 'people')} ${has} no country on record and ${is} in no country.`;
}

/**
 * Also compared with === below to tell this note from a "since" note, so both uses must share the
 * constant.
 */
const NOT_COLLECTED = 'not collected yet';

/** Null when the whole range was counted. */
function recordedNote(since: string | null, window: TeammateUsage['window']): string | null {
  if (since === null) return NOT_COLLECTED;
  // Counting that began at or before the start of the window covers all of it, so there is nothing
  // to note. A bare date is read as midnight UTC, so one equal to a window that starts at that
  // midnight gives null.
  return Date.parse(since) <= Date.parse(window.since) ? null : `since ${shortDay(since)}`;
}

/**
 * Two equal notes become one phrase, "visitors and download clicks are …"; two different ones are
 * joined with "and". If only one figure has a note, the other is not mentioned.
 */
export function notCollectedLine({ growth, window }: Pick<TeammateUsage, 'growth' | 'window'>): string | null {
  const words = (note: string): string => (note === NOT_COLLECTED ? note : `counted ${note}`);
  const visitors = recordedNote(growth.recorded.visitors, window);
  const clicks = recordedNote(growth.recorded.downloads, window);
  if (!visitors && !clicks) return null;
  const said = [
    visitors && visitors !== clicks && `visitors are ${words(visitors)}`,
    clicks && `${visitors === clicks ? 'visitors and ' : ''}download clicks are ${words(clicks)}`,
  ].filter(Boolean);
  const line = said.join(' and ');
  // The first letter is there to take: past the null check at least one note exists, and when both
  // are equal the clicks phrase speaks for both.
  return `${line[0]!.toUpperCase()}${line.slice(1)}. Days before that were not collected, so they are not zeros.`;
}
