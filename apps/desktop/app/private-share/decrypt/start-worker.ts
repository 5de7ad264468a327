// Starts the worker that opens a sealed delivery; whoever starts it ends it.

export function startDecryptWorker(): Worker {
  return new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'lx-teammate-decrypt' });
}
