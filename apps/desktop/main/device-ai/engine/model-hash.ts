// The SHA-256 of a model's file, worked out once for each version of the file, beside the program's own work.
import { stat } from 'node:fs/promises';
import { Worker } from 'node:worker_threads';
import { deviceAiLog } from '#shared/device-ai/device-log.ts';

/**
 * By path. It holds promises, so calls that come while a file is being hashed wait for the same
 * worker.
 */
const known = new Map<string, { stamp: string; hash: Promise<string> }>();

export async function modelSha256(path: string): Promise<string> {
  const stamp = await stampOf(path);
  const before = known.get(path);
  if (before?.stamp === stamp) return before.hash;
  const hash = compute(path, stamp);
  known.set(path, { stamp, hash });
  try {
    return await hash;
  } catch (error) {
    deviceAiLog.warn('model_hash_failed', { code: (error as NodeJS.ErrnoException).code });
    // A later call may have put a newer version's hash here meanwhile, and that one must stay.
    if (known.get(path)?.hash === hash) known.delete(path);
    throw error;
  }
}

async function compute(path: string, stamp: string): Promise<string> {
  const hash = await new Promise<string>((done, failed) => {
    const worker = new Worker(new URL('./hash-file.ts', import.meta.url), { workerData: path });
    // A hash still being worked out doesn't keep the program from ending.
    worker.unref();
    worker.once('message', done);
    worker.once('error', failed);
  });
  // A file written to during the reading would otherwise have a mixed hash stored under its old
  // stamp.
  if ((await stampOf(path)) !== stamp) throw new Error('Model changed while hashing');
  return hash;
}

async function stampOf(path: string): Promise<string> {
  // As bigint, the nanoseconds keep all their digits. The inode tells a replaced file from one
  // with the same size and time.
  const { mtimeNs, size, ino } = await stat(path, { bigint: true });
  return [mtimeNs, size, ino].join(':');
}
