// The sheets of the platform say the same of the same days.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import type { World } from '../../../serving/area.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { genMetricsFile } from '../gen-metrics/export.ts';
import { genMetrics } from '../gen-metrics/gen-metrics.ts';
import { generationsIn } from '../measures/generations.ts';
import { questionOf } from '../measures/question.ts';
import { signUpsIn } from '../measures/sign-ups.ts';
import { flywheelFunnel } from '../platform-depth/flywheel-funnel.ts';
import { genDepth } from '../platform-depth/gen-depth.ts';
import { retentionCohorts } from '../retention/cohorts.ts';
import { leakList } from '../retention/leaks.ts';

/**
 * Asks several sheets of the platform about the same days and expects the same counts from each,
 * then checks the cohorts, the leaks and the exported file. Most tests put a question to the
 * shared `world` at a fixed `now`. Where exact people matter, the history inside the question is
 * replaced by a handful of made-up records. The last test builds a world of its own, whose long
 * figures it can hold back.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-platform-'));
afterAll(() => rmSync(folder, { recursive: true }));
const people = new People(join(folder, 'people.json'));
/**
 * Worlds made here share the folder and the people and differ in their options alone.
 */
const worldWith = (options: object) =>
  ({ people, workspaces: [], options: { folder, ...options } }) as unknown as World;
const world = worldWith({});
/** A Tuesday. */
const now = Date.UTC(2026, 10, 17, 12);
const sum = (counts: readonly number[]): number => counts.reduce((total, count) => total + count, 0);

test.each([
  [7, 168],
  [30, 720],
])('generations of %i days are as many on each sheet', async (days, hours) => {
  const question = questionOf(world, { days, now });
  const made = generationsIn(question).length;
  const depth = genDepth(question);
  // Here `hours` sets the range, not the days of the question: 168 hours give the count of 7 days
  // although the question says 30.
  const metrics = genMetrics(questionOf(world, { days: 30, now }), new URLSearchParams({ hours: `${hours}` }));
  expect(made).toBeGreaterThan(0);
  expect({
    depth: depth.totals?.runs,
    byDay: sum(depth.series!.map(({ runs }) => runs)),
    concentration: depth.concentration?.totalRuns,
    flywheel: flywheelFunnel(question).stages?.[0]?.count,
    metrics: sum(metrics.series.map(({ count }) => count)),
    ends: sum(metrics.distributions.end.map(({ count }) => count)),
  }).toEqual({ depth: made, byDay: made, concentration: made, flywheel: made, metrics: made, ends: made });
  const users = depth.totals!.distinctUsers;
  // Each person falls into one bucket, by their number of runs.
  expect(sum(depth.runsPerUserHistogram!.map((bucket) => bucket.users))).toBe(users);
  const daily = depth.newVsReturning!.map((day) => day.newGenerators + day.returningGenerators);
  // On a given day somebody is either new or returning, so the two add up to that day's distinct
  // users.
  expect(daily).toEqual(depth.series!.map(({ distinctUsers }) => distinctUsers));
});

test('the longest range has figures for each of its days, too', () => {
  const question = questionOf(world, { days: 90, now });
  const [depth, flywheel] = [genDepth(question), flywheelFunnel(question)];
  // Nothing may be reported as degraded, even for 90 days; the series below are taken to be
  // present.
  expect([...depth.degraded, ...flywheel.degraded]).toEqual([]);
  const daily = depth.newVsReturning!.map((day) => day.newGenerators + day.returningGenerators);
  expect(daily).toEqual(depth.series!.map(({ distinctUsers }) => distinctUsers));
  expect(flywheel.series!.map(({ generated }) => generated)).toEqual(depth.series!.map(({ runs }) => runs));
  expect(daily).toHaveLength(90);
});

