// Reads a Word file as a whole document page, with its pictures in it.
import { readIn } from './in-worker.ts';

export interface DocxJob {
  bytes: Uint8Array;
  title: string;
}

/** Fails when the file is no Word document, or takes too long. */
export function readDocx(bytes: Uint8Array, title: string): Promise<string> {
  const worker = new Worker(new URL('./docx-worker.ts', import.meta.url), { type: 'module' });
  return readIn(worker, { bytes, title } satisfies DocxJob);
}
