/*
 * Drives the job table with a clock moved by hand, so that leases and the clearing of old jobs are
 * tested without waiting.
 */
import { expect, test } from 'vitest';
import { LEASE_MS, LocalJobTable } from './job-table.ts';

test('a job runs as long as its lease is renewed, and its first end stands', () => {
  let now = 0;
  const table = new LocalJobTable(() => now);
  const job = table.insert('page', {}, { label: 'writing' });
  now += LEASE_MS - 1;
  expect(table.setProgress(job, { progress: { label: 'saving' } })).toBe(true);
  // The clock stands at 119998, beyond the first lease's end at 60000; the renewal at 59999
  // carries the job to 119999.
  now += LEASE_MS - 1;
  expect(table.liveOn('page')).toBe(true);
  expect(table.end(job, 'CANCELLED')).toBe(true);
  expect(table.end(job, 'COMPLETED')).toBe(false);
  expect(table.setProgress(job, {})).toBe(false);
  expect(table.liveOn('page')).toBe(false);
  expect(table.get(job.id)).toMatchObject({ status: 'CANCELLED' });

  const left = table.insert('page', {}, {});
  now += LEASE_MS;
  expect(table.running(left.id)).toBeUndefined();
  expect(table.get(left.id)).toMatchObject({ status: 'FAILED', lastError: 'lapsed' });
  // Old jobs are cleared on insert, hence the insert under another key.
  now += 3_600_000;
  table.insert('other', {}, {});
  expect(table.get(job.id)).toBeUndefined();
});
