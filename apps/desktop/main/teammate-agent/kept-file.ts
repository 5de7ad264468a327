// A JSON file that one part of the agent keeps for its person.
import { mkdir, readFile, rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import type { KeptFile } from './agent-core.ts';

/** A damaged file is set aside, and `first` takes its place. One that can't be read at all fails the call. */
export async function keptFile<T extends object>(path: string, first: T): Promise<KeptFile<T>> {
  let writing: Promise<unknown> = Promise.resolve();
  const kept: KeptFile<T> = {
    value: (await read<T>(path)) ?? first,
    keep() {
      const written = writing.then(async () => {
        await mkdir(dirname(path), { recursive: true, mode: 0o700 });
        await atomicWrite(path, JSON.stringify(kept.value), { mode: 0o600 });
      });
      writing = written.catch(() => {});
      return written;
    },
  };
  return kept;
}

async function read<T>(path: string): Promise<T | null> {
  let text: string;
  try {
    text = await readFile(path, 'utf8');
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
  try {
    const value = JSON.parse(text);
    if (value && typeof value === 'object') return value;
  } catch {}
  await rename(path, `${path}.damaged-${Date.now()}`);
  return null;
}
