// The console's figures against the same questions asked of the past in SQL.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type DuckDBConnection, DuckDBInstance } from '@duckdb/node-api';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { People } from '../accounts/people.ts';
import type { World } from '../serving/area.ts';
import { issueGroupsAt } from './command-center/issue-groups.ts';
import { overviewAt } from './command-center/overview.ts';
import { runsSince } from './generation/all-runs.ts';
import { callFigures } from './generation/call-figures.ts';
import { historyUntil } from './history/history.ts';

const HOUR_MS = 3600_000;
const NOON = Date.UTC(2026, 4, 14, 12);
/**
 * The one lower bound for the tables and for the figures. If the two differed, the counts would
 * too.
 */
const WEEK_AGO = NOON - 7 * 24 * HOUR_MS;

const folder = mkdtempSync(join(tmpdir(), 'lx-figures-'));
const people = new People(join(folder, 'people.json'));
const world = { options: { folder }, people, workspaces: [] } as unknown as World;
/**
 * The tables below are filled from this same history, so a difference can only come from how the
 * figures are worked out.
 */
const past = historyUntil(NOON);
let database: DuckDBConnection;

beforeAll(async () => {
  database = await (await DuckDBInstance.create()).connect();
  // Each name serves as the method of the history, the file and the table. The columns are
  // inferred from the JSON, where times stay numbers of milliseconds, so the queries can compare
  // them with `NOON` directly.
  for (const kind of ['aiCalls', 'generations', 'requests', 'troubles'] as const) {
    const path = join(folder, `${kind}.json`);
    writeFileSync(path, JSON.stringify(past[kind](WEEK_AGO)));
    await database.run(`CREATE TABLE ${kind} AS SELECT * FROM read_json('${path}')`);
  }
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const rowsOf = async (query: string) => (await database.runAndReadAll(query)).getRowsJson();
/**
 * SQL promises no order without ORDER BY, so both sides are sorted as text. As text 3 and "3"
 * differ, and DuckDB hands out its 64-bit counts as strings in JSON, hence the casts to INT.
 */
const lines = (rows: readonly unknown[]) => rows.map((row) => JSON.stringify(row)).sort();

test('AI calls: each kind’s number, failures and cost, and each day’s', async () => {
  const { groups, buckets } = callFigures(past.aiCalls(WEEK_AGO), WEEK_AGO, NOON);
  // Sums of fractions can differ in their last digits with the order of adding, so costs are
  // compared in whole cents.
  const cents = (usd: number) => Math.round(usd * 100);
  expect(
    lines(
      groups.map(({ callId, vendor, calls, outcomes, fellBack, costUsd }) => {
        return [callId, vendor, calls, outcomes.success, fellBack, cents(costUsd)];
      }),
    ),
  ).toEqual(
    lines(
      await rowsOf(`
        SELECT callId, vendor, count(*)::INT, count_if(outcome = 'success')::INT, count_if(fellBack)::INT,
          round(sum(costUsd) * 100)::INT
        FROM aiCalls GROUP BY ALL`),
    ),
  );
  // Here the order counts, so nothing is sorted. Dividing by the milliseconds of a day groups by
  // UTC day, and seven days from noon to noon touch eight of them, the first and last in part.
  expect(
    buckets.map(({ calls, failed }) => [Object.values(calls).reduce((sum, one) => sum + one, 0), failed]),
  ).toEqual(
    await rowsOf(`
      SELECT count(*)::INT, count_if(outcome <> 'success')::INT
      FROM aiCalls GROUP BY "at" // ${24 * HOUR_MS} ORDER BY "at" // ${24 * HOUR_MS}`),
  );
});

test('runs: as many of each status as were asked for', async () => {
  const runs = Map.groupBy(runsSince(world, WEEK_AGO, NOON), ({ status }) => status);
  // The table holds how a run ended in the end, so the query works out how it stood at noon. The
  // start has to be tested first: a run that starts after noon also ends after it and would
  // otherwise pass for running.
  expect(lines([...runs].map(([status, all]) => [status, all.length]))).toEqual(
    lines(
      await rowsOf(`
        SELECT CASE WHEN startedAt > ${NOON} THEN 'QUEUED' WHEN endedAt > ${NOON} THEN 'RUNNING' ELSE status END,
          count(*)::INT
        FROM generations GROUP BY 1`),
    ),
  );
});

test('issues: how often, and whom each has hit; and what people need most', async () => {
  // The 24h window is 24 buckets of an hour, so it begins exactly where the query does. The limit
  // of 50 has to exceed the number of signatures, or groups would be missing on this side.
  const { groups } = issueGroupsAt(past, people, NOON, '24h', 50);
  // `count(DISTINCT person)` passes over nulls, just as the groups leave out requests without a
  // person.
  expect(lines(groups.map(({ signature, count, people: hit }) => [signature, count, hit]))).toEqual(
    lines(
      await rowsOf(`
        SELECT signature, count(*)::INT, count(DISTINCT person)::INT
        FROM requests JOIN troubles ON requests.trouble = troubles.id
        WHERE requests.at >= ${NOON - 24 * HOUR_MS} GROUP BY 1`),
    ),
  );
  // The overview looks back 15 minutes, which the query writes as a quarter of `HOUR_MS`. It has
  // no path for the kind "other", so the query leaves that out.
  const { save, submit, auth } = overviewAt(world, NOON).paths;
  // Where nobody has tried, SQL has no row.
  const paths = Object.entries({ save, submit, 'sign-in': auth }).filter(([, { tries }]) => tries > 0);
  expect(lines(paths.map(([kind, { tries, failed }]) => [kind, tries, failed]))).toEqual(
    lines(
      await rowsOf(`
        SELECT kind, count(*)::INT, count_if(status >= 400)::INT
        FROM requests WHERE "at" >= ${NOON - HOUR_MS / 4} AND kind <> 'other' GROUP BY 1`),
    ),
  );
});
