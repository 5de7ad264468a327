// A revision names one state of a file on the disk. It changes with the file, whoever changed it.
import { hash } from 'node:crypto';
import { lstatSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { codeOf } from '../files/atomic-write.ts';
import type { FoundItem } from '../files/inside-folder.ts';

/** The largest file that is opened as text, and whose revision is taken from its bytes. */
export const MAX_TEXT_BYTES = 32 * 1024 * 1024;

export function revisionOfBytes(bytes: Uint8Array): string {
  return hash('sha256', bytes).slice(0, 32);
}

/** What a file holds now: null when nothing is there or it isn't a file, `bytes` null when there are too many. */
export async function fileState(
  found: FoundItem,
): Promise<{ bytes: Uint8Array | null; revision: string } | null> {
  if (!found.facts?.isFile()) return null;
  try {
    if (found.facts.size > MAX_TEXT_BYTES) return { bytes: null, revision: revisionOfLargeFile(found.path) };
    const bytes = await readFile(found.path);
    return { bytes, revision: revisionOfBytes(bytes) };
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
}

/** Whether a file surely hasn't been replaced or written since it was looked at. */
export function isUntouched({ path, facts }: FoundItem): boolean {
  const now = lstatSync(path, { throwIfNoEntry: false });
  if (!facts || !now) return !facts && !now;
  return facts.ino === now.ino && facts.size === now.size && facts.mtimeMs === now.mtimeMs;
}

function revisionOfLargeFile(path: string): string {
  const { size, mtimeNs, ino } = lstatSync(path, { bigint: true });
  return `${size}-${mtimeNs}-${ino}`;
}
