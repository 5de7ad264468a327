// All sheets agree about the same thing, and with an independent judge: the past is written as rows, and counted there in SQL.
// A sheet that counts one of these figures, too, joins by a line.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type DuckDBConnection, DuckDBInstance } from '@duckdb/node-api';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { People } from '../../accounts/people.ts';
import type { World } from '../../serving/area.ts';
import { DAY_MS } from '../history/event-days.ts';
import { historyUntil } from '../history/history.ts';
import { adAttribution } from './ad-attribution/ad-attribution.ts';
import { chatStats } from './chat/chat-stats.ts';
import { createFlows } from './create-flows/create-flows.ts';
import { feedFunnel } from './feed-funnel/feed-funnel.ts';
import { genMetrics } from './gen-metrics/gen-metrics.ts';
import { generationStats } from './generations/generation-stats.ts';
import { growthOverview } from './growth/growth-overview.ts';
import { conversionByActivation } from './insights/conversion.ts';
import { headline } from './insights/headline.ts';
import { type Question, questionOf } from './measures/question.ts';
import { northStar } from './north-star/north-star.ts';
import { flywheelFunnel } from './platform-depth/flywheel-funnel.ts';
import { genDepth } from './platform-depth/gen-depth.ts';
import { powerUsers } from './power-users/power-users.ts';
import { productUsage } from './product-usage/product-usage.ts';
import { publishedSites } from './published-sites/published-sites.ts';
import { responsesLadder } from './responses-ladder/responses-ladder.ts';
import { retentionCohorts } from './retention/cohorts.ts';
import { signInFlow } from './sign-in-flow/sign-in-flow.ts';
import { visitorStats } from './visitors/visitor-stats.ts';

/** A Tuesday. */
const NOW = Date.UTC(2026, 10, 17, 12);
/**
 * The cohorts begin on 31 August, 78 days before `NOW`, so 90 days of visits hold all their weeks.
 */
const COHORT_DAYS = 90;

/**
 * Holds the file of people and the rows for the database, until `afterAll` removes it.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-agreement-'));
/**
 * The cast is needed because this is just a part of a world: a sheet that reads another member
 * finds undefined.
 */
const world = {
  people: new People(join(folder, 'people.json')),
  workspaces: [],
  options: { folder },
} as unknown as World;
let database: DuckDBConnection;

// The tables are filled once for all tests. What changes between the groups below is just the two
// macros.
beforeAll(async () => {
  const past = historyUntil(NOW);
  // This reaches back to noon on 18 October. The widest range, 30 days, begins at midnight on the
  // 19th, so no row of it is missing.
  const since = NOW - 30 * DAY_MS;
  // People, generations and publishings are taken from the very beginning: the test of who pays
  // looks back 175 days, and a site visited lately may have been published long ago. An answer's
  // `owner` is renamed to `person`, so that it joins like the others.
  const tables = {
    people: past.people,
    generations: past.generations(0),
    calls: past.aiCalls(since).map(({ at, person, callId, costUsd }) => ({ at, person, callId, costUsd })),
    runs: past.createRuns(since).map(({ at, by, entry, isHandedOver }) => ({ at, by, entry, isHandedOver })),
    answers: past.answers(since).map(({ at, owner, isTest }) => ({ at, person: owner, isTest })),
    pages: past.publishings(0).map(({ id, by }) => ({ id, by })),
    siteVisits: past.siteVisits(since).map(({ at, page }) => ({ at, page })),
    visits: past.visits(NOW - COHORT_DAYS * DAY_MS).map(({ at, endedAt, person }) => ({ at, endedAt, person })),
  };
  // Without a path the database lives in memory, so there is no database file to remove.
  database = await (await DuckDBInstance.create()).connect();
  for (const [name, rows] of Object.entries(tables)) {
    const path = join(folder, `${name}.json`);
    // `read_json` reads the file and works out the columns from its rows, so it has to be written
    // before the table is created.
    writeFileSync(path, JSON.stringify(rows));
    await database.run(`CREATE TABLE ${name} AS SELECT * FROM read_json('${path}')`);
  }
}, 60_000);
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * One figure: a query that gives a single number, and the sheets that have to give the same.
 */
interface Figure {
  /** `counts(kind)` and `within(time)` are those of the question. */
  sql: string;
  /**
   * The key names the sheet when a comparison fails. The function digs the number out of the
   * sheet's answer.
   */
  sheets: Readonly<Record<string, (question: Question) => unknown>>;
}

const sum = <Row>(rows: readonly Row[], of: (row: Row) => number): number =>
  rows.reduce((total, row) => total + of(row), 0);
