// A DOCX file becomes a document page beside it. The service does that as a job, which is asked how far it has come.

import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { followJob } from '../../core/service/follow-job.ts';

export interface ConversionPhase {
  /** The job's own word; "reading" at first. */
  phase: string;
  done: number;
  total: number;
}

/** Its message is the job's own, or empty. */
export class DocConvertError extends Error {
  override name = 'DocConvertError';
}

/** Answers the new page's path. */
export async function convertDocxToDocPage(
  path: string,
  onPhase?: (now: ConversionPhase) => void,
): Promise<string> {
  onPhase?.({ phase: 'reading', done: 0, total: 0 });
  const jobId = (await ask(ROUTE, { path }))?.jobId;
  if (!jobId) throw new DocConvertError();
  const end = await followJob({
    firstMs: POLL_MS,
    everyMs: POLL_MS,
    mostLooks: MOST_POLLS,
    ask: () => ask(`${ROUTE}/${encodeURIComponent(jobId)}`),
    hear(job) {
      if (!job || (job.phase === 'done' && job.path) || job.phase === 'error') return job ?? undefined;
      onPhase?.({ phase: job.phase ?? 'reading', done: job.done ?? 0, total: job.total ?? 0 });
      return undefined;
    },
  });
  if (end?.phase !== 'done' || !end.path) throw new DocConvertError(end?.error ?? '');
  return end.path;
}

const ROUTE = '/files/convert-to-doc';
const POLL_MS = 400;
const MOST_POLLS = 750;

type JobAnswer = Partial<ConversionPhase & { jobId: string; path: string; error: string }>;

/** Null for every kind of failure. */
async function ask(route: string, body?: object): Promise<JobAnswer | null> {
  try {
    const response = await fetch(apiUrl(route), {
      method: body ? 'POST' : 'GET',
      headers: { ...(body && { 'Content-Type': 'application/json' }), ...credentialHeaders() },
      credentials: 'include',
      body: body && JSON.stringify(body),
    });
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}
