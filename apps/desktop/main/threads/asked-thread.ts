// A thread beside the program's own that does what it is asked, one kind of task or another. Its script calls `answerAsks`;
// whoever wants something of it calls `startThread`.
import {
  type MessagePort,
  parentPort,
  type ResourceLimits,
  type Transferable,
  Worker,
} from 'node:worker_threads';

/** What each kind of task is given, and what comes of it. */
type Tasks<Kinds> = { [Kind in keyof Kinds]: { task: unknown; result: unknown } };

export interface AskedThread<Kinds extends Tasks<Kinds>> {
  /** What stands in `given` belongs to the thread afterwards. */
  ask<Kind extends keyof Kinds>(
    kind: Kind,
    task: Kinds[Kind]['task'],
    given?: readonly Transferable[],
  ): Promise<Kinds[Kind]['result']>;
  /** Whatever it is doing ends, too, and fails. */
  end(): void;
}

interface Request {
  id: number;
  kind: PropertyKey;
  task: unknown;
}

type Answer = { id: number } & ({ result: unknown } | { name: string; message: string });

export function startThread<Kinds extends Tasks<Kinds>>(
  script: URL,
  resourceLimits?: ResourceLimits,
): AskedThread<Kinds> {
  const worker = new Worker(script, { resourceLimits });
  const { ask, end } = askOver<Kinds>(worker);
  worker.on('error', end);
  worker.on('exit', () => end(new Error('the thread has ended')));
  return { ask, end: () => void worker.terminate() };
}

/** At the other end `answerOver` answers. */
export function askOver<Kinds extends Tasks<Kinds>>(port: MessagePort | Worker) {
  const waiting = new Map<number, PromiseWithResolvers<never>>();
  let lastId = 0;
  let ended: Error | null = null;
  port.on('message', ({ id, ...answer }: Answer) => {
    const asked = waiting.get(id);
    waiting.delete(id);
    if ('result' in answer) asked?.resolve(answer.result as never);
    else asked?.reject(Object.assign(new Error(answer.message), answer));
  });
  const ask: AskedThread<Kinds>['ask'] = (kind, task, given = []) => {
    const asked = Promise.withResolvers<never>();
    if (ended) return Promise.reject(ended);
    waiting.set(++lastId, asked);
    port.postMessage({ id: lastId, kind, task } satisfies Request, [...given]);
    return asked.promise;
  };
  const end = (error: Error) => {
    ended ??= error;
    for (const { reject } of waiting.values()) reject(ended);
    waiting.clear();
  };
  return { ask, end };
}

type Work<Kinds extends Tasks<Kinds>> = {
  [Kind in keyof Kinds]: (task: Kinds[Kind]['task']) => Promise<Kinds[Kind]['result']>;
};

/** In the thread. */
export function answerAsks<Kinds extends Tasks<Kinds>>(work: Work<Kinds>): void {
  if (parentPort) answerOver(parentPort, work);
}

const givenWith = new WeakMap<object, readonly Transferable[]>();

/** An answer whose buffers belong to whoever has asked. */
export function giving<Result extends object>(result: Result, given: readonly Transferable[]): Result {
  givenWith.set(result, given);
  return result;
}

/** A failure keeps its name, words, code and status. */
export function answerOver<Kinds extends Tasks<Kinds>>(port: MessagePort, work: Work<Kinds>): void {
  port.on('message', async ({ id, kind, task }: Request) => {
    const answer = (about: object, given: readonly Transferable[] = []) =>
      port.postMessage({ id, ...about } as Answer, [...given]);
    try {
      const result = await (work[kind as keyof Kinds] as (task: unknown) => Promise<unknown>)(task);
      answer({ result }, givenWith.get(Object(result)));
    } catch (error) {
      const { name, message } = error instanceof Error ? error : new Error(String(error));
      const { code, status } = Object(error) as { code?: unknown; status?: unknown };
      answer({
        name,
        message,
        ...(typeof code === 'string' && { code }),
        ...(typeof status === 'number' && { status }),
      });
    }
  });
}
