// Has files sealed by a worker, so that the page never stops for it. The worker ends when there is nothing left to do.
import type { FileToSeal, SealedFile } from './seal-file.ts';
import type { SealAnswer } from './seal-worker.ts';

const IDLE_MS = 30_000;

interface Waiting {
  resolve(sealed: SealedFile): void;
  reject(error: Error): void;
}

let worker: Worker | null = null;
let idle: ReturnType<typeof setTimeout> | undefined;
let count = 0;
/**
 * Keyed by the number sent along with each file, since several may be under way at once. An entry
 * leaves with its answer, and an empty map means that the worker has nothing to do.
 */
const waiting = new Map<number, Waiting>();

export function sealAside(file: FileToSeal): Promise<SealedFile> {
  // Otherwise a timer from an earlier answer could end the worker while it seals this file.
  clearTimeout(idle);
  worker ??= start();
  const id = ++count;
  const sealed = new Promise<SealedFile>((resolve, reject) => waiting.set(id, { resolve, reject }));
  worker.postMessage({ id, file });
  return sealed;
}

function start(): Worker {
  const started = new Worker(new URL('./seal-worker.ts', import.meta.url), {
    type: 'module',
    name: 'lx-photo-link',
  });
  started.onmessage = ({ data }: MessageEvent<SealAnswer>) => {
    const asked = waiting.get(data.id);
    waiting.delete(data.id);
    if ('failed' in data) asked?.reject(Object.assign(new Error('not sealed'), { code: data.failed }));
    else asked?.resolve({ body: data.body, sha256: data.sha256 });
    if (waiting.size === 0) idle = setTimeout(end, IDLE_MS);
  };
  started.onerror = () => {
    // Copied first, because ending the worker empties the map, and nobody would hear of the
    // failure. The next file starts a new worker.
    const left = [...waiting.values()];
    end();
    for (const { reject } of left) reject(Object.assign(new Error('no worker'), { code: 'no-worker' }));
  };
  return started;
}

function end(): void {
  worker?.terminate();
  worker = null;
  waiting.clear();
}
