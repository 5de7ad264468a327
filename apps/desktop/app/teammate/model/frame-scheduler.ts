// Many events may ask for a fresh read at once. They are gathered, and run together once per frame.

export type Box = 'sent' | 'received';

export type ReadJob = { kind: 'lists' } | { kind: 'people' } | { kind: 'ask'; askId: string; box?: Box };

export interface ReadBatch {
  /** Both lists whole; then no single ask is read. */
  lists: boolean;
  people: boolean;
  /** Without a box in both. */
  asks: { askId: string; box?: Box }[];
}

export interface FrameHost {
  raf: ((run: () => void) => number) | null;
  cancelRaf: ((handle: number) => void) | null;
  task(run: () => void): number;
  cancelTask(handle: number): void;
  /** Whether nobody sees the page: no frames are drawn for it then. */
  hidden(): boolean;
}

export function browserFrameHost(): FrameHost {
  const view = globalThis as Partial<Window & typeof globalThis>;
  return {
    raf: view.requestAnimationFrame?.bind(view) ?? null,
    cancelRaf: view.cancelAnimationFrame?.bind(view) ?? null,
    task: (run) => setTimeout(run, 0) as unknown as number,
    cancelTask: (handle) => clearTimeout(handle),
    hidden: () => view.document?.visibilityState === 'hidden',
  };
}

export function createFrameScheduler(run: (batch: ReadBatch) => void, host: FrameHost = browserFrameHost()) {
  let queue: ReadJob[] = [];
  let armed: { by: 'raf' | 'task'; handle: number } | null = null;
  let disposed = false;

  const fire = () => {
    armed = null;
    const jobs = queue;
    queue = [];
    if (!disposed && jobs.length > 0) run(mergeJobs(jobs));
  };

  return {
    add(job: ReadJob): void {
      if (disposed) return;
      queue.push(job);
      // A frame that was asked for just before the page was hidden isn't drawn until somebody looks again.
      const isStuck = armed?.by === 'raf' && host.cancelRaf && host.hidden();
      if (armed && !isStuck) return;
      if (armed && isStuck) host.cancelRaf!(armed.handle);
      armed =
        host.raf && !host.hidden()
          ? { by: 'raf', handle: host.raf(fire) }
          : { by: 'task', handle: host.task(fire) };
    },
    pending: () => queue.length,
    dispose(): void {
      disposed = true;
      queue = [];
      if (armed?.by === 'raf' && host.cancelRaf) host.cancelRaf(armed.handle);
      else if (armed) host.cancelTask(armed.handle);
      armed = null;
    },
  };
}

export function mergeJobs(jobs: readonly ReadJob[]): ReadBatch {
  const asks = new Map<string, Box | undefined>();
  for (const job of jobs) {
    if (job.kind !== 'ask') continue;
    const { askId, box } = job;
    asks.set(askId, !asks.has(askId) || asks.get(askId) === box ? box : undefined);
  }
  const lists = jobs.some(({ kind }) => kind === 'lists');
  return {
    lists,
    people: jobs.some(({ kind }) => kind === 'people'),
    asks: lists ? [] : [...asks].map(([askId, box]) => ({ askId, ...(box && { box }) })),
  };
}
