// The same thing counts the same whichever way it is counted, for each range and kind of people.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import type { World } from '../../../serving/area.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { chatBuildsIn } from './chat-builds.ts';
import { byCountry, byDay, inRange, percentile } from './counted.ts';
import { generationsIn, madeIn } from './generations.ts';
import { costOfGenerations, microsOf, spentByPerson, spentInAll } from './money.ts';
import { questionOf } from './question.ts';
import { cameBack, daysThere } from './returns.ts';
import { signUpsIn } from './sign-ups.ts';
import { weeksBetween } from './weeks.ts';
import { windowOf } from './window.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-measures-'));
const people = new People(join(folder, 'people.json'));
const world = { people, workspaces: [], options: { folder } } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true }));

/** A Tuesday. */
const now = Date.UTC(2026, 10, 17, 12);

// The range, the kind of people and the country vary, as each of them is a filter that two ways of
// counting could apply differently.
test.each([
  [7, 'real', null],
  [30, 'real', null],
  [30, 'everyone', null],
  [30, 'everyone', 'BR'],
] as const)('%i days, %s, country %s', (days, who, country) => {
  const question = questionOf(world, { days, people: who, country, now });
  const { history, since, isCounted, whoIs } = question;

  // Counted from the accounts themselves, while signUpsIn has to reach the same number by its own
  // way.
  const accounts = history.people.filter((one) => one.signedUpAt >= since && isCounted(whoIs(one.id)));
  expect(signUpsIn(question)).toHaveLength(accounts.length);

  const builds = chatBuildsIn(question);
  expect(builds.runs.length).toBeGreaterThan(0);
  // A message answered with a page and a create run entered by chat are one event kept in two
  // lists, so their numbers must agree.
  expect(inRange(question, history.turns).filter(({ made }) => made === 'page')).toHaveLength(
    builds.runs.length,
  );
  // Builds that were handed over reappear as generations with the door "chat". One can't be
  // completed without having been handed over, hence the limit below.
  expect(generationsIn(question).filter(({ door }) => door === 'chat')).toHaveLength(builds.handed);
  expect(builds.completed).toBeLessThanOrEqual(builds.handed);

  const made = madeIn(question);
  const calls = history.aiCalls(since).filter(({ person }) => isCounted(whoIs(person)));
  const { micros } = spentInAll(question);
  // Each call is converted before it is added, not the sum at the end, because toBe allows no
  // difference at all.
  expect(micros).toBe(calls.reduce((sum, { costUsd }) => sum + microsOf(costUsd), 0));
  const ofMade = new Set(made.map(({ id }) => id));
  // Calls that belong to no generation are part of spentInAll but of no generation's cost, so they
  // are left out for this comparison.
  const spentOnMade = calls.filter(({ generation }) => generation !== null && ofMade.has(generation));
  const costOf = costOfGenerations(question);
  expect(made.reduce((sum, one) => sum + costOf(one), 0)).toBe(
    spentOnMade.reduce((sum, { costUsd }) => sum + microsOf(costUsd), 0),
  );

  const sum = (rows: readonly { n: number }[]): number => rows.reduce((total, { n }) => total + n, 0);
  const countOf = (those: readonly unknown[]) => ({ n: those.length });
  expect(sum(byCountry(made, countOf))).toBe(made.length);
  // byDay silently drops an event outside its days. That the sum equals made.length shows that
  // none was lost, and the length shows that empty days are kept.
  const perDay = byDay(question, made);
  expect([perDay.length, sum(perDay.map(({ events }) => countOf(events)))]).toEqual([days, made.length]);
});

test('the list of countries has all of them, whichever is chosen, and a row for people without one', () => {
  const question = questionOf(world, { days: 30, country: 'BR', now });
  // Asks anywhere, since the question itself would leave just the row of BR. That row must equal
  // what the narrowed question counts.
  const rows = byCountry(madeIn(question.anywhere), (those) => ({ made: those.length }));
  expect(rows.find(({ country }) => country === 'BR')?.made).toBe(madeIn(question).length);
  expect(rows.map(({ country }) => country)).toContain('?');
});

test('the period before is exactly as long, and weeks begin on Mondays', () => {
  // The running day is one of the seven: from 17 November back to the midnight that begins the
  // 11th.
  const { since, until, previousSince } = windowOf(7, now);
  expect(new Date(since).toISOString()).toBe('2026-11-11T00:00:00.000Z');
  expect(since - previousSince).toBe(until - since);
  // Eight days before is Monday the 9th at noon, so its week begins that same day, and the running
  // one on the 16th.
  const weeks = weeksBetween(now - 8 * DAY_MS, now);
  expect(weeks.map((week) => new Date(week).toISOString().slice(0, 10))).toEqual(['2026-11-09', '2026-11-16']);
  // Half of four values is rank 2, which is the value 2 once they are sorted. Without values there
  // is null, and a single value is every percentile.
  expect([percentile([3, 1, 2, 4], 50), percentile([], 50), percentile([5], 99)]).toEqual([2, null, 5]);
});

test('only who has had the time to come back is judged, and by the day that fell into the range', () => {
  const question = questionOf(world, { days: 7, now });
  const began = (daysAgo: number, person: string) => ({ person, at: now - daysAgo * DAY_MS });
  // Days are whole numbers since 1970. "back" was there yesterday, 7 days after beginning 8 days
  // ago; "early" was there just one day after, which is not the day asked for.
  const days = new Map([
    ['back', new Set([Math.floor(now / DAY_MS) - 1])],
    ['early', new Set([Math.floor(now / DAY_MS) - 7])],
  ]);
  // The seventh day of "too soon" is today and not over, and that of "too long ago" was 8 days
  // ago, before the range. Only the first two are judged.
  const beginnings = [began(8, 'back'), began(8, 'early'), began(7, 'too soon'), began(15, 'too long ago')];
  expect(cameBack(question, beginnings, days, [7, 7])).toEqual({ eligible: 2, returned: 1 });
  expect(daysThere(question, question.since).size).toBeGreaterThan(50);
});

test('who the AI was asked by adds up to all of it', () => {
  const question = questionOf(world, { days: 7, people: 'everyone', now });
  // Adds up the calls of all rows, so that a call which spentByPerson gives to nobody would be
  // missed here.
  const sum = [...spentByPerson(question).values()].reduce((total, { calls }) => total + calls, 0);
  expect(sum).toBe(spentInAll(question).calls);
});
