// The AI jobs that run on this computer. Whoever drives a job keeps renewing its lease; a job that was stopped, has ended
// or was left alone refuses every later step.
import { randomUUID } from 'node:crypto';

export type JobStatus = 'QUEUED' | 'RUNNING' | 'COMPLETED' | 'FAILED' | 'CANCELLED';

export interface LocalJob<Payload = unknown> {
  readonly id: string;
  /** What the job works on. That may get another name. */
  key: string;
  readonly payload: Payload;
  readonly createdAt: number;
  status: JobStatus;
  resultRef: JobResult | null;
  lastError: string | null;
  /** When the job lapses. */
  leaseUntil: number;
}

export interface JobResult {
  progress?: Record<string, unknown>;
  [field: string]: unknown;
}

export const LEASE_MS = 60_000;
export const LAPSED = 'lapsed';
const KEPT_MS = 30 * 60_000;

export class LocalJobTable<Payload = unknown> {
  readonly #jobs = new Map<string, LocalJob<Payload>>();
  readonly #now: () => number;

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  insert(key: string, payload: Payload, progress: Record<string, unknown>): LocalJob<Payload> {
    this.#sweep();
    const now = this.#now();
    const job: LocalJob<Payload> = {
      id: randomUUID(),
      key,
      payload,
      createdAt: now,
      status: 'RUNNING',
      resultRef: { progress },
      lastError: null,
      leaseUntil: now + LEASE_MS,
    };
    this.#jobs.set(job.id, job);
    return job;
  }

  get(id: string): LocalJob<Payload> | undefined {
    const job = this.#jobs.get(id);
    if (job) this.isLive(job);
    return job;
  }

  running(id: string): LocalJob<Payload> | undefined {
    const job = this.#jobs.get(id);
    return job && this.isLive(job) ? job : undefined;
  }

  live(): LocalJob<Payload>[] {
    return [...this.#jobs.values()].filter((job) => this.isLive(job));
  }

  liveOn(key: string): boolean {
    return this.live().some((job) => job.key === key);
  }

  /** One whose lease has run out fails here. */
  isLive(job: LocalJob<Payload>): boolean {
    if (job.status !== 'RUNNING' && job.status !== 'QUEUED') return false;
    if (this.#now() < job.leaseUntil) return true;
    Object.assign(job, { status: 'FAILED', lastError: LAPSED });
    return false;
  }

  /** Merges the fields into the job's result and renews its lease; false when the job no longer runs. */
  setProgress(job: LocalJob<Payload>, fields: JobResult): boolean {
    if (!this.isLive(job)) return false;
    job.resultRef = { ...job.resultRef, ...fields };
    job.leaseUntil = this.#now() + LEASE_MS;
    return true;
  }

  /** The first end stands: false when the job no longer runs. */
  end(
    job: LocalJob<Payload>,
    status: 'COMPLETED' | 'FAILED' | 'CANCELLED',
    resultRef: JobResult | null = null,
    lastError: string | null = null,
  ): boolean {
    if (!this.isLive(job)) return false;
    Object.assign(job, { status, resultRef, lastError, leaseUntil: this.#now() });
    return true;
  }

  #sweep(): void {
    const old = this.#now() - KEPT_MS;
    for (const job of this.#jobs.values())
      if (!this.isLive(job) && job.leaseUntil < old) this.#jobs.delete(job.id);
  }
}
