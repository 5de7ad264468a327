// The small JSON files in which folder sync keeps what it knows. A damaged one is never written over: it is set aside.
import { mkdir, readFile, rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';

export type KeptRecord = Record<string, unknown>;

/** Null when there is no such file. Fails when there is one that can't be read, or that holds no record. */
export async function readRecord(path: string): Promise<KeptRecord | null> {
  try {
    const record: unknown = JSON.parse(await readFile(path, 'utf8'));
    if (typeof record !== 'object' || !record || Array.isArray(record)) throw new SyntaxError('Not a record');
    return record as KeptRecord;
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
}

/** For a caller that is going to write the file: a damaged one is moved out of the way and counts as none. */
export async function readRecordToChange(path: string): Promise<KeptRecord | null> {
  try {
    return await readRecord(path);
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    await rename(path, `${path}.damaged-${Date.now()}`);
    return null;
  }
}

export async function writeRecord(path: string, record: object): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  await atomicWrite(path, JSON.stringify(record), { mode: 0o600 });
}
