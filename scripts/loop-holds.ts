// Preloaded into the program while it is measured: says each second how long its main thread did nothing else at most. The time
// is the thread's own, so that a busy machine changes little.
import { isMainThread } from 'node:worker_threads';

if (isMainThread) {
  let longest = 0;
  let before = process.threadCpuUsage();
  setInterval(() => {
    const { user, system } = process.threadCpuUsage(before);
    before = process.threadCpuUsage();
    longest = Math.max(longest, Math.round((user + system) / 1000));
  }, 1).unref();
  setInterval(() => {
    console.log(`[held] ${longest}`);
    longest = 0;
  }, 1000).unref();
}
