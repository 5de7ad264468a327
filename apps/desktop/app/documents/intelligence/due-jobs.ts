// When the open page is read again: a check of its sense waits until the person pauses, its look until the layout changes.
import type { PageIntelJobId } from '#shared/documents/intelligence/items.ts';

export interface AskedJob {
  at: number;
  /** What was sent. */
  reading: string;
  /** The page alone, without where the person stands in it. */
  content?: string;
  layout: string;
  /** The slide that was on stage. */
  slide?: number;
}

export interface JobState {
  now: number;
  asked: Partial<Record<PageIntelJobId, AskedJob>>;
  /** What would be sent now. */
  reading: string;
  content?: string;
  /** Whatever has changed is asked again at once. */
  fresh?: boolean;
  lastEditAt: number;
  layout: string;
  slideChanged?: boolean;
}

export const QUIET_MS = 8000;
export const CHECK_EVERY_MS = 60_000;

/** The jobs to ask now, and when to look again. */
export function dueJobs(
  jobs: readonly PageIntelJobId[],
  state: JobState,
): { due: PageIntelJobId[]; nextInMs: number | null } {
  const { now, asked, reading, content, fresh, lastEditAt, layout, slideChanged } = state;
  let nextInMs: number | null = null;
  const due = jobs.filter((job) => {
    const last = asked[job];
    if (!last) return true;
    const isCheck = job === 'semantic-check';
    if (isCheck && (last.content ?? last.reading) === (content ?? reading)) return false;
    if (last.reading === reading) return false;
    if (fresh) return true;
    if (job === 'look') return last.layout !== layout || slideChanged === true;
    if (!isCheck) return true;
    const wait = Math.max(lastEditAt + QUIET_MS, last.at + CHECK_EVERY_MS) - now;
    if (wait <= 0) return true;
    nextInMs = Math.min(nextInMs ?? wait, wait);
    return false;
  });
  return { due, nextInMs };
}
