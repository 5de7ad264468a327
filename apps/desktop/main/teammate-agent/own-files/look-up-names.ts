/*
 * Turns messages to and from a worker thread into promises. Each question gets a number and waits
 * in a map under it until an answer with the same number settles it. A thread that fails or exits
 * rejects whatever still waits, and the next question starts another.
 */
import { Worker } from 'node:worker_threads';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { AgentError } from '../agent-error.ts';
import type { NamesAnswer, NamesAsked } from './names-thread.ts';

export interface NamesLookUp {
  /** Fails while the index isn't there yet. */
  ask(asked: Omit<NamesAsked, 'id'>): Promise<FindRow[]>;
  /**
   * The thread's exit then rejects what still waits with INDEX_ENDED.
   */
  end(): Promise<void>;
}

/** The thread starts with the first question, and again after it has ended for whatever reason. */
export function lookUpNames(): NamesLookUp {
  const waiting = new Map<number, { resolve(rows: FindRow[]): void; reject(error: Error): void }>();
  let thread: Worker | null = null;
  let last = 0;

  function start(): Worker {
    const worker = new Worker(new URL('./names-thread.ts', import.meta.url));
    const lost = () => {
      if (thread === worker) thread = null;
      for (const { reject } of waiting.values()) reject(new AgentError('INDEX_ENDED', 500));
      waiting.clear();
    };
    worker.on('message', (answer: NamesAnswer) => {
      const asked = waiting.get(answer.id);
      waiting.delete(answer.id);
      if ('error' in answer) asked?.reject(new AgentError(answer.error, 500));
      else asked?.resolve(answer.rows);
    });
    worker.on('error', lost);
    worker.on('exit', lost);
    // Without this, an idle thread would keep the process from exiting.
    worker.unref();
    return worker;
  }

  return {
    ask(asked) {
      thread ??= start();
      const id = ++last;
      return new Promise((resolve, reject) => {
        // Noted before the question is posted, so that its answer always finds it.
        waiting.set(id, { resolve, reject });
        thread!.postMessage({ ...asked, id } satisfies NamesAsked);
      });
    },
    async end() {
      await thread?.terminate();
    },
  };
}