test('a day is 24 bars, the hour that runs now the last; its file has a row for each generation and no formulas', async () => {
  // At 1234 ms past noon the hour has just begun, and still it must have its bar. The 24 bars thus
  // run from 13:00 the day before to 12:00.
  const question = questionOf(world, { days: 30, now: now + 1234 });
  const query = new URLSearchParams('hours=24');
  const { series } = genMetrics(question, query);
  expect([series.length, series.at(-1)?.bucket]).toEqual([24, '2026-11-17T12:00:00.000Z']);
  // The file ends its lines with CRLF. `trimEnd` drops the last break, which would otherwise count
  // as an empty row.
  const lines = (await genMetricsFile(question, query).text()).trimEnd().split('\r\n');
  // One line less, for the header.
  expect(lines.length - 1).toBe(sum(series.map(({ count }) => count)));
  const rows = await genMetricsFile(question, new URLSearchParams('hours=24&format=json')).json();
  expect(rows).toHaveLength(lines.length - 1);
  expect(lines[1]!.split(',').slice(0, 3)).toEqual([rows[0].generation, rows[0].started_utc, rows[0].kind]);
});

test('all rows of the cohorts have as many cells, and nobody signs up twice', () => {
  const question = questionOf(world, { days: 7, now });
  const { weeksTracked, rows } = retentionCohorts(question);
  expect(rows.map(({ retainedPctByWeek }) => retainedPctByWeek.length)).toEqual(rows.map(() => weeksTracked));
  expect(rows.at(-1)).toMatchObject({ cohortWeek: '2026-11-16' });
  // A later cohort has one week less behind it, so the first row is full, the second has one null,
  // the third two. Nulls fill up the row to `weeksTracked`.
  expect(rows.map(({ retainedPctByWeek }) => retainedPctByWeek.filter((cell) => cell !== null).length)).toEqual(
    rows.map((_, index) => weeksTracked - index),
  );
  // The 16th is the Monday on which the running week began, 36 hours before `now`, so a question
  // over 7 days covers all of it.
  const thisWeek = signUpsIn(question).filter(({ at }) => at >= Date.UTC(2026, 10, 16)).length;
  expect(rows.at(-1)?.cohortSize).toBe(thisWeek);
});

test('a run that failed is nothing made; what somebody had made as a guest is', async () => {
  const doer = { by: 'user', country: null } as const;
  // Nine days back leaves each of the three more than a week since signing up.
  const at = now - 9 * DAY_MS;
  // `days` counts from the sign-up: one made something 20 days before it, one at that moment, and
  // one has a failed run a day later. Only the last should count as having made nothing.
  const runs = [
    { person: 'guest before', days: -20, status: 'COMPLETED' },
    { person: 'at once', days: 0, status: 'COMPLETED' },
    { person: 'in vain', days: 1, status: 'FAILED' },
  ].map(({ days, ...run }) => ({
    ...doer,
    ...run,
    kind: 'page',
    at: at + days * DAY_MS,
    endedAt: at + days * DAY_MS,
  }));
  const attempts = runs.map(({ person }) => ({ ...doer, person, at, mode: 'signup', isCompleted: true }));
  const question = questionOf(world, { days: 7, now });
  // Swaps in the made-up records, with no visits at all, and leaves the question's own history
  // untouched.
  const history = { ...question.history, attempts: () => attempts, generations: () => runs, visits: () => [] };
  const { leaks } = await leakList({ ...question, history: history as unknown as typeof question.history });
  // All three are eligible and one is lost. The empty object matches whatever the first step
  // holds, but the list must have exactly two.
  expect(leaks.find(({ key }) => key === 'made_nothing')).toMatchObject({
    people: 1,
    steps: [{}, { eligible: 3 }],
  });
});

test('the first long question waits until it is worked out, and all others with it', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  let begun = 0;
  // Both members of the array are evaluated, so each call adds to `begun` and then gives back the
  // promise that the test holds.
  const slow = worldWith({ longFiguresPace: () => [promise, begun++][0] });
  const ask = (days: number) => leakList(questionOf(slow, { days, now }));
  // Answered while the promise is still open, so 30 days don't wait for the pace.
  expect((await ask(30)).leaks).toHaveLength(4);
  const long = [ask(90), ask(90)];
  // If the long answer were ready it would win, being first in the race; `waits` shows that it is
  // still pending.
  expect(await Promise.race([long[0], Promise.resolve('waits')])).toBe('waits');
  resolve();
  const [one, other] = await Promise.all(long);
  // Two questions asked at the same time began the work once and got equal answers.
  expect([begun, one]).toEqual([1, other]);
});
