// Reads one file after another in a thread of its own, within limits of time and memory.
import { Worker } from 'node:worker_threads';
import { limitHeldMemory } from '../../../threads/held-memory.ts';
import type { FileReading } from '../file-index.ts';

const LONGEST_MS = 30_000;
const MOST_MEMORY_MB = 1024;
/** A larger file is found by its name, and by what its headers say. */
const MOST_BYTES = 64 * 2 ** 20;

export const NOTHING: FileReading = {
  state: 'none',
  text: '',
  sha256: '',
  family: null,
  periods: null,
  sensitive: [],
  paper: null,
  literals: [],
  media: {},
};

export interface FileToRead {
  path: string;
  name: string;
  /** The shared folder, outside of which nothing is read. */
  root: string;
  isLarge?: boolean;
}

export interface FileReader {
  /** Never fails: a file that can't be read has no words. */
  read(file: FileToRead & { sizeBytes: number }): Promise<FileReading>;
  end(): void;
}

export function fileReader(): FileReader {
  let thread: { worker: Worker; answer(reading: FileReading | null): void } | null = null;

  function end(): void {
    void thread?.worker.terminate();
    thread?.answer(null);
    thread = null;
  }

  function start(): NonNullable<typeof thread> {
    const worker = new Worker(new URL('./reading-thread.ts', import.meta.url), {
      resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
      stdout: true,
      stderr: true,
    });
    const started = { worker, answer: (_: FileReading | null) => {} };
    const lost = () => {
      if (thread === started) end();
    };
    worker.on('message', (reading) => started.answer(reading));
    worker.on('error', lost);
    worker.on('exit', lost);
    return started;
  }

  return {
    read({ path, name, root, sizeBytes }) {
      thread ??= start();
      const { worker } = thread;
      return new Promise((resolve) => {
        const timer = setTimeout(end, LONGEST_MS);
        const stopLooking = limitHeldMemory(worker, MOST_MEMORY_MB, end);
        thread!.answer = (reading) => {
          clearTimeout(timer);
          stopLooking();
          resolve(reading ?? NOTHING);
        };
        worker.postMessage({ path, name, root, isLarge: sizeBytes > MOST_BYTES } satisfies FileToRead);
      });
    },
    end,
  };
}
