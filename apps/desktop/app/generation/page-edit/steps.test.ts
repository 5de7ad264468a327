import { expect, it } from 'vitest';
import type { InlineEditJobState } from '#shared/page/making/page-edit-job.ts';
import { progressOf, remainingOf, stepsFor } from './steps.ts';

const running = (phase: string, spent: number, estimateMs?: number): [InlineEditJobState, number] => [
  { jobId: 'j', status: 'running', phase, startedAt: 1000, ...(estimateMs && { estimateMs }) },
  1000 + spent,
];

it.each([
  [10_000, 60_000, { kind: 'left', ms: 50_000 }],
  [59_000, 120_000, { kind: 'left', ms: 75_000 }],
  [27_000, 30_000, { kind: 'almost' }],
  [45_000, 30_000, { kind: 'longer' }],
])('after %i of %i ms tells %o', (spent, estimate, left) => {
  expect(remainingOf(...running('writing', spent, estimate))).toEqual(left);
});

it('moves on with time, never leaps for a short estimate, and ends only with the job', () => {
  const [view, now] = running('writing', 4000, 5000);
  expect(progressOf(view, now)).toBeCloseTo(1 - Math.exp(-0.8));
  expect(progressOf(...running('writing', 1e9))).toBe(0.96);
  expect(progressOf({ jobId: 'j', status: 'done', edits: 1, changed: [] }, now)).toBe(1);
  expect(remainingOf(...running('saving', 1))).toEqual({ kind: 'almost' });
});

it('lists looking up only where it happens', () => {
  const keys = (phase: string, saw: boolean) =>
    stepsFor(running(phase, 1)[0], saw).map(({ key, state }) => `${key} ${state}`);
  expect(keys('writing', false)).toEqual(['read done', 'write active', 'check todo']);
  expect(keys('finding_pictures', false)).toEqual(['read done', 'lookup active', 'write todo', 'check todo']);
  expect(keys('writing', true)).toContain('lookup done');
});
