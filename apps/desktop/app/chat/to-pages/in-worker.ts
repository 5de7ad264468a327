// Has a file read in a thread of its own, so that the window stays usable whatever the file holds.

const PATIENCE_MS = 30_000;

export type ReaderAnswer<Answer> = { answer: Answer } | { error: string };

/** Ends the thread. Fails with what its reader says, or when that takes too long. */
export async function readIn<Answer>(worker: Worker, job: unknown): Promise<Answer> {
  try {
    return await new Promise<Answer>((resolve, reject) => {
      AbortSignal.timeout(PATIENCE_MS).onabort = () => reject(new Error('the document takes too long'));
      worker.onmessage = ({ data }: MessageEvent<ReaderAnswer<Answer>>) =>
        'answer' in data ? resolve(data.answer) : reject(new Error(data.error));
      worker.onerror = () => reject(new Error('the reader was not loaded'));
      worker.postMessage(job);
    });
  } finally {
    worker.terminate();
  }
}

/** For the thread itself. */
export function answerWith<Job>(read: (job: Job) => unknown): void {
  self.onmessage = ({ data }: MessageEvent<Job>) => {
    try {
      self.postMessage({ answer: read(data) });
    } catch (error) {
      self.postMessage({ error: String((error as Error).message) });
    }
  };
}
