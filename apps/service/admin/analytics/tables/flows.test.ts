// The figures of one sheet fit each other, and those of the measures that all sheets share.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../../accounts/people.ts';
import type { World } from '../../../serving/area.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { CheckedPage, CreateRun, SignInAttempt } from '../../history/product-events.ts';
import { createFlows } from '../create-flows/create-flows.ts';
import { createRuns, runReplay } from '../create-flows/runs.ts';
import { dataQuality } from '../data-quality/data-quality.ts';
import { editSurvival } from '../data-quality/edit-survival.ts';
import { activationOf } from '../measures/activation.ts';
import { chatBuildsIn } from '../measures/chat-builds.ts';
import { inRange } from '../measures/counted.ts';
import { generationsIn } from '../measures/generations.ts';
import { spentInAll } from '../measures/money.ts';
import { questionOf } from '../measures/question.ts';
import { signUpsSince } from '../measures/sign-ups.ts';
import { northStar } from '../north-star/north-star.ts';
import { concentrationOf, powerUsers } from '../power-users/power-users.ts';
import { productUsage } from '../product-usage/product-usage.ts';
import { usageTrends } from '../product-usage/usage-trends.ts';

/**
 * Runs the analytics sheets on one bare world at one fixed moment, and compares their figures
 * mostly by sums, order and bounds. Where exact numbers are needed, a test spreads the question
 * and replaces single history functions with its own lists, which leaves the question it came from
 * as it was. World, folder and `now` are shared by the tests, and the folder is removed after the
 * last of them.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-flows-'));
const people = new People(join(folder, 'people.json'));
/**
 * The cast hides that the world has nothing but these three fields; a sheet that reads another one
 * gets undefined here.
 */
const world = { people, workspaces: [], options: { folder } } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * A fixed moment keeps the ranges the same on each run. It is noon, so the last day is only half
 * over.
 */
const now = Date.UTC(2026, 10, 17, 12);
const query = (about = {}) => new URLSearchParams(about);

test('each run is lost at one step, finished or still going, and its list has just those that are counted', () => {
  const question = questionOf(world, { days: 7, now });
  const { flows, entries, chatStages, chosen } = createFlows(question, query({ flow: 'form-ai' }));
  const sum = (rows: readonly { started: number }[]) => rows.reduce((all, { started }) => all + started, 0);
  const runs = inRange(question, question.history.createRuns);
  // Both lists split the same runs, so each must add up to all of them: a run missing from a flow
  // or an entry, or counted twice, shows here.
  expect([sum(flows), sum(entries)]).toEqual([runs.length, runs.length]);
  expect(sum(chatStages)).toBe(chatBuildsIn(question).runs.length);

  const { flow, started, completed, running, steps, doors } = chosen!;
  // A run that started is completed, still running, or lost at one step by leaving or failing. The
  // parts must therefore add up to `started`.
  const lost = steps.reduce((all, { leftHere, failedHere }) => all + leftHere + failedHere, 0);
  expect([flow, completed + running + lost, sum(doors)]).toEqual(['form-ai', started, started]);
  for (const { step, leftHere } of steps) {
    const { runs, total } = createRuns(question, query({ flow, step }));
    // The list stops at 60 rows while `total` goes on counting: 75 people leaving at a step would
    // give 60 and 75.
    expect([runs.length, total]).toEqual([Math.min(60, leftHere), leftHere]);
  }
});

test('a flow has no steps that none of its runs can take', () => {
  const question = questionOf(world, { days: 7, now });
  // Only the fields that matter here are filled in, hence the cast below. The run ended just
  // before `now`, so it lies in the range.
  const run = { by: 'user', flow: 'deck-template', entry: 'menu', kind: 'deck', at: now - 9, endedAt: now - 1 };
  const runs = ['completed', 'completed', 'abandoned'].map(
    (outcome) => ({ ...run, outcome, after: [] }) as unknown as CreateRun,
  );
  // The replacement ignores the moment it is asked for and hands back the same three runs each
  // time.
  const history = { ...question.history, createRuns: () => runs };
  const { chosen } = createFlows({ ...question, history }, query({ flow: 'deck-template' }));
  // Three runs reach the questions, the abandoned one is left there, and two are completed. Other
  // steps must be absent, not listed with zeros.
  expect([chosen!.completed, chosen!.steps]).toEqual([
    2,
    [{ step: 'questions', reached: 3, leftHere: 1, failedHere: 0 }],
  ]);
});

