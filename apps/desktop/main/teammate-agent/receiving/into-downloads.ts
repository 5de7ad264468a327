// Proven files get names in the person's downloads, each exactly once, also when the program ends in the middle: where a file
// is about to go is written down before it goes there.
import { lstat, mkdir, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { copyNew, moveNew } from '../../files/atomic-write.ts';
import { freeName } from '../../workspace/free-name.ts';
import { hashOf } from '../hash-of.ts';

/** As it is kept: addresses are made when a window asks. */
export interface KeptFile extends Omit<ReceivedFile, 'url' | 'bytes' | 'entries'> {
  entries?: KeptFile[];
  sha256?: string;
  /** It may still lie in the agent's own folder. */
  isLanding?: true;
  /** The target that it answers, as one of several alternatives. */
  optionFor?: string;
}

/** In `place` the files are named by their numbers. `keep` writes down what has changed in them. */
export async function intoDownloads(
  file: KeptFile,
  { place, downloads, keep }: { place: string; downloads: string; keep: () => Promise<void> },
): Promise<void> {
  await mkdir(downloads, { recursive: true });
  for (const [index, entry] of (file.entries ?? [file]).entries()) {
    const from = join(place, String(index));
    if (!entry.isLanding) continue;
    if (!(await isThere(entry, from))) {
      await freeName(entry.name, 'paren', Date.now, async (name) => {
        entry.savedPath = join(downloads, name);
        await keep();
        return !(await landsAt(from, entry.savedPath));
      });
    }
    delete entry.isLanding;
    if (index === 0) file.savedPath = entry.savedPath;
  }
  delete file.isLanding;
  delete file.isHeld;
  await keep();
}

/** Whether an earlier try got through. */
async function isThere({ savedPath, sha256 }: KeptFile, from: string): Promise<boolean> {
  const [saved, left] = await Promise.all([savedPath ? facts(savedPath) : null, facts(from)]);
  if (!left) return true;
  if (!saved || !savedPath) return false;
  const isSame = saved.ino === left.ino || (saved.size === left.size && (await hashOf(savedPath)) === sha256);
  if (isSame) await unlink(from);
  return isSame;
}

/** A file that somebody has changed stays. */
export async function removeUnchanged(path: string, sha256: string): Promise<void> {
  const isSame = (await facts(path))?.isFile() && (await hashOf(path)) === sha256;
  if (isSame) await unlink(path);
}

/** False when another file has the name. */
export async function landsAt(from: string, to: string): Promise<boolean> {
  try {
    return await moveNew(from, to);
  } catch {
    // The downloads lie on another disk.
    return copyNew(from, to);
  }
}

const facts = (path: string) => lstat(path).catch(() => null);
