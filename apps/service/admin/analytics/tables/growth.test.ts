// The figures of one sheet fit each other, and those of the measures that all sheets share.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import type { World } from '../../../serving/area.ts';
import { receivedOf } from '../../received/received.ts';
import { chatStats } from '../chat/chat-stats.ts';
import { growthOverview } from '../growth/growth-overview.ts';
import { chatBuildsIn } from '../measures/chat-builds.ts';
import { questionOf } from '../measures/question.ts';
import { signUpsIn } from '../measures/sign-ups.ts';
import { signInFlow } from '../sign-in-flow/sign-in-flow.ts';
import { visitorStats } from '../visitors/visitor-stats.ts';

/**
 * Works out the chat, sign-in, visitor and growth figures over one world in a temporary folder,
 * and checks totals against their own breakdowns and against the shared measures. Each test puts a
 * question with `questionOf` and hands it to the functions that it compares. Most questions end at
 * a fixed `now`; the test that takes in an event uses the clock instead. The world is shared, so
 * what one test records is there for those after it.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-growth-'));
const people = new People(join(folder, 'people.json'));
/**
 * The cast hides that this is a fraction of a World: a figure that reads another member of it gets
 * undefined.
 */
const world = { people, workspaces: [], options: { folder } } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Months count from zero, so 10 is November. Half past twelve lies inside an hour, which shows
 * below how a running hour is treated.
 */
const now = Date.UTC(2026, 10, 17, 12, 30);
const sum = (numbers: readonly number[]): number => numbers.reduce((all, n) => all + n, 0);

test.each([
  [7, 'real', null],
  [30, 'everyone', null],
  [30, 'real', 'BR'],
] as const)('chat over %i days, %s, country %s', (days, who, country) => {
  const question = questionOf(world, { days, people: who, country, now });
  const { headline, usage, uses, daily, hourly, byCountry, createFlow } = chatStats(question);
  const { chatters, turns, costUsd } = headline.current;
  expect(turns).toBeGreaterThan(0);
  expect(sum(daily.map((day) => day.turns))).toBe(turns);
  // A turn has one intent in one week; a turn counted under two would make this sum too large.
  expect(sum(uses.weekly.flatMap(({ intents }) => Object.values(intents)))).toBe(turns);
  expect(sum(uses.intents.map(({ mainPeople }) => mainPeople))).toBe(chatters);
  expect([usage.withPage, createFlow!.runs]).toEqual(Array(2).fill(chatBuildsIn(question).runs.length));

  // Nobody opens what was never made.
  const { chatted, gotSomething, opened, saved } = usage.funnel;
  const steps = [chatters, chatted, gotSomething, opened, saved];
  // Equal neighbours pass: 5, 5, 3, 3, 0 is in order, 5, 3, 4 is not. `toSorted` copies, so
  // `steps` is compared with its own sorted copy.
  expect(steps).toEqual(steps.toSorted((a, b) => b - a));

  const { eligible, returned } = headline.backToChat7;
  expect([eligible, returned]).toEqual([
    sum(uses.firstUses.map((use) => use.eligible)),
    sum(uses.firstUses.map((use) => use.returned)),
  ]);

  // The hours are 48 whatever `days` is, and the last is the one still running at 12:30.
  expect([hourly.length, hourly.at(-1)!.hour]).toEqual([48, '2026-11-17T12:00:00.000Z']);
  // `byCountry` lists other countries even when the question is about one, so the rows are
  // narrowed before they are summed. Without this the case of BR would add up too many turns.
  const rows = byCountry.filter((row) => country === null || row.country === country);
  expect(sum(rows.map((row) => row.turns))).toBe(turns);
  expect(sum(rows.map((row) => row.costUsd))).toBeCloseTo(costUsd, 6);
  expect(byCountry.length).toBeGreaterThan(1);
});

test('each finished attempt to sign up is an account, however attempts are told apart', () => {
  const question = questionOf(world, { days: 30, now });
  const { modes } = signInFlow(question);
  for (const { attempts, completed, groups, leftAt } of modes) {
    // Each way of grouping splits the same attempts, so each has to add up to the same two totals.
    for (const rows of Object.values(groups))
      expect([sum(rows.map((row) => row.attempts)), sum(rows.map((row) => row.completed))]).toEqual([
        attempts,
        completed,
      ]);
    expect(sum(Object.values(leftAt))).toBe(attempts - completed);
  }
  expect(modes.find(({ mode }) => mode === 'signup')!.completed).toBe(signUpsIn(question).length);

  const inBrazil = signInFlow(questionOf(world, { days: 30, country: 'BR', now })).modes;
  // A question about one country leaves the groups by country as they are for all. The lists are
  // compared by position, so the modes must keep their order, too.
  expect(inBrazil.map(({ groups }) => groups.country)).toEqual(modes.map(({ groups }) => groups.country));
});

test('whoever looks at the screen for signing up and leaves is an attempt, though nobody knows them', () => {
  const signUp = () => {
    // The range ends a second after the clock, so that an event taken in just now lies within it.
    const { modes } = signInFlow(questionOf(world, { days: 7, now: Date.now() + 1000 }));
    return modes.find(({ mode }) => mode === 'signup')!;
  };
  const before = signUp();
  const properties = { attempt: 'attempt-1', mode: 'signup', step: 'shown', entry: 'signup_page' };
  const visitor = { person: null, by: 'guest', country: null } as const;
  receivedOf(world).signIns.take({ name: 'auth_flow', surface: 'page', properties }, visitor, null);
  const after = signUp();
  // Compared with the counts from before, since the world may have attempts already. A step where
  // nobody has left may have no key in `leftAt`, hence the 0.
  expect([after.attempts, after.completed, after.leftAt.shown]).toEqual([
    before.attempts + 1,
    before.completed,
    (before.leftAt.shown ?? 0) + 1,
  ]);
});

test('sessions are those of the growth sheet, and each has a version', () => {
  const question = questionOf(world, { days: 30, now });
  const { sessions, versions, deployedVersion } = visitorStats(question);
  const registered = sessions.filter(({ userType }) => userType === 'registered');
  expect(registered).toEqual(growthOverview(question).sessions);
  // `versions` counts the sessions of all types of user, not just the registered ones compared
  // above.
  expect(sum(versions.map((version) => version.sessions))).toBe(sum(sessions.map(({ count }) => count)));
  expect(versions.map(({ version }) => version)).toContain(deployedVersion);
});
