// What the staff see of work that goes on by itself: answers that are graded, and jobs that run at set times.

export interface GradingRun {
  gradingRunId: string;
  /** "PARTIAL" when a seat has failed or was stopped, so that some answers have no verdict; "EMPTY" without answers. */
  status: string;
  quiz: string;
  startedAt?: string;
  /** Null while it is at work. */
  finishedAt: string | null;
  durationSeconds?: number;
  answers: number;
  panelVerdicts: number;
  needReview: number;
  /** By the size of a panel, how many had it. */
  panelSizes: Record<string, number>;
  /** From 0 to 1; null without a verdict. */
  avgPanelAgreement: number | null;
  vendors: string[];
  /** By their status. Missing once they are gone. */
  jobs?: Record<string, number>;
}

/** One seat of an answer's panel. */
export interface GradingJob {
  id: string;
  status: string;
  quiz: string;
  answer: number;
  seat: number;
  vendor: string;
  startedAt?: string;
}

export interface GradingWork {
  panel: { configuredSize: number };
  /** Of the last day, the newest first. */
  runs: GradingRun[];
  /** Of the runs that are at work. */
  jobs: GradingJob[];
}

export interface GradingStop {
  found: boolean;
  cancelled: number;
  /** The other seats of the same answer. */
  siblingsCancelled: number;
  /** Missing when there is no such job. */
  priorStatus?: string;
}

export interface JobLogLine {
  at: string;
  text: string;
  isError?: true;
}

/** A page that a job has touched. */
export interface JobPage {
  path: string;
  /** "done", "present", "running", "queued", or why not. */
  status: string;
}

export interface JobRun {
  runId: string;
  startedAt: string;
  trigger: string;
  triggeredBy?: { email: string };
  durationMs: number;
  /** Missing while it is at work. */
  ok?: boolean;
  error?: string;
  message?: string;
  log?: JobLogLine[];
  details?: { pages?: JobPage[]; [name: string]: unknown };
}

export interface ScheduledJob {
  id: string;
  name: string;
  /** When it runs, in words. */
  schedule: string;
  /** "ok", "failed", "in-flight", "never-run" or "idle". */
  state: string;
  /** The newest first. */
  runs: JobRun[];
}

export interface ScheduledJobList {
  jobs: ScheduledJob[];
}
