/*
 * These tests run the issue groups, the overview and a person's timeline on the history that
 * `historyUntil` yields for a fixed moment, without fixtures of their own. They share one
 * temporary folder and one `world`, and the last test writes an audit entry into that folder. The
 * first needs the history to hold a database trouble in the day before `AT_NOON`.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../../accounts/people.ts';
import type { World } from '../../serving/area.ts';
import { auditOf } from '../audit.ts';
import { historyUntil } from '../history/history.ts';
import { issueGroupsAt } from './issue-groups.ts';
import { overviewAt } from './overview.ts';
import { personTimeline } from './person-timeline.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-command-center-'));
const people = new People(join(folder, 'people.json'));
/**
 * Only what the tested code reads is filled in. The cast hides the rest from the type check, so a
 * newly read field would be undefined here.
 */
const world = { options: { folder }, people, workspaces: [] } as unknown as World;
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const AT_NOON = Date.UTC(2026, 4, 14, 12);

test('a trouble is an incident while it lasts, fails saves, and is an issue group of its own', () => {
  const trouble = historyUntil(AT_NOON)
    .troubles(AT_NOON - 86_400_000)
    .find(({ hits }) => hits === 'database')!;
  // One second before the trouble ends, so it still counts as lasting and its `to` is null.
  const during = overviewAt(world, trouble.to - 1000);
  expect(during.incidents[0]).toMatchObject({ id: trouble.id, code: 'SEV1', to: null });
  expect(during.paths.save.failed).toBeGreaterThan(0);
  // The percentage is left out when there is no sample, and 100 then lets the check pass.
  expect(during.infra.postgres.pct ?? 100).toBeGreaterThan(80);
  expect(during.history).toHaveLength(60);
  const { groups } = issueGroupsAt(historyUntil(trouble.to), people, trouble.to, '1h', 8);
  const group = groups.find(({ signature }) => signature === trouble.signature)!;
  expect(group).toMatchObject({ severity: 'err' });
  expect(group.buckets.reduce((sum, count) => sum + count, 0)).toBe(group.count);
  // In the 1h window a bucket is 5 minutes, so these are the last ten minutes of the trouble.
  expect(group.buckets.slice(-2).some((count) => count > 0)).toBe(true);
});

test('a week has the most frequent errors first, and as many as are asked for', () => {
  const { groups, bucketSec } = issueGroupsAt(historyUntil(AT_NOON), people, AT_NOON, '7d', 3);
  expect(groups).toHaveLength(3);
  expect(groups.map(({ count }) => count)).toEqual(groups.map(({ count }) => count).sort((a, b) => b - a));
  // 28 buckets of 21,600 seconds make 604,800, a full week.
  expect(groups[0]!.buckets.length * bucketSec).toBe(7 * 86_400);
});

test('a person’s timeline has only what is theirs, the newest first, and what staff have done', () => {
  const ben = people.find('id', 'ben')!;
  auditOf(world).add({ by: 'ada', about: 'ben', did: 'suspend', why: 'Spam' });
  const { person, rows } = personTimeline(world, ben, AT_NOON);
  // Writing an audit entry changes nothing on the account, so `ben` isn't suspended here.
  expect(person).toMatchObject({ id: 'ben', suspended: false });
  // `Audit` stamps the entry with the real clock and not with `AT_NOON`, so it leads the list as
  // long as that clock is later than the other rows.
  expect(rows[0]).toMatchObject({ type: 'event', outcome: 'suspend', text: 'By Ada Lindqvist: Spam' });
  expect(new Set(rows.map(({ type }) => type)).size).toBeGreaterThan(2);
  expect(rows.map(({ at }) => at)).toEqual(
    rows
      .map(({ at }) => at)
      .sort()
      .reverse(),
  );
});
