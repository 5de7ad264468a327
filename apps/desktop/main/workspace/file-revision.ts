// A revision names one state of a file on the disk. It changes with the file, whoever changed it.
import { createHash } from 'node:crypto';
import type { Stats } from 'node:fs';
import { lstat, readFile } from 'node:fs/promises';
import { codeOf } from '../files/atomic-write.ts';

/** The largest file that is opened as text, and whose revision is taken from its bytes. */
export const MAX_TEXT_BYTES = 32 * 1024 * 1024;

export function revisionOfBytes(bytes: Uint8Array): string {
  return createHash('sha256').update(bytes).digest('hex').slice(0, 32);
}

/** What a file holds now: null when nothing is there or it isn't a file, `bytes` null when there are too many. */
export async function fileState(found: {
  path: string;
  facts: Stats | null;
}): Promise<{ bytes: Uint8Array | null; revision: string } | null> {
  if (!found.facts?.isFile()) return null;
  try {
    if (found.facts.size > MAX_TEXT_BYTES)
      return { bytes: null, revision: await revisionOfLargeFile(found.path) };
    const bytes = await readFile(found.path);
    return { bytes, revision: revisionOfBytes(bytes) };
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
}

/** Whether a file surely hasn't been replaced or written between two looks at it. */
export function isUntouched(before: Stats | null, now: Stats | null): boolean {
  if (!before || !now) return before === now;
  return before.ino === now.ino && before.size === now.size && before.mtimeMs === now.mtimeMs;
}

async function revisionOfLargeFile(path: string): Promise<string> {
  const { size, mtimeNs, ino } = await lstat(path, { bigint: true });
  return `${size}-${mtimeNs}-${ino}`;
}
