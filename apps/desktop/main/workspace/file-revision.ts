// A revision names one state of a file on the disk. It changes with the file, whoever changed it.
import { hash } from 'node:crypto';
import { lstatSync, type Stats } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { codeOf } from '../files/atomic-write.ts';
import type { FoundItem } from '../files/inside-folder.ts';

/** The largest file that is opened as text, and whose revision is taken from its bytes. No page that can be saved is larger. */
export const MAX_TEXT_BYTES = 96 * 1024 * 1024;

export function revisionOfBytes(bytes: Uint8Array): string {
  return hash('sha256', bytes).slice(0, 32);
}

export interface FileState {
  /** Null when they weren't read: there are too many, or nobody asked for them. */
  bytes: Uint8Array | null;
  revision: string;
}

/** What a file holds now; null when nothing is there or it isn't a file. */
export async function fileState(found: FoundItem): Promise<FileState | null> {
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
  return facts && now ? isSameState(facts, now) : !facts && !now;
}

export function isSameState(a: Stats, b: Stats): boolean {
  return a.ino === b.ino && a.size === b.size && a.mtimeMs === b.mtimeMs;
}

/** Some disks keep times in steps so coarse that two writes can have the same one. */
export function hasFineTime({ mtimeMs }: Stats): boolean {
  return !Number.isInteger(mtimeMs);
}

function revisionOfLargeFile(path: string): string {
  const { size, mtimeNs, ino } = lstatSync(path, { bigint: true });
  return `${size}-${mtimeNs}-${ino}`;
}