/**
 * Dollars are compared as whole millionths, since sums of fractions drift: 0.1 + 0.2 gives
 * 0.30000000000000004, yet both ways come to 300,000 here.
 */
const micros = (dollars: number): number => Math.round(dollars * 1e6);
const NO_QUERY = new URLSearchParams();
/**
 * `genMetrics` takes its range in hours as well: 7 days become 168.
 */
const inHours = ({ days }: Question) => new URLSearchParams({ hours: `${days * 24}` });
/**
 * An answer has no kind of its own, so its owner is joined to ask `counts`. `at` is quoted here,
 * and `by` below, because SQL uses both as words of its own.
 */
const OF_ANSWERS = 'FROM answers JOIN people ON answers.person = people.id WHERE counts(kind) AND within("at")';

/**
 * The join also drops visits that belong to no account.
 */
const OF_VISITS = 'FROM visits JOIN people ON visits.person = people.id WHERE counts(kind) AND within("at")';

/**
 * Generations, runs and pages carry the kind of account in `by`, so `counts` takes it without a
 * join. Where a sheet also splits a figure up, by door, country or stage, the parts are added and
 * must come to the same number.
 */
const FIGURES: Readonly<Record<string, Figure>> = {
  'new accounts': {
    sql: 'SELECT count(*) FROM people WHERE counts(kind) AND within(signedUpAt)',
    sheets: {
      growth: (question) => growthOverview(question).funnel.stages.account_creation,
      'growth, by day and country': (question) =>
        sum(growthOverview(question).signupsByCountry, ({ count }) => count),
      'signing in': (question) => signInFlow(question).modes.find(({ mode }) => mode === 'signup')!.completed,
      // The `!` here and below is for the compiler alone. Should a sheet leave such a part out,
      // reading it throws, and the test fails.
      feed: (question) => feedFunnel(question).coverage!.signupsTotal,
      'ad attribution': (question) => sum(adAttribution(question).sources, ({ signups }) => signups),
    },
  },
  generations: {
    sql: `SELECT count(*) FROM generations WHERE counts("by") AND within("at") AND kind <> 'edit'`,
    sheets: {
      generations: (question) => generationStats(question).totals.made,
      'generations, by door': (question) => sum(generationStats(question).doors, ({ made }) => made),
      'platform depth': (question) => genDepth(question).totals!.runs,
      flywheel: (question) => flywheelFunnel(question).stages![0]!.count,
      'power users': (question) => powerUsers(question, NO_QUERY).totals.gens,
      // The kinds have to add up to the count without edits, as the query leaves these out.
      metrics: (question) =>
        sum(genMetrics(question, inHours(question)).distributions.kind, ({ count }) => count),
    },
  },
  'people who have run the AI': {
    sql: `SELECT count(DISTINCT person) FROM generations WHERE counts("by") AND within("at") AND kind <> 'edit'`,
    sheets: {
      growth: (question) => growthOverview(question).funnel.stages.ai_prompt_run,
      // Somebody with five generations counts once, as in `count(DISTINCT person)`.
      generations: (question) => generationStats(question).totals.people,
      'platform depth': (question) => genDepth(question).totals!.distinctUsers,
    },
  },
  visits: {
    sql: `SELECT count(*) ${OF_VISITS}`,
    sheets: {
      growth: (question) => sum(growthOverview(question).sessions, ({ count }) => count),
      // This sheet tells other visits too, so just the registered ones are added, to match the
      // join in `OF_VISITS`.
      visitors: (question) =>
        sum(visitorStats(question).sessions, ({ userType, count }) => (userType === 'registered' ? count : 0)),
      'product usage': (question) => productUsage(question).visits,
    },
  },
  'how long a visit usually lasts': {
    sql: `SELECT quantile_disc(endedAt - "at", 0.5) ${OF_VISITS} AND endedAt <= ${NOW}`,
    sheets: {
      // `quantile_disc` picks a value that really occurs instead of a mean of the two in the
      // middle: of 10, 20, 30 and 40 it takes 20. A sheet that took 25 would disagree. Visits that
      // are still going on at `NOW` are left out.
      growth: (question) => growthOverview(question).medianVisitMs,
      'product usage': (question) => productUsage(question).medians.visitMs,
    },
  },
  'the usual time of a generation': {
    sql: `SELECT quantile_disc(endedAt - "at", 0.5) FROM generations
      WHERE counts("by") AND within("at") AND kind <> 'edit' AND status = 'COMPLETED' AND endedAt <= ${NOW}`,
    sheets: { metrics: (question) => genMetrics(question, inHours(question)).steps.total!.p50 },
  },
  'the usual time of a deck': {
    sql: `SELECT quantile_disc(endedAt - "at", 0.5) FROM generations
      WHERE counts("by") AND within("at") AND kind = 'deck' AND status = 'COMPLETED' AND endedAt <= ${NOW}`,
    sheets: {
      generations: (question) => generationStats(question).kinds.find(({ kind }) => kind === 'deck')!.p50Ms,
    },
  },
  'pages that chat has begun': {
    sql: `SELECT count(*) FROM runs WHERE counts("by") AND within("at") AND entry = 'chat'`,
    sheets: {
      chat: (question) => chatStats(question).usage.withPage,
      'chat, create flow': (question) => chatStats(question).createFlow!.runs,
      'create flows': (question) => sum(createFlows(question, NO_QUERY).chatStages, ({ started }) => started),
    },
  },
  'pages that chat has had made': {
    sql: `SELECT count(*) FROM runs WHERE counts("by") AND within("at") AND entry = 'chat' AND isHandedOver`,
    sheets: {
      // Narrower than the figure before: a run that chat has begun but not handed over isn't made
      // yet.
      generations: (question) => generationStats(question).doors.find(({ door }) => door === 'chat')!.made,
      'create flows': (question) => sum(createFlows(question, NO_QUERY).chatStages, ({ handed }) => handed),
    },
  },
  'money, in millionths': {
    sql: `SELECT sum(round(costUsd * 1e6)::BIGINT) FROM calls JOIN people ON calls.person = people.id
      WHERE counts(kind) AND within("at")`,
    sheets: { generations: (question) => micros(generationStats(question).totals.allAiUsd) },
  },
  'what chat has cost, in millionths': {
    sql: `SELECT sum(round(costUsd * 1e6)::BIGINT) FROM calls JOIN people ON calls.person = people.id
      WHERE counts(kind) AND within("at") AND callId = 'chat.reply'`,
    sheets: {
      // The total is turned into millionths once, the countries each before they are added. Both
      // must meet the query, which rounds call by call.
      chat: (question) => micros(chatStats(question).burn.costUsd),
      'chat, by country': (question) => sum(chatStats(question).byCountry, ({ costUsd }) => micros(costUsd)),
    },
  },
  'collected answers': {
    sql: `SELECT count(*) ${OF_ANSWERS} AND NOT isTest`,
    sheets: {
      // Test answers don't count, hence `NOT isTest` in the query.
      flywheel: (question) => flywheelFunnel(question).stages!.find(({ key }) => key === 'submitted')!.count,
      responses: (question) => responsesLadder(question).rungs[0]!.count,
      'published sites': (question) =>
        publishedSites(question).facts.find(({ key }) => key === 'answers')!.value,
    },
  },
  'visits to what people have published': {
    sql: `SELECT count(*) FROM siteVisits JOIN pages ON page = id WHERE counts("by") AND within("at")`,
    sheets: { 'published sites': (question) => publishedSites(question).visits },
  },
};

