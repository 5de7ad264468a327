// Remembers which engine runs for which program, so that a later start can end one that was left behind.
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { deviceAiLog } from '#shared/device-ai/device-log.ts';
import { atomicWrite, codeOf } from '../../../files/atomic-write.ts';
import type { ProcessRuntime } from './process-runtime.ts';

/**
 * Can be written before the engine exists, with the owner alone. An id is reused by later
 * processes, so each one goes with an identity that tells its process from those.
 */
export interface EnginePidRecord {
  ownerPid: number;
  ownerIdentity: string;
  /** The engine's, once there is one. */
  pid?: number;
  /**
   * Required as soon as there is a pid; readRecord refuses a record without it.
   */
  identity?: string;
  socketFile?: string;
}

export type EngineLog = Pick<typeof deviceAiLog, 'info' | 'warn'>;

/**
 * Allows a bare name such as e-0a1b2c3d.sock and no path separators, so a damaged record can't
 * lead removeRecord to a file outside the folder.
 */
export const SOCKET_FILE = /^e-[0-9a-f]{8}\.sock$/;
const RECORD_FILE = 'engine.pid';
const LOOK_AGAIN_MS = 50;
export const END_WITHIN_MS = 3000;

export async function writePidRecord(folder: string, record: EnginePidRecord): Promise<void> {
  // Only the user who runs the program may read or write the record.
  await atomicWrite(join(folder, RECORD_FILE), JSON.stringify(record), { mode: 0o600 });
}

/** The record and the socket that it names. */
export async function removeRecord(folder: string, log: EngineLog, socketFile?: string): Promise<void> {
  // The socket goes first: if that fails, the record is still there and a later start can try
  // again.
  if (socketFile && SOCKET_FILE.test(socketFile)) await removeFile(join(folder, socketFile), log);
  await removeFile(join(folder, RECORD_FILE), log);
}

export async function removeFile(path: string, log: EngineLog): Promise<void> {
  try {
    await rm(path);
  } catch (error) {
    // A file that is already gone is as good as removed. Other failures are logged and passed on.
    if (codeOf(error) === 'ENOENT') return;
    log.warn('file_cleanup', { code: codeOf(error) });
    throw error;
  }
}

/** Ends an engine whose program has gone. Fails when that can't be known for sure: then none may be started. */
export async function removeStaleEngine(
  folder: string,
  runtime: Pick<ProcessRuntime, 'identity' | 'kill'>,
  log: EngineLog,
): Promise<void> {
  const record = await readRecord(join(folder, RECORD_FILE), log);
  if (!record) return;
  const { ownerPid, ownerIdentity, pid, identity, socketFile } = record;
  // If the owner's id now belongs to another process, the identities differ and the owner counts
  // as gone. One that can't be found gives undefined, which never equals the identity that
  // readRecord requires.
  if ((await runtime.identity(ownerPid)) === ownerIdentity)
    throw new Error('Engine already owned by a live process');
  if (pid !== undefined) {
    const isThere = async () => (await runtime.identity(pid)) === identity;
    const hasEnded = async () => {
      // Looks up to 60 times, 50 ms apart, and once more after the last wait.
      for (let waited = 0; waited < END_WITHIN_MS; waited += LOOK_AGAIN_MS) {
        if (!(await isThere())) return true;
        await sleep(LOOK_AGAIN_MS);
      }
      return !(await isThere());
    };
    if (await isThere()) {
      log.info('terminating_stale_engine');
      // The engine is first asked to end, and killed only when it is still there after about three
      // seconds. If it outlives that too, the error leaves the record in place, so the next start
      // meets the same engine again.
      runtime.kill(pid, 'SIGTERM');
      if (!(await hasEnded())) {
        runtime.kill(pid, 'SIGKILL');
        if (!(await hasEnded())) throw new Error('Stale engine did not exit');
      }
    }
  }
  await removeRecord(folder, log, socketFile);
}

async function readRecord(path: string, log: EngineLog): Promise<EnginePidRecord | undefined> {
  let record: Partial<EnginePidRecord>;
  try {
    // Object() turns a bare null or number into an object, so taking it apart below doesn't throw,
    // and the record is refused as incomplete.
    record = Object(JSON.parse(await readFile(path, 'utf8')));
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return undefined;
    log.warn('pid_read', { code: codeOf(error) });
    // Broken JSON ends here too. It can't be treated like a missing record, because an engine may
    // still be running.
    throw new Error('Cannot safely read engine PID record');
  }
  const { ownerPid, ownerIdentity, pid, identity } = record;
  // A missing id passes here; the next check demands the owner's and lets the engine's be absent.
  const isPid = (value: unknown) => value === undefined || (Number.isInteger(value) && Number(value) >= 1);
  if (!isPid(ownerPid) || !isPid(pid)) throw new Error('Invalid PID record');
  if (ownerPid === undefined || !ownerIdentity || (pid !== undefined && !identity))
    throw new Error('Incomplete PID record');
  return record as EnginePidRecord;
}
