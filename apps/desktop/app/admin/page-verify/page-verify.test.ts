/*
 * Checks the plain functions behind the verification page without drawing anything: the words and
 * tones for a job or finding, the layout of evidence, and the merging of job lists. The first
 * three are tables in which a row gives an input and what must come out. The last is a sequence in
 * which later lists are built from earlier ones, so its steps depend on their order.
 */
import { expect, test } from 'vitest';
import type { VerifyFix, VerifyJob } from '#shared/service/admin/page-verify.ts';
import { findingBadge } from './findings.tsx';
import { NO_JOBS, withNewest, withOlder } from './job-list.ts';
import { resultLabel } from './result-label.ts';
import { indented } from './text-blocks.tsx';

/**
 * The mode is given twice over by design of the cases: "repair" unless a row needs another, such
 * as "shadow".
 */
const fixed = (fix: VerifyFix, mode = 'repair') => ({ status: 'COMPLETED', mode, result: { fix } });

// Several rows fix which fact wins: a cancelled job is "stopped" even with a committed repair, and
// a committed one is "written" even if it was also ready and proven. An error of 100 characters is
// cut to 40.
test.each<[string, Partial<VerifyJob>]>([
  ['stopped', { ...fixed({ committed: true }), status: 'CANCELLED' }],
  [`failed: ${'x'.repeat(40)}`, { status: 'FAILED', lastError: 'x'.repeat(100) }],
  ['failed', { status: 'FAILED' }],
  ['—', { status: 'COMPLETED' }],
  ['no findings', { status: 'COMPLETED', result: { reason: 'no findings' } }],
  ['repaired, written', fixed({ committed: true, allResolved: true })],
  ['partly repaired, written', fixed({ committed: true, fixReady: true, proven: true })],
  ['repair waiting for a quiet page', fixed({ fixReady: true, proven: true })],
  ['repair proven (shadow)', fixed({ proven: true }, 'shadow')],
  ['repair proven, not written (too late)', fixed({ proven: true, commit: 'too late' })],
  ['repair proven, not written (no commit)', fixed({ proven: true })],
  ['repair failed', fixed({})],
])('%s', (label, job) => {
  // The job is spread last, so what a row sets replaces the defaults.
  expect(resultLabel({ mode: 'repair', status: '', ...job })).toBe(label);
});

test.each([
  [{ attribution: 'page', confirmed: false }, 'muted', 'flaky'],
  [{ attribution: 'network', confirmed: false }, 'muted', 'network'],
  [{ attribution: 'network', confirmed: true }, 'info', 'network'],
  [{ attribution: 'page', confirmed: true }, 'bad', 'actionable'],
  [{ attribution: 'page', confirmed: true, actionable: false }, 'info', 'not actionable'],
])('a finding %j is %s: %s', (finding, tone, words) => {
  // An empty message is filled in because the badge doesn't depend on it.
  expect(findingBadge({ message: '', ...finding })).toEqual([tone, words]);
});

// Text that holds JSON is laid out like an object, other text stays as it is, and undefined
// becomes a word instead of failing.
test.each([
  ['{"a":1}', '{\n  "a": 1\n}'],
  ['GET: 504', 'GET: 504'],
  [{ a: [1] }, '{\n  "a": [\n    1\n  ]\n}'],
  [undefined, 'undefined'],
])('%j is shown as %j', (value, text) => {
  expect(indented(value)).toBe(text);
});

test('older jobs stay below the newest page, and none is there twice', () => {
  // "d" is newer than "c".
  const jobs = (ids: string) => [...ids].map((id) => ({ id, createdAt: id }) as VerifyJob);
  // Ids are single letters that serve as dates too, so a whole list can be compared as one word.
  const idsOf = (list: typeof NO_JOBS) => list.jobs.map(({ id }) => id).join('');
  const first = withNewest(NO_JOBS, { jobs: jobs('fe'), nextCursor: 'e' });
  // Nothing older was added by hand yet, so the cursor follows the newest page from "e" to "g".
  expect(withNewest(first, { jobs: jobs('hg'), nextCursor: 'g' }).cursor).toBe('g');
  // "e" comes in both pages and is kept once.
  const both = withOlder(first, { jobs: jobs('edc'), nextCursor: 'c' });
  expect(idsOf(both)).toBe('fedc');
  const later = withNewest(both, { jobs: jobs('gf'), nextCursor: 'f' });
  // With older jobs added, the cursor stays at "c"; moving it to "f" would read the same older
  // jobs again.
  expect([idsOf(later), later.cursor]).toEqual(['gfedc', 'c']);
  // "f" is gone from where it would be.
  expect(idsOf(withNewest(later, { jobs: jobs('ge'), nextCursor: 'e' }))).toBe('gedc');
  // An answer without jobs or cursor counts as a complete, empty list, so the older ones go as
  // well.
  expect(idsOf(withNewest(later, {}))).toBe('');
  // Among those that run, "e" is over, and "f" isn't.
  expect(idsOf(withNewest(first, { jobs: jobs('f'), nextCursor: null }))).toBe('f');
});