/**
 * Each row comes as an array of its columns. `count(*)` arrives as a bigint, which is why it is
 * wrapped in `Number` or cast to INT in the queries.
 */
const rowsOf = async (query: string) => (await database.runAndReadAll(query)).getRowsJS();

describe.each([
  [7, 'real'],
  [30, 'real'],
  [7, 'everyone'],
  [30, 'everyone'],
] as const)('%i days, %s', (days, people) => {
  // This is made while the tests are collected, before the tables exist. The sheets themselves are
  // asked inside the tests.
  const question = questionOf(world, { days, people, now: NOW });
  beforeAll(async () => {
    // 'real' means users alone; 'everyone' adds admins and dogfood accounts.
    const kinds = people === 'real' ? "'user'" : "'user', 'admin', 'dogfood'";
    // Today is the last day of the range, though it is only half over: 7 days run from midnight
    // UTC on 11 November to noon on the 17th.
    const since = Date.UTC(2026, 10, 17) - (days - 1) * DAY_MS;
    // Each group replaces the macros of the one before on the same connection, so the groups must
    // run one after another. Side by side, they would count in each other's range.
    await database.run(`CREATE OR REPLACE MACRO counts(k) AS k IN (${kinds})`);
    // BETWEEN includes both ends, so a row exactly at `since` or at `NOW` counts.
    await database.run(`CREATE OR REPLACE MACRO within(t) AS t BETWEEN ${since} AND ${NOW}`);
  });

  test.each(Object.entries(FIGURES))('%s', async (_, { sql, sheets }) => {
    const counted = Number((await rowsOf(sql))[0]![0]);
    // Without this, a past without such rows would let every sheet agree on zero and prove
    // nothing.
    expect(counted).toBeGreaterThan(0);
    const answered = Object.entries(sheets).map(([sheet, of]) => [sheet, of(question)]);
    // The names go along with the numbers, so that a failure shows which sheet differs.
    expect(answered).toEqual(Object.keys(sheets).map((sheet) => [sheet, counted]));
  });
});

