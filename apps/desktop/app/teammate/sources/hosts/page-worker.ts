// Calls the page's worker, which starts with the first question. A file that goes is sent by the page, as one that the person
// has chosen by hand.
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { SourcesCall } from '../drive/choose-from-drive.ts';
import type { WorkerAnswer } from '../worker/sources-worker.ts';

let worker: Worker | null = null;
let last = 0;
const waiting = new Map<number, PromiseWithResolvers<unknown>>();

export function callPageWorker(sendChosenFiles: NonNullable<TeammateHost['sendChosenFiles']>): SourcesCall {
  return async (method, ...given) => {
    const answer = await ask(method, given);
    if (method !== 'sources.send') return answer;
    const [targetId] = given as [string];
    await sendChosenFiles(targetId, [answer as File]);
    await ask('sources.end', [targetId, 'sent']);
  };
}

function ask(method: string, given: unknown[]): Promise<unknown> {
  worker ??= start();
  const id = ++last;
  const asked = Promise.withResolvers<unknown>();
  waiting.set(id, asked);
  worker.postMessage({ id, method, given });
  return asked.promise;
}

function start(): Worker {
  const started = new Worker(new URL('../worker/sources-worker.ts', import.meta.url), {
    type: 'module',
    name: 'lx-sources',
  });
  started.onmessage = ({ data }: MessageEvent<WorkerAnswer>) => {
    // The PDF reader in it has words of its own for the page.
    const asked = waiting.get(data.id);
    if (!asked) return;
    waiting.delete(data.id);
    if ('code' in data) asked.reject(Object.assign(new Error(data.code), { code: data.code }));
    else asked.resolve(data.value);
  };
  started.onerror = () => {
    started.terminate();
    worker = null;
    for (const { reject } of waiting.values())
      reject(Object.assign(new Error('no worker'), { code: 'NO_WORKER' }));
    waiting.clear();
  };
  return started;
}