test('a run is found by its id and by its create session, and replayed in order', () => {
  const question = questionOf(world, { days: 7, now });
  const [newest] = createRuns(question, query({ outcome: 'completed' })).runs;
  // The create session is given with a space in front and in capitals, so the search has to trim
  // it and disregard case.
  for (const key of [newest!.id, ` ${newest!.cs!.toUpperCase()}`]) {
    const { run, events } = runReplay(question, query({ key }));
    expect(run).toMatchObject({ id: newest!.id, outcome: 'completed', leftAt: null });
    // The numbers start at 1 and have no gaps, in the order in which the events are returned.
    expect(events.map(({ seq }) => seq)).toEqual(events.map((_, index) => index + 1));
  }
  // An empty or unknown key is answered with null instead of an error.
  for (const key of ['', 'nobody']) expect(runReplay(question, query({ key })).run).toBeNull();
});

test('each account belongs to one release, and is judged once it is old enough', () => {
  const question = questionOf(world, { days: 30, now });
  const { steps, deploys } = northStar(question);
  // The releases covered are the last ones in the history, so the first of the slice is the
  // oldest. This needs at least one deploy: with none, `slice(-0)` would return the whole list.
  const [oldest] = question.history.releases.slice(-deploys.length);
  const signUps = deploys.reduce((all, { signups }) => all + signups, 0);
  expect(signUps).toBe(signUpsSince(question, oldest!.at).length);
  // Later steps need older accounts, so the number that can be judged may stay level or fall from
  // step to step, but not rise.
  const old = steps.map(({ key }) => deploys[1]!.steps[key]!.eligible);
  expect(old).toEqual(old.toSorted((a, b) => b - a));
  expect(deploys[0]!.steps.answered).toEqual({ eligible: 0, reached: 0 });

  // Of whom it isn't told whether they share anything, nobody says that they don't.
  const untold = new Set(question.history.people.map(({ id }) => id));
  const [, other] = northStar({ ...question, history: { ...question.history, untold } }).deploys;
  expect(other!.steps).toMatchObject({ made: deploys[1]!.steps.made, shared: { eligible: 0, reached: 0 } });
});

test('the heaviest users are part of all that was made and spent', () => {
  const question = questionOf(world, { days: 7, now });
  const { totals, users } = powerUsers(question, query({ sort: 'tokens' }));
  // The totals cover everybody, not just the rows shown, so they must match the shared measures
  // exactly.
  expect([totals.gens, totals.tokens]).toEqual([generationsIn(question).length, spentInAll(question).tokens]);
  const tokens = users.map((user) => user.tokens);
  expect(tokens).toEqual(tokens.toSorted((a, b) => b - a));

  // One person made 9 and eleven made 1, which is 20 in all. The first has 9 of 20, or 45 percent;
  // the top five have 13, or 65; the top tenth is rounded up to two people with 10, or 50. Nobody
  // has tokens, and a sum of 0 must give 0 instead of NaN.
  const twelve = Array.from({ length: 12 }, (_, index) => ({ gens: index === 3 ? 9 : 1, tokens: 0 }));
  expect(concentrationOf(twelve)).toEqual({
    gens: { top1: 45, top5: 65, top10pct: 50 },
    tokens: { top5: 0, top10pct: 0 },
  });
});

test('the days of the trend add up to what was made in the range', () => {
  const question = questionOf(world, { days: 7, now });
  const { days } = usageTrends(question);
  // Multiplying by the active users undoes the division made for each day; rounding removes what
  // floating point leaves over. A day without active users would add 0 here, whatever was made on
  // it.
  const made = days.reduce((all, day) => all + day.activeUsers! * day.generationsPerUser!, 0);
  expect([days.length, Math.round(made)]).toEqual([7, generationsIn(question).length]);
  const { people, features, medians } = productUsage(question);
  expect(Math.max(...features.map((feature) => feature.people))).toBeLessThanOrEqual(people);
  // A median that is missing fails as well, because `Number(null)` is 0.
  expect(Math.min(...Object.values(medians).map(Number))).toBeGreaterThan(0);
});