test('cohorts: how many signed up in each week, and were there again in each later one', async () => {
  // Several visits in one week count once, by the DISTINCT. `make_timestamp` takes microseconds,
  // hence the factor of 1000, and weeks begin on Monday, as 31 August is.
  const weeks = await rowsOf(`
    WITH days AS (
      SELECT DISTINCT person, date_trunc('week', make_timestamp("at" * 1000)) AS week FROM visits
    ), cohorts AS (
      SELECT id, date_trunc('week', make_timestamp(signedUpAt * 1000)) AS began FROM people WHERE kind = 'user'
    )
    SELECT strftime(began, '%Y-%m-%d'), date_diff('week', began, week)::INT, count(*)::INT
    FROM cohorts JOIN days ON person = id
    WHERE began >= TIMESTAMP '2026-08-31' AND week >= began GROUP BY ALL ORDER BY ALL`);
  const question = questionOf(world, { days: 30, now: NOW });
  const { rows } = retentionCohorts(question);
  // The sheet tells percentages, which are turned back into heads: 33.3 of 12 people is 3.996, so
  // 4. Weeks in which nobody came are dropped, since the query has no row for them. The order
  // counts as well: by cohort, then by week.
  const there = rows.flatMap(({ cohortWeek, cohortSize, retainedPctByWeek }) =>
    retainedPctByWeek.flatMap((pct, index) =>
      pct ? [[cohortWeek, index, Math.round((pct / 100) * cohortSize)]] : [],
    ),
  );
  expect(there).toEqual(weeks);
  // Insights tell the week after the first one.
  const { trend } = headline(question).tiles.find(({ key }) => key === 'came_back')!;
  // ISO dates can be compared as text. Weeks with nobody back are left out, again because the
  // query has no rows for them.
  const nextWeeks = trend.filter(({ week, returned }) => returned > 0 && week >= '2026-08-31');
  // The 1 stands where the query has the distance in weeks, so its rows can be reused. The cohort
  // of 9 November is left out, as its next week began on the 16th and is still running at `NOW`.
  expect(nextWeeks.map(({ week, returned }) => [week, 1, returned])).toEqual(
    weeks.filter(([week, later]) => later === 1 && week !== '2026-11-09'),
  );
});

test('who pays, of those who have made something by the end of their first week and of the others', async () => {
  // Only accounts whose first week is over are taken, so nobody is judged too early. Without a
  // `paidAt` the comparison gives null, which `coalesce` turns into not paid. The descending order
  // puts the activated first, as in the expected pairs.
  const groups = await rowsOf(`
    WITH accounts AS (
      SELECT coalesce(paidAt <= ${NOW}, false) AS hasPaid, EXISTS (
        FROM generations WHERE person = people.id AND generations.kind <> 'edit' AND status = 'COMPLETED'
          AND endedAt <= signedUpAt + ${7 * DAY_MS}) AS isActivated
      FROM people
      WHERE kind = 'user' AND signedUpAt BETWEEN ${NOW - 175 * DAY_MS} AND ${NOW - 7 * DAY_MS}
    )
    SELECT isActivated, count(*)::INT, count_if(hasPaid)::INT FROM accounts GROUP BY ALL ORDER BY 1 DESC`);
  const { activated, notActivated } = conversionByActivation(
    questionOf(world, { days: 30, now: NOW }),
  ).byActivation;
  expect([
    [true, activated.users, activated.converted],
    [false, notActivated.users, notActivated.converted],
  ]).toEqual(groups);
});

test('each account belongs to one release', async () => {
  const { deploys } = northStar(questionOf(world, { days: 30, now: NOW }));
  // The sheet shows the latest releases, so its first one is found by counting from the end: with
  // 5 shown, it is the fifth last. Accounts from before it belong to none of them and aren't
  // counted.
  const first = historyUntil(NOW).releases.at(-deploys.length)!.at;
  const [[accounts]] = (await rowsOf(
    `SELECT count(*) FROM people WHERE kind = 'user' AND signedUpAt >= ${first}`,
  )) as [[bigint]];
  // An account told under two releases would make the sum too large, one told under none too
  // small.
  expect(sum(deploys, ({ signups }) => signups)).toBe(Number(accounts));
});
