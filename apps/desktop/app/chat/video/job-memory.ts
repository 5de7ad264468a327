// The film that is being made for a conversation, or was made last, for when the window is loaded again.
import type { VideoFlowState } from './flow-state.ts';

export interface RememberedJob {
  jobId: string;
  title?: string;
  /** It is there, and so is its card: that leads to it wherever it goes. */
  isMade?: boolean;
  /** What it is made of: when the making fails, the person goes on with it. */
  flow?: VideoFlowState;
}

const PREFIX = 'lx-sv-job:';

/** Of what a tab can keep, a tenth or so: the words that are being written elsewhere lie there, too. */
const MOST_KEPT = 500_000;

/** Without a job, what was remembered is forgotten. */
export function remember(threadId: string, job: RememberedJob | null): void {
  try {
    if (job) sessionStorage.setItem(PREFIX + threadId, recordOf(job));
    else sessionStorage.removeItem(PREFIX + threadId);
  } catch {
    // The film is made all the same.
  }
}

/** Of a long film, the scenes stay without their pictures. */
function recordOf(job: RememberedJob): string {
  const whole = JSON.stringify(job);
  const { flow } = job;
  if (whole.length <= MOST_KEPT || !flow?.plan) return whole;
  return JSON.stringify({ ...job, flow: { ...flow, plan: { ...flow.plan, stills: {} } } });
}

export function recall(threadId: string): RememberedJob | null {
  try {
    const job = JSON.parse(sessionStorage.getItem(PREFIX + threadId) ?? 'null');
    return typeof job?.jobId === 'string' ? job : null;
  } catch {
    return null;
  }
}