test('how long it takes until the first page is judged once the first week is over', () => {
  const question = questionOf(world, { days: 7, now });
  const doer = { by: 'user', country: null } as const;
  const HOUR_MS = 3600_000;
  // Two of the four are judged: `slow` with 90 hours and `slower` with 120. `later` needed 170
  // hours, more than the 168 of a week, and the week of `young` isn't over.
  const accounts = [
    { person: 'slow', days: 8, hours: 90 },
    { person: 'slower', days: 9, hours: 120 },
    { person: 'later', days: 9, hours: 170 },
    // Of those who are new, only the quick could count.
    { person: 'young', days: 1, hours: 1 },
  ].map(({ person, days, hours }) => ({ ...doer, person, at: now - days * DAY_MS, hours }));
  const attempts = accounts.map((one) => ({ ...one, mode: 'signup', isCompleted: true }));
  // The sign-up moment is taken out of the spread, and the generation gets its own end as `at`.
  const made = accounts.map(({ at, hours, ...one }) => {
    const endedAt = at + hours * HOUR_MS;
    return { ...one, at: endedAt, endedAt, kind: 'page', status: 'COMPLETED' };
  });
  const history = { ...question.history, attempts: () => attempts, generations: () => made };
  const { medians } = productUsage({ ...question, history: history as unknown as typeof question.history });
  // Of the two waits that are judged, the lower is expected as the median.
  expect(medians.toFirstPageMs).toBe(90 * HOUR_MS);
});

test('whoever made something before they signed up has found out what the program is for, in any range', () => {
  const doer = { by: 'user', country: null, status: 'COMPLETED', kind: 'page' } as const;
  const at = now - 8 * DAY_MS;
  // The numbers are days from signing up: two before it, one within the first week, and one after
  // it.
  const made = [-20, -1, 6, 8].map((days) => ({ ...doer, person: `p${days}`, endedAt: at + days * DAY_MS }));
  const signUps = [...made, { person: 'idle' }].map(({ person }) => ({ person, at })) as SignInAttempt[];
  for (const days of [30, 90]) {
    const question = questionOf(world, { days, now });
    const history = { ...question.history, generations: () => made } as unknown as typeof question.history;
    const { judged, activated } = activationOf({ ...question, history }, signUps);
    // All five accounts are older than a week and so are judged, `idle` included. Making something
    // on day 8 is too late, while making it 20 days before signing up still counts. Both ranges
    // must give the same.
    expect([judged.length, activated.map(({ person }) => person)]).toEqual([5, ['p-20', 'p-1', 'p6']]);
  }
});

test('what few workspaces have made is told of nowhere', () => {
  const of = (country: string | null) => dataQuality(questionOf(world, { days: 7, country, now }));
  const few = of('ZA');
  // Lists are withheld as empty ones and the survival figures carry a flag, so a sheet must handle
  // both forms.
  expect([few.trend, few.scorecard, few.demand.cells, few.editSurvival!.suppressed]).toEqual([
    [],
    [],
    [],
    true,
  ]);
  const { kAnon, trend, scorecard, editSurvival } = of(null);
  const made = scorecard.reduce((all, { generations }) => all + generations, 0);
  // This is a bound and not an equality, as the scorecard may leave out what too few workspaces
  // have made.
  expect(made).toBeLessThanOrEqual(kAnon!.totalCaptured);
  expect([trend.length, editSurvival!.suppressed]).toEqual([7, false]);
  const ratios = editSurvival!.survivalByWindow.map(({ ratio }) => ratio);
  // Survival is listed by growing age of the page, and the ratio must not rise from one window to
  // the next.
  expect(ratios).toEqual(ratios.toSorted((a, b) => b - a));
});

test('what has become of pages spans enough workspaces by itself', () => {
  const HOUR_MS = 3600_000;
  /** Each person's pages are as old, and were changed after half an hour or not at all. */
  const of = (hours: readonly number[], changed: number) =>
    editSurvival(
      hours.flatMap((age, index): CheckedPage[] => {
        const at = now - age * HOUR_MS;
        const fates = { kept: 1, reworded: 1, moved: 0, deleted: 0 };
        const firstEditAt = index < changed ? at + HOUR_MS / 2 : null;
        const page = { person: `p${index}`, at, firstEditAt, survived: 0.5, fates } as CheckedPage;
        // Forty pages each make the pages plentiful, so that the number of people alone decides
        // what is withheld.
        return Array.from({ length: 40 }, () => page);
      }),
      now,
    );
  // There are five people, but the fifth has pages made just now, too young to be probed. Four
  // remain, which is too few, so nothing is told of their pages either.
  expect(of([9, 9, 9, 9, 0], 5)).toMatchObject({
    suppressed: true,
    generationsProbed: 0,
    meanSurvivalRatio: null,
  });
  // All five have pages older than one hour, so that window is shown. Just two have pages of 30
  // hours, so longer windows are left out. Four people made changes, too few for the histogram,
  // though the sheet as a whole isn't suppressed.
  const { suppressed, survivalByWindow, timeToFirstEditHistogram } = of([30, 30, 2, 2, 2], 4);
  expect([suppressed, survivalByWindow.map(({ afterHours }) => afterHours)]).toEqual([false, [1]]);
  expect(timeToFirstEditHistogram).toEqual([]);
});
