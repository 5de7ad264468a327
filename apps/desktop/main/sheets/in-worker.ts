// Conversions run in a thread of their own: a large or broken file neither holds up the program nor takes it along.
import { Worker } from 'node:worker_threads';
import { limitHeldMemory } from '../threads/held-memory.ts';
import type { ConversionAnswer, ConversionTask, ConversionTasks } from './conversion-worker.ts';

/** A file that needs more is refused, in the thread's heap or beside it. */
const MOST_MEMORY_MB = 3072;
/** So is one that takes longer. */
const MOST_TIME_MS = 300_000;

export function convertInWorker<Kind extends keyof ConversionTasks>(
  kind: Kind,
  task: ConversionTasks[Kind]['task'],
  { deadlineMs = MOST_TIME_MS, memoryMb = MOST_MEMORY_MB }: { deadlineMs?: number; memoryMb?: number } = {},
): Promise<ConversionTasks[Kind]['result']> {
  return new Promise((resolve, reject) => {
    const workerData: ConversionTask = { kind, task };
    const worker = new Worker(new URL('./conversion-worker.ts', import.meta.url), {
      workerData,
      resourceLimits: { maxOldGenerationSizeMb: memoryMb },
    });
    const refuse = (reason: string): void => {
      void worker.terminate();
      reject(new Error(reason));
    };
    const timer = setTimeout(() => refuse(`the conversion took longer than ${deadlineMs} ms`), deadlineMs);
    const stopLooking = limitHeldMemory(worker, memoryMb, () =>
      refuse(`the conversion took more than ${memoryMb} MB`),
    );
    worker.once('exit', () => {
      clearTimeout(timer);
      stopLooking();
    });
    worker.once('message', (answer: ConversionAnswer) => {
      void worker.terminate();
      if (answer.ok) resolve(answer.result as ConversionTasks[Kind]['result']);
      else reject(Object.assign(new Error(answer.message), { name: answer.name }));
    });
    worker.once('error', reject);
    worker.once('exit', (code) => reject(new Error(`the conversion ended with ${code}`)));
  });
}
