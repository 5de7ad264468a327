// What counts of the events of the past, and how they are put together: by country, by day, by person.
import type { CountryCount } from '#shared/service/admin/analytics/window.ts';
import { DAY_MS, daysBetween } from '../../history/event-days.ts';
import type { Doer } from '../../history/product-events.ts';
import { countryOf, type Question, type Who } from './question.ts';

type Event = Who & { at: number };
type Events<One> = (since: number) => readonly One[];

/** `inRange(question, question.history.turns)`. Of visitors: `inRange(question, …, question.isVisitor)`. */
export function inRange<One extends Event>(
  { since, isCounted }: Question,
  events: Events<One>,
  counts = isCounted,
): One[] {
  return events(since).filter((one) => counts(one));
}

/** The same for the period before, which is as long. */
export function inPeriodBefore<One extends Event>(
  { previousSince, since, isCounted }: Question,
  events: Events<One>,
  counts = isCounted,
): One[] {
  return events(previousSince).filter((one) => one.at < since && counts(one));
}

/** Those who did it. What was kept without a name adds nobody. */
export function peopleOf(events: readonly { person: string | null }[]): Set<string> {
  const people = new Set<string>();
  for (const { person } of events) if (person !== null) people.add(person);
  return people;
}

/** A row for each country, and one for people without: together they are all. Ask `question.anywhere`. */
export function byCountry<One extends Pick<Doer, 'country'>, Row extends object>(
  events: readonly One[],
  rowOf: (events: One[]) => Row,
): ({ country: string } & Row)[] {
  return [...Map.groupBy(events, countryOf)].map(([country, those]) => ({ country, ...rowOf(those) }));
}

/** To choose one from, the largest first. Ask `question.anywhere`. */
export const countriesOf = (events: readonly Pick<Doer, 'country'>[]): CountryCount[] =>
  byCountry(events, ({ length }) => ({ count: length })).sort((a, b) => b.count - a.count);

/** Each day of the range, the oldest first, also those on which nothing happened. */
export function byDay<One extends { at: number }>(
  { since, until }: Pick<Question, 'since' | 'until'>,
  events: readonly One[],
): { day: string; events: One[] }[] {
  const days = daysBetween(since, until).map(({ date }) => ({ day: date, events: [] as One[] }));
  for (const event of events) days[Math.floor((event.at - since) / DAY_MS)]?.events.push(event);
  return days;
}

/** How many there are of each, the most first. Keys come from strangers: they are no names of fields. */
export function tally<One>(events: readonly One[], keyOf: (event: One) => string): [key: string, n: number][] {
  const counts = new Map<string, number>();
  for (const event of events) counts.set(keyOf(event), (counts.get(keyOf(event)) ?? 0) + 1);
  return [...counts].sort((a, b) => b[1] - a[1]);
}

/** By nearest rank: one of the values. Null when there are none. */
export function percentile(values: readonly number[], percent: number): number | null {
  const sorted = Float64Array.from(values).sort();
  return sorted[Math.max(0, Math.ceil((percent / 100) * sorted.length) - 1)] ?? null;
}

export const median = (values: readonly number[]): number | null => percentile(values, 50);
