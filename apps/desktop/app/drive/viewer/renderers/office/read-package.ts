// Reads a document or a deck of the drive, which is an archive of parts.
import { type FileProblem, Unshowable } from '../../file-problem.ts';
import { readBytes } from '../../read-file.ts';
import type { PackageParts } from './unpack.ts';

const MOST_FILE_BYTES = 300_000_000;
/** An honest archive of that size takes a few seconds. */
const PATIENCE_MS = 60_000;

/** Fails with `Unshowable`. */
export async function readPackage(path: string, leaving: AbortSignal): Promise<PackageParts> {
  const { bytes, isCut } = await readBytes(path, { signal: leaving, most: MOST_FILE_BYTES });
  if (isCut) throw new Unshowable('too-large');
  leaving.throwIfAborted();
  return unpackBytes(bytes, leaving);
}

/** The same for a file that is here already; its bytes are gone afterwards. */
export async function unpackBytes(
  bytes: Uint8Array<ArrayBuffer>,
  leaving: AbortSignal = new AbortController().signal,
): Promise<PackageParts> {
  const worker = new Worker(new URL('./unpack-worker.ts', import.meta.url), { type: 'module' });
  const answer = await new Promise<PackageParts | FileProblem>((resolve) => {
    AbortSignal.any([leaving, AbortSignal.timeout(PATIENCE_MS)]).onabort = () => resolve('too-large');
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = () => resolve('not-loaded');
    worker.postMessage(bytes, [bytes.buffer]);
  });
  worker.terminate();
  if (typeof answer === 'string') throw new Unshowable(answer);
  return answer;
}
