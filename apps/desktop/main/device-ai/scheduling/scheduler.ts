// Shares the engine's time: what the person waits for goes first, and what is read ahead goes in pieces so small that
// nobody notices.

export interface SchedulerJob {
  id: string;
  priority: 'fg' | 'bg';
  phase: 'read' | 'write';
  /** Tokens left in this phase. */
  remaining: number;
}

export interface RateSample {
  tokens: number;
  ms: number;
  /** Where in the slot the reading began. */
  depth: number;
}

export interface Scheduler {
  /** How many tokens the job's next request may take; 0 when it has to wait. */
  nextChunk(job: SchedulerJob): number;
  record(jobId: string, sample: RateSample): void;
  mustYield(job: SchedulerJob, now: number): boolean;
  /** The person typed. */
  keystroke(now: number): void;
  setForegroundWaiting(isWaiting: boolean): void;
  /** Forgets a job that has ended. */
  drop(jobId: string): void;
}

const CHUNK_S = 0.075;
const LEAST_CHUNK = 32;
const WRITE_CHUNK = 64;
const AFTER_KEY_MS = 1500;
/** A slot is read more slowly the more it holds. */
const BAND = 4096;

export function createScheduler({ readRate0, now }: { readRate0: number; now: () => number }): Scheduler {
  if (!(readRate0 > 0)) throw new Error('readRate0 must be positive');
  /** Tokens a second, by how deep in the slot. */
  const rates = new Map<number, number>();
  const jobs = new Map<string, { phase: SchedulerJob['phase']; depth: number }>();
  let lastKey = Number.NEGATIVE_INFINITY;
  let foregroundWaits = false;

  const mustYield: Scheduler['mustYield'] = ({ priority, phase }, time) =>
    priority === 'bg' && (foregroundWaits || (phase === 'read' && time - lastKey < AFTER_KEY_MS));

  return {
    mustYield,
    nextChunk(job) {
      const depth = jobs.get(job.id)?.depth ?? 0;
      jobs.set(job.id, { phase: job.phase, depth });
      if (job.remaining <= 0) return 0;
      if (job.priority === 'fg') return job.remaining;
      if (mustYield(job, now())) return 0;
      if (job.phase === 'write') return Math.min(job.remaining, WRITE_CHUNK);
      const rate = rates.get(Math.floor(depth / BAND)) ?? readRate0;
      return Math.min(job.remaining, Math.max(LEAST_CHUNK, Math.floor(rate * CHUNK_S)));
    },
    record(id, { tokens, ms, depth }) {
      const job = jobs.get(id);
      if (job?.phase !== 'read' || !(tokens > 0) || !(ms > 0) || !(depth >= 0)) return;
      const band = Math.floor(depth / BAND);
      const seen = (tokens * 1000) / ms;
      const before = rates.get(band);
      rates.set(band, before === undefined ? seen : (before + seen) / 2);
      job.depth = depth + tokens;
    },
    keystroke: (time) => {
      lastKey = time;
    },
    setForegroundWaiting: (isWaiting) => {
      foregroundWaits = isWaiting;
    },
    drop: (id) => void jobs.delete(id),
  };
}
