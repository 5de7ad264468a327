// The list of verifications: its newest page is read again and again, older ones are added by hand.
import type { VerifyJob, VerifyJobList } from '#shared/service/admin/page-verify.ts';

export interface JobList {
  jobs: readonly VerifyJob[];
  /** Leads to older ones; null when there are none. Undefined before the first answer. */
  cursor: string | null | undefined;
  /** There is more than the newest page. */
  hasOlder: boolean;
}

export const NO_JOBS: JobList = { jobs: [], cursor: undefined, hasOlder: false };

/** What was added of older ones stays below the newest page. */
export function withNewest(list: JobList, { jobs: head = [], nextCursor = null }: VerifyJobList): JobList {
  // Nothing is older: that is the whole list. Of those with a filter, whatever is over has left it.
  if (nextCursor === null) return { jobs: head, cursor: null, hasOlder: false };
  const oldest = head.at(-1)?.createdAt ?? '';
  const known = new Set(head.map(({ id }) => id));
  const older = list.jobs.filter(({ id, createdAt }) => !known.has(id) && createdAt < oldest);
  const follows = list.cursor === undefined || !list.hasOlder;
  return { ...list, jobs: [...head, ...older], cursor: follows ? nextCursor : list.cursor };
}

export function withOlder(list: JobList, { jobs: more = [], nextCursor = null }: VerifyJobList): JobList {
  const known = new Set(list.jobs.map(({ id }) => id));
  const jobs = [...list.jobs, ...more.filter(({ id }) => !known.has(id))];
  return { jobs, cursor: nextCursor, hasOlder: true };
}
