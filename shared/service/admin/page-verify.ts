// What the staff see of the pages that the service looks through by itself, and repairs.

/** Each does more than the one before: "shadow" proves repairs and writes none. */
export const VERIFY_MODES = ['off', 'shadow', 'repair'] as const;
export type VerifyMode = (typeof VERIFY_MODES)[number];

export const VERIFY_STATUSES = ['QUEUED', 'RUNNING', 'COMPLETED', 'FAILED', 'CANCELLED'] as const;

/** Of the days that were asked for. */
export interface VerifySummary {
  mode: VerifyMode;
  jobs: number;
  withFindings: number;
  /** Repairs that were written. */
  written: number;
  failed: number;
  tokens: number;
  costUsd: number;
}

/** A repair that was tried in a browser. */
export interface FixAttempt {
  round: number;
  /** From 1, in its round. */
  candidate: number;
  proven: boolean;
  /** How many findings it has resolved, and how many are left. */
  resolved: number;
  left: number;
  /** What it changes. */
  summary: string;
}

export interface VerifyFix {
  committed?: boolean;
  allResolved?: boolean;
  /** It waits until nobody writes in the page. */
  fixReady?: boolean;
  proven?: boolean;
  /** Why a proven repair wasn't written. */
  commit?: string;
  tokens?: { in?: number; out?: number };
  /** Missing for those from before there were prices. */
  costUsd?: number;
  attempts?: FixAttempt[];
}

export interface VerifyJob {
  id: string;
  status: string;
  lastError?: string;
  mode: string;
  /** No two have the same. */
  createdAt: string;
  pagePath: string;
  editorPath?: string;
  publishedUrl?: string;
  result?: { reason?: string; fix?: VerifyFix };
}

export interface VerifyJobList {
  /** The newest first. */
  jobs?: VerifyJob[];
  /** Leads to older ones. */
  nextCursor?: string | null;
}

export interface Finding {
  /** "page", or what else is to blame. */
  attribution: string;
  confirmed: boolean;
  actionable?: boolean;
  class?: string;
  severity?: string;
  eleId?: string;
  checkId?: string;
  checkVersion?: number;
  engine?: string;
  message: string;
  evidence?: unknown;
}

export interface LogStep {
  seq: number;
  /** "pv-ai-call", "pv-attempt", "pv-final"; all else belongs to the report. */
  type: string;
  meta: { round?: number; at?: string } & Partial<FixAttempt> & Partial<VerifyCall>;
}

export interface VerifyCall {
  callId: string;
  vendor: string;
  ms: number;
  tokensIn: number;
  tokensOut: number;
}

/** A step with its texts. They are missing where nobody has kept them. */
export interface LogStepBody extends LogStep {
  prompt?: string;
  reply?: string;
  patch?: string;
  findings?: Finding[];
}

export interface VerifyLog {
  job: VerifyJob;
  findings: Finding[];
  steps: LogStep[];
  /** All prompts, replies and repairs were kept. */
  isFull: boolean;
  fix?: VerifyFix;
  /** `until` is there while everything is kept for this page. */
  capture: { pagePath: string; until?: string };
}
