// The placeholder that waits in the open page for what a job makes. Whoever stops the job, or has its work already, takes the job
// off it.
import { PENDING_JOB_ATTR } from '#shared/page/making/pending-block.ts';
import { livePageCopy } from './page-copy.ts';

export function blockAwaiting(jobId: string): Element | null {
  const doc = livePageCopy()?.copy.source.current?.doc;
  return doc?.querySelector(`[${PENDING_JOB_ATTR}="${CSS.escape(jobId)}"]`) ?? null;
}
