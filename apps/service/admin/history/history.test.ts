import { expect, test } from 'vitest';
import type { History } from './events.ts';
import { historyUntil } from './history.ts';

const HOUR_MS = 3600_000;
/** A Tuesday. */
const NOON = Date.UTC(2026, 10, 17, 12);
const KINDS = ['troubles', 'visits', 'requests', 'generations', 'aiCalls'] as const;
const timesOf = (history: History, kind: (typeof KINDS)[number], since: number) =>
  history[kind](since).map((event) => ('at' in event ? event.at : event.from));

test.each(KINDS)('midnight changes nothing of the %s that there were, and they are in order', (kind) => {
  const [before, after] = [historyUntil(NOON), historyUntil(NOON + 24 * HOUR_MS)];
  const since = NOON - 30 * HOUR_MS;
  const known = before[kind](since);
  const times = timesOf(after, kind, since);
  expect(known.length).toBeGreaterThan(20);
  expect(after[kind](since).slice(0, known.length)).toEqual(known);
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  expect([times[0]! >= since, timesOf(before, kind, since).at(-1)! <= NOON]).toEqual([true, true]);
});

test('nobody who has signed up is gone the next day, and nobody does anything before', () => {
  const { people, visits } = historyUntil(NOON);
  expect(historyUntil(NOON + 24 * HOUR_MS).people.slice(0, people.length)).toEqual(people);
  expect(new Set(people.map(({ email, id }) => email ?? id)).size).toBe(people.length);
  const signedUpAt = new Map(people.map((person) => [person.id, person.signedUpAt]));
  expect(visits(0).filter(({ person, at }) => !(signedUpAt.get(person)! <= at))).toEqual([]);
});

test('what fails in a trouble names it, and in each half hour there is one to be seen', () => {
  const { troubles, requests, generations } = historyUntil(NOON);
  const since = NOON - 24 * HOUR_MS;
  const all = troubles(since - HOUR_MS);
  for (let from = since; from < NOON; from += HOUR_MS / 2)
    expect(all.some((one) => one.from >= from && one.to <= from + HOUR_MS / 2)).toBe(true);
  const failed = [...requests(since), ...generations(since)].filter(({ trouble }) => trouble);
  expect(failed.length).toBeGreaterThan(100);
  for (const { trouble, at } of failed) {
    const { from, to } = all.find(({ id }) => id === trouble)!;
    expect([from <= at, at < to]).toEqual([true, true]);
  }
});
