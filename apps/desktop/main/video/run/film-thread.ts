// The way to the thread that does a film's heavy work. Ending it ends whatever it is doing.
import { type Transferable, Worker } from 'node:worker_threads';
import type { FilmAnswer, FilmRequest, FilmTasks } from './film-worker.ts';

export interface FilmThread {
  /** What stands in `given` belongs to the thread afterwards. */
  ask<Kind extends keyof FilmTasks>(
    kind: Kind,
    task: FilmTasks[Kind]['task'],
    given?: readonly Transferable[],
  ): Promise<FilmTasks[Kind]['result']>;
  end(): void;
}

const MOST_MEMORY_MB = 4096;

export function startFilmThread(): FilmThread {
  const worker = new Worker(new URL('./film-worker.ts', import.meta.url), {
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
  });
  const waiting = new Map<number, PromiseWithResolvers<never>>();
  let lastId = 0;
  let ended: Error | null = null;
  const end = (error: Error) => {
    ended ??= error;
    for (const { reject } of waiting.values()) reject(ended);
    waiting.clear();
  };
  worker.on('message', ({ id, ...answer }: FilmAnswer) => {
    const asked = waiting.get(id);
    waiting.delete(id);
    if ('result' in answer) asked?.resolve(answer.result as never);
    else asked?.reject(Object.assign(new Error(answer.message), { name: answer.name }));
  });
  worker.on('error', end);
  worker.on('exit', () => end(new Error('the thread has ended')));
  return {
    ask(kind, task, given = []) {
      const asked = Promise.withResolvers<never>();
      if (ended) return Promise.reject(ended);
      waiting.set(++lastId, asked);
      worker.postMessage({ id: lastId, kind, task } satisfies FilmRequest, given);
      return asked.promise;
    },
    end: () => void worker.terminate(),
  };
}
