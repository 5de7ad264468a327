// Preloaded into the program while it is measured: says now and then how much processor time it has used since its start, and how
// much memory it holds; where Node was started with `--expose-gc`, without what nobody needs any more.
import { isMainThread } from 'node:worker_threads';

const TELLS_EVERY_MS = 2000;

if (isMainThread) {
  setInterval(() => {
    const { user, system } = process.cpuUsage();
    globalThis.gc?.();
    const heap = process.memoryUsage().heapUsed;
    console.log(`[uses] ${JSON.stringify({ seconds: (user + system) / 1e6, heap: heap / 1e6 })}`);
  }, TELLS_EVERY_MS).unref();
}
