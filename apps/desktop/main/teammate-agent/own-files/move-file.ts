// A file leaves its old place only as what has arrived at the new one: what somebody saves meanwhile stays where they saved it.
import { constants, rmSync, type Stats, statSync } from 'node:fs';
import { copyFile, link, rm, stat, utimes } from 'node:fs/promises';
import { errCode } from '#shared/crypto/err-code.ts';
import { isSameState } from '../../workspace/file-revision.ts';
import { AgentError } from '../agent-error.ts';
import { hashOf } from '../hash-of.ts';

/** Fails with "EEXIST" where something lies already, and with "FILE_CHANGED" when the file was saved meanwhile. */
export async function moveFile(from: string, to: string): Promise<void> {
  const before = await stat(from);
  try {
    await link(from, to);
  } catch (error) {
    if (errCode(error) === 'EEXIST') throw error;
    // Another disk, or one on which a file has one name only.
    await copyToFree(from, to);
    if ((await hashOf(from)) !== (await hashOf(to))) {
      await rm(to);
      throw new AgentError('FILE_CHANGED', 409);
    }
  }
  await leave(from, before, to);
}

/** Fails with "EEXIST" where something lies already. */
export async function copyToFree(from: string, to: string): Promise<void> {
  // Fails before anything is written, so that what lies there is never removed.
  await copyFile(from, to, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
  const { atime, mtime } = await stat(from);
  await utimes(to, atime, mtime);
}

/** Removes the file from its old place, or else what has come to the new one. `before` is from before that was made. */
export async function leave(from: string, before: Stats, to: string): Promise<void> {
  const now = statSync(from, { throwIfNoEntry: false });
  // In one go: nothing of this program comes in between.
  if (now && isSameState(now, before)) return rmSync(from);
  await rm(to);
  throw new AgentError('FILE_CHANGED', 409);
}
