// The film that is being made for a conversation, for when the window is loaded again.
import type { VideoFlowState } from './flow-state.ts';

export interface RememberedJob {
  jobId: string;
  title?: string;
  /** What it is made of: when the making fails, the person goes on with it. */
  flow?: VideoFlowState;
}

const PREFIX = 'lx-sv-job:';

/** Without a job, what was remembered is forgotten. */
export function remember(threadId: string, job: RememberedJob | null): void {
  // There may be no room for the pictures of a long film's scenes.
  if (!put(threadId, job) && job?.flow?.plan)
    put(threadId, { ...job, flow: { ...job.flow, plan: { ...job.flow.plan, stills: {} } } });
}

function put(threadId: string, job: RememberedJob | null): boolean {
  try {
    if (job) sessionStorage.setItem(PREFIX + threadId, JSON.stringify(job));
    else sessionStorage.removeItem(PREFIX + threadId);
    return true;
  } catch {
    // The film is made all the same.
    return false;
  }
}

export function recall(threadId: string): RememberedJob | null {
  try {
    const job = JSON.parse(sessionStorage.getItem(PREFIX + threadId) ?? 'null');
    return typeof job?.jobId === 'string' ? job : null;
  } catch {
    return null;
  }
}
