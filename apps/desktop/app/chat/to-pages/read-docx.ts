// Reads a Word file as a whole document page, with its pictures in it.

export interface DocxJob {
  bytes: Uint8Array;
  title: string;
}

const PATIENCE_MS = 30_000;

/** Fails when the file is no Word document, or takes too long. */
export async function readDocx(bytes: Uint8Array, title: string): Promise<string> {
  const worker = new Worker(new URL('./docx-worker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise<string>((resolve, reject) => {
      AbortSignal.timeout(PATIENCE_MS).onabort = () => reject(new Error('the document takes too long'));
      worker.onmessage = ({ data }) => (data.html ? resolve(data.html) : reject(new Error(data.error)));
      worker.onerror = () => reject(new Error('the reader was not loaded'));
      worker.postMessage({ bytes, title } satisfies DocxJob);
    });
  } finally {
    worker.terminate();
  }
}
