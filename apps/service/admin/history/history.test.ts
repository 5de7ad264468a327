/*
 * Holds the invented past to what its readers rely on: that it stays the same as time goes on, and
 * that its lists agree with each other. The tests ask historyUntil for one fixed noon, and some
 * also for the noon after, then compare what comes back. The lists to go through are found on the
 * history itself, so a new one is tested without being named here. Shares and counts are checked
 * within bounds, the rest exactly.
 */
import { expect, test } from 'vitest';
import type { History } from './events.ts';
import { historyUntil } from './history.ts';

const HOUR_MS = 3600_000;
/** A Tuesday. */
const NOON = Date.UTC(2026, 10, 17, 12);
/**
 * Members that can't be called with a time have to be left out by name, or `history[kind](since)`
 * doesn't compile. runEvents is a function too, but takes the id of a run.
 */
type Kind = Exclude<keyof History, 'runEvents' | 'people' | 'untold' | 'releases' | 'teams'>;
const KINDS = Object.entries(historyUntil(NOON)).flatMap(([kind, events]) =>
  typeof events === 'function' && kind !== 'runEvents' ? (kind as Kind) : [],
);
/**
 * Troubles are spans without an `at`, so they are placed by when they begin.
 */
const timesOf = (history: History, kind: Kind, since: number) =>
  history[kind](since).map((event) => ('at' in event ? event.at : event.from));

test.each(KINDS)('midnight changes nothing of the %s that there were, and they are in order', (kind) => {
  const [before, after] = [historyUntil(NOON), historyUntil(NOON + 24 * HOUR_MS)];
  // This is six in the morning of the day before. The earlier history cuts the day of NOON at noon
  // while the later one has it whole, so both ways through `between` are compared.
  const since = NOON - 30 * HOUR_MS;
  const known = before[kind](since);
  const times = timesOf(after, kind, since);
  // Without this an empty list would pass, and `times[0]` below would be missing.
  expect(known.length).toBeGreaterThan(2);
  // The later history may only add at the end: whatever was known has to be its beginning, item by
  // item.
  expect(after[kind](since).slice(0, known.length)).toEqual(known);
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  expect([times[0]! >= since, timesOf(before, kind, since).at(-1)! <= NOON]).toEqual([true, true]);
});

test('nobody who has signed up is gone the next day', () => {
  const { people } = historyUntil(NOON);
  expect(historyUntil(NOON + 24 * HOUR_MS).people.slice(0, people.length)).toEqual(people);
  // Guests have no email, so their id stands in for it.
  expect(new Set(people.map(({ email, id }) => email ?? id)).size).toBe(people.length);
});

test.each(KINDS)('nobody does anything before they have signed up: %s', (kind) => {
  const history = historyUntil(NOON);
  const signedUpAt = new Map(history.people.map((person) => [person.id, person.signedUpAt]));
  const events = history[kind](NOON - 90 * 24 * HOUR_MS) as readonly { at: number; person?: string | null }[];
  // Written with `!` and `<=` on purpose: for a person who isn't in the map the comparison with
  // undefined is false, so they are reported too. A plain `>` would let them through.
  const early = events.filter(({ person, at }) => person && !(signedUpAt.get(person)! <= at));
  // Who comes by an ad signs up a little later, and is known by then.
  expect(kind === 'landings' ? [] : early).toEqual([]);
});

test('what several sheets count is the same, whichever events they count it by', () => {
  const since = NOON - 30 * 24 * HOUR_MS;
  const history = historyUntil(NOON);
  const { generations, createRuns, turns, attempts, people } = history;
  const inChat = createRuns(since).filter(({ entry }) => entry === 'chat');
  const idsOf = (events: readonly { generation: string | null }[]) =>
    events.flatMap((one) => one.generation ?? []);
  expect(turns(since).filter(({ made }) => made === 'page')).toHaveLength(inChat.length);
  // Both sides are sorted because only the set of ids matters, not the order in which each list
  // has them.
  expect(idsOf(inChat).sort()).toEqual(
    generations(since)
      .filter(({ door }) => door === 'chat')
      .map(({ id }) => id)
      .sort(),
  );
  const accounts = people.filter(({ kind, signedUpAt }) => kind !== 'guest' && signedUpAt >= since);
  const signups = attempts(since).filter(({ mode, isCompleted }) => mode === 'signup' && isCompleted);
  // Not sorted: sign-ups have to match the accounts in order as well, to the millisecond. Guests
  // have no account to sign up for.
  expect(signups.map(({ person, at }) => [person, at])).toEqual(
    accounts.map((one) => [one.id, one.signedUpAt]),
  );
});

test('a run is told from its beginning to its end, also after the day is over', () => {
  const { createRuns, runEvents } = historyUntil(NOON);
  const runs = createRuns(NOON - 24 * HOUR_MS);
  for (const { id, at, endedAt, outcome } of runs) {
    const events = runEvents(id)!;
    expect(events.map(({ seq }) => seq)).toEqual(events.map((_, index) => index + 1));
    expect(events.every((event) => event.at >= at && event.at <= NOON)).toBe(true);
    // A run that is still at work at noon has no end to tell of yet.
    if (endedAt! <= NOON) expect(events.find(({ type }) => type === 'end')?.kind).toBe(outcome);
  }
  // Looks like an id, but has no real date in it. The next one is a name that plain objects
  // inherit, which a careless lookup by key would find.
  expect(runEvents('run-2026-13-45-x')).toBeNull();
  expect(runEvents('constructor')).toBeNull();
});

test('a twentieth of what people make fails, most of it in troubles that can be told from other hours', () => {
  const { generations, troubles } = historyUntil(NOON);
  const since = NOON - 30 * 24 * HOUR_MS;
  const made = generations(since);
  const failed = made.filter(({ status }) => status === 'FAILED');
  expect(failed.length / made.length).toBeGreaterThan(0.04);
  expect(failed.length / made.length).toBeLessThan(0.06);
  // Failures without a trouble are grouped under undefined and left out; the biggest group comes
  // first.
  const [worst] = [...Map.groupBy(failed, ({ trouble }) => trouble)]
    .filter(([trouble]) => trouble)
    .sort(([, some], [, others]) => others.length - some.length);
  const { from, to } = troubles(since).find(({ id }) => id === worst![0])!;
  const meanwhile = made.filter(({ at }) => from <= at && at < to);
  // A long trouble fails about half of its runs, so 0.3 leaves room for chance.
  expect(worst![1].length / meanwhile.length).toBeGreaterThan(0.3);
});

test('what fails in a trouble names it, and in each half hour there is one to be seen', () => {
  const { troubles, requests, generations } = historyUntil(NOON);
  const since = NOON - 24 * HOUR_MS;
  // Begins an hour early, so that what fails right after `since` still finds a trouble that had
  // begun before it.
  const all = troubles(since - HOUR_MS);
  // Goes through 48 half hours, each of which must hold a whole trouble, from beginning to end.
  for (let from = since; from < NOON; from += HOUR_MS / 2)
    expect(all.some((one) => one.from >= from && one.to <= from + HOUR_MS / 2)).toBe(true);
  const failed = [...requests(since), ...generations(since)].filter(({ trouble }) => trouble);
  // Keeps the loop below from passing with next to nothing to check.
  expect(failed.length).toBeGreaterThan(100);
  for (const { trouble, at } of failed) {
    const { from, to } = all.find(({ id }) => id === trouble)!;
    expect([from <= at, at < to]).toEqual([true, true]);
  }
});
