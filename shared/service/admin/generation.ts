// What the staff see of the AI's work: its queue, its runs, and the calls to those who answer.

export interface QueueJob {
  id: string;
  status: string;
  /** Whoever works at it hasn't been heard of for too long. */
  leaseExpired: boolean;
  pagePath: string;
  person: string;
  waitedSec: number;
  /** Null before it has begun. */
  runSec: number | null;
  attempts: number;
  maxAttempts: number;
}

export interface GenQueue {
  /** The oldest first. */
  jobs: QueueJob[];
  /** Counted with those that are too many to be sent, as are the others. */
  total: number;
  waiting: number;
  running: number;
  stale: number;
}

export interface GenRunRow {
  generationId: string;
  status: string;
  pagePath: string;
  person: string;
  actorType?: string;
  country?: string;
  createdAt: string;
  /** Null before it has begun. */
  runSec: number | null;
  /** Of most of its calls. */
  vendor?: string;
  callCount: number;
  localCount: number;
  claudeCount: number;
  fallbackCount: number;
  costUsd: number;
  lastError?: string;
  attempts?: number;
  maxAttempts?: number;
}

export interface GenRunList {
  /** The newest first. */
  items: GenRunRow[];
  total: number;
}

export interface GenRunCall {
  id: string;
  at: string;
  callId: string;
  vendor: string;
  outcome: string;
  fellBack: boolean;
  ms: number;
  tokensIn: number;
  tokensOut: number;
  costUsd: number;
}

export interface GenRunDetail extends GenRunRow {
  calls: GenRunCall[];
}

/** The calls of one kind to one vendor. */
export interface AiCallGroup {
  callId: string;
  vendor: string;
  calls: number;
  outcomes: Record<string, number>;
  fellBack: number;
  /** On average. */
  ms: number;
  /** In what the vendor bills by. */
  billed: number;
  unit: string;
  costUsd: number;
}

export interface AiCallBucket {
  from: string;
  /** By vendor. */
  calls: Record<string, number>;
  failed: number;
  costUsd: number;
}

export interface AiCallFigures {
  groups: AiCallGroup[];
  buckets: AiCallBucket[];
}
