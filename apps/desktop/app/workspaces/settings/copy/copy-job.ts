// A copy of a workspace on its way: which folders it takes, how far it is, and where a browser remembers it.
import type { CopyJob } from '#shared/service/workspace-admin.ts';

interface Offered {
  id: string;
}

type Choice = ReadonlySet<string>;

export function choiceState(offered: readonly Offered[], chosen: Choice): 'none' | 'some' | 'all' {
  const { length } = chosenIds(offered, chosen);
  if (length === 0) return 'none';
  return length === offered.length ? 'all' : 'some';
}

export function toggleFolder(chosen: Choice, id: string): Set<string> {
  const next = new Set(chosen);
  if (!next.delete(id)) next.add(id);
  return next;
}

export function toggleAll(offered: readonly Offered[], chosen: Choice): Set<string> {
  return new Set(choiceState(offered, chosen) === 'all' ? [] : offered.map(({ id }) => id));
}

/** In the order in which they are offered. */
export function chosenIds(offered: readonly Offered[], chosen: Choice): string[] {
  return offered.map(({ id }) => id).filter((id) => chosen.has(id));
}

/** A folder on its way never counts as whole. */
const MOST_OF_A_FOLDER = 0.98;

/** From 0 to 1. */
export function progressShare(job: Pick<CopyJob, 'view' | 'folders'> | null): number {
  if (!job) return 0;
  if (job.view === 'done') return 1;
  if (job.folders.length === 0) return 0;
  const parts = job.folders.map(({ state, done, total }) => {
    if (state === 'done') return 1;
    return state === 'copying' && total > 0 ? Math.min(1, done / total) * MOST_OF_A_FOLDER : 0;
  });
  const sum = parts.reduce((all, part) => all + part, 0);
  return Math.min(1, Math.max(0, sum / job.folders.length));
}

export function isSettled({ view }: Pick<CopyJob, 'view'>): boolean {
  return view === 'done' || view === 'failed' || view === 'interrupted';
}

/** Until the job is asked for again, by the time for which it has been followed. */
export function pollDelay(followedMs: number): number {
  return followedMs < 120_000 ? 1500 : 4000;
}

export function resumeKey(workspaceId: string): string {
  return `lx:ws-clone:${workspaceId}`;
}

/** The job that was started last from this workspace, or an empty text. */
export function readResume(workspaceId: string): string {
  try {
    return localStorage.getItem(resumeKey(workspaceId)) ?? '';
  } catch {
    return '';
  }
}

/** An empty id forgets it. */
export function writeResume(workspaceId: string, jobId: string): void {
  try {
    if (jobId) localStorage.setItem(resumeKey(workspaceId), jobId);
    else localStorage.removeItem(resumeKey(workspaceId));
  } catch {
    // The copy goes on; only this browser won't find it again.
  }
}
