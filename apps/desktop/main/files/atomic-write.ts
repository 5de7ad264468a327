// Writing a file so that nobody, not even after a crash, ever sees it half written: the content goes into a
// hidden temporary sibling, which then takes the file's place in one step.
import { randomUUID } from 'node:crypto';
import fs, {
  closeSync,
  constants,
  fchmodSync,
  fchownSync,
  fstatSync,
  futimesSync,
  openSync,
  renameSync,
  type Stats,
  statfsSync,
  writeFileSync,
} from 'node:fs';
import { copyFile, cp, link, lstat, readdir, rename, rm, unlink } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { basenameOf } from '#shared/files/local-key.ts';

export interface AtomicWriteOptions {
  /** The permission bits of the file, where the system has them; exactly these, whatever new files usually get. */
  mode?: number;
  /** The group that the file belongs to, where the system lets us say so. */
  group?: number;
  /** Runs once the content is safe on the disk, right before the file is replaced. What it throws ends the write. */
  beforeMove?: () => Promise<void>;
  /** Runs after that, and in one go with the move: nothing can happen to the file in between. What it throws ends the write. */
  lastLook?: () => void;
  /** Runs while the disk makes the move safe. */
  meanwhile?: () => void;
  /** For a note of what is about to be done: on the same disk, nothing done after it outlasts a power cut that the note doesn't. */
  isForSameDisk?: boolean;
}

/**
 * Resolves when the new content is in place, with what is known of the file; when it rejects, the file is as it was.
 * The file's time is one that no other program's write can have, if the disk keeps times finely enough.
 */
export async function atomicWrite(
  path: string,
  content: Uint8Array | string,
  { beforeMove, lastLook, meanwhile, isForSameDisk = false, ...protection }: AtomicWriteOptions = {},
): Promise<Stats> {
  const move = async (from: string, to: string): Promise<void> => {
    lastLook?.();
    renameSync(from, to);
  };
  const writing = writeSibling(path, content, protection, beforeMove);
  // The disk is at work by now.
  const letGo = holdReplaced(path);
  try {
    const { temporary, facts } = await writing;
    await orRemove(temporary, () => renameRetrying(temporary, path, lastLook && { rename: move }));
    const flushed = isForSameDisk ? undefined : flushFolder(dirname(path));
    meanwhile?.();
    await flushed;
    sweepOnce(dirname(path));
    return facts;
  } finally {
    letGo();
  }
}

/**
 * A file that is replaced is cleared away when the last one lets go of it. That takes longer than the move, so it is held until nobody
 * waits any more. Only where this is known to change nothing else: a network disk first gives an open file another name.
 */
function holdReplaced(path: string): () => void {
  if (process.platform !== 'linux') return () => {};
  try {
    if (statfsSync(dirname(path)).type !== EXT4) return () => {};
    const file = openSync(path, constants.O_RDONLY | constants.O_NONBLOCK | constants.O_NOFOLLOW);
    return () => fs.close(file, () => {});
  } catch {
    return () => {};
  }
}

const EXT4 = 0xef53;

/** Writes a file that must not exist yet. Answers false, and changes nothing, when one does. */
export async function writeNew(path: string, content: Uint8Array | string): Promise<boolean> {
  const { temporary } = await writeSibling(path, content);
  const landed = await landNew(temporary, path);
  await flushFolder(dirname(path));
  return landed;
}

/** Copies a file to a place where none may be yet. Answers false, and changes nothing, when one is. */
export async function copyNew(from: string, to: string): Promise<boolean> {
  const temporary = siblingName(to);
  await orRemove(temporary, () =>
    copyFile(from, temporary, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE),
  );
  return landNew(temporary, to);
}

/** Moves a file or folder to a place where nothing may be yet. Answers false, and changes nothing, when something is. */
export async function moveNew(from: string, to: string): Promise<boolean> {
  try {
    await link(from, to);
  } catch (error) {
    if (codeOf(error) === 'EEXIST') return false;
    // Some disks have no hard links, and no folder has any: there, look first and then move.
    if (await lstat(to).then(Boolean, () => false)) return false;
    try {
      await renameRetrying(from, to);
    } catch (refusal) {
      if (TAKEN.has(codeOf(refusal) ?? '')) return false;
      if (codeOf(refusal) !== 'EXDEV') throw refusal;
      return acrossDisks(from, to, (copy) => moveNew(copy, to));
    }
    return true;
  }
  await unlink(from).catch((error) => {
    // The folder has just got another name, with both in it. What is left over goes with the next write there.
    if (codeOf(error) !== 'ENOENT') throw error;
  });
  return true;
}

/** Moves a file to a place where another one may be: that is replaced in one step. */
export async function moveOver(from: string, to: string): Promise<void> {
  try {
    await renameRetrying(from, to);
  } catch (error) {
    if (codeOf(error) !== 'EXDEV') throw error;
    await acrossDisks(from, to, async (copy) => {
      await renameRetrying(copy, to);
      return true;
    });
  }
}

/** No step leads from one disk to another: `land` gives a whole copy its name, or answers false and changes nothing. */
async function acrossDisks(
  from: string,
  to: string,
  land: (copy: string) => Promise<boolean>,
): Promise<boolean> {
  const copy = siblingName(to);
  try {
    await cp(from, copy, { recursive: true });
    if (!(await land(copy))) return false;
  } finally {
    await rm(copy, { recursive: true, force: true });
  }
  await rm(from, { recursive: true, force: true });
  return true;
}

/** Of a folder whose name somebody has taken at the last moment. */
const TAKEN = new Set(['EEXIST', 'ENOTEMPTY', 'ENOTDIR']);

export interface RenameOptions {
  rename?: (from: string, to: string) => Promise<void>;
  sleep?: (ms: number) => Promise<void>;
  /** Whether a file that another program holds open refuses to move for a while. */
  windows?: boolean;
  budgetMs?: number;
}

export async function renameRetrying(from: string, to: string, options: RenameOptions = {}): Promise<void> {
  const { windows = process.platform === 'win32', budgetMs = 3000 } = options;
  const move = options.rename ?? rename;
  const sleep = options.sleep ?? ((ms: number) => new Promise((done) => setTimeout(done, ms)));
  for (let wait = 10, waited = 0; ; waited += wait, wait = Math.min(wait * 2, 400)) {
    try {
      return await move(from, to);
    } catch (error) {
      if (!windows || waited >= budgetMs || !BUSY.has(codeOf(error) ?? '')) throw error;
    }
    await sleep(wait);
  }
}

export function codeOf(error: unknown): string | undefined {
  return (error as NodeJS.ErrnoException | null)?.code;
}

/** There is no room for what was to be written. */
export function isDiskFull(error: unknown): boolean {
  return /^(?:ENOSPC|EDQUOT)$/.test(codeOf(error) ?? '');
}

const BUSY = new Set(['EPERM', 'EACCES', 'EBUSY']);

/** For a file that is about to take the place of the one at `path`; `sweepOnce` knows it. */
export function siblingName(path: string): string {
  return join(dirname(path), `.${basenameOf(path)}.lx-${randomUUID().slice(-12)}.tmp`);
}

/** What is longer is handed over by another thread. */
const AT_ONCE = 1024 * 1024;

/** When the sibling can't be finished or `afterwards` throws, none is left. */
async function writeSibling(
  path: string,
  content: Uint8Array | string,
  { mode, group }: Pick<AtomicWriteOptions, 'mode' | 'group'> = {},
  afterwards?: () => Promise<void>,
): Promise<{ temporary: string; facts: Stats }> {
  const temporary = siblingName(path);
  const file = openSync(temporary, 'wx', mode ?? 0o666);
  let facts!: Stats;
  await orRemove(temporary, async () => {
    try {
      protect(file, mode, group);
      // The system only takes it in: the disk works during the flush, and the caller meanwhile.
      if (content.length <= AT_ONCE) writeFileSync(file, content);
      else await writeFile(file, content);
      // Writes bear the time of the system's last clock tick. This one lies between two ticks.
      const now = (Date.now() + Math.random()) / 1000;
      futimesSync(file, now, now);
      await flush(file);
      facts = fstatSync(file);
    } finally {
      closeSync(file);
    }
    await afterwards?.();
  });
  return { temporary, facts };
}

/** The system takes bits away from a new file, and gives it the writer's own group. Not every disk knows either. */
function protect(file: number, mode?: number, group?: number): void {
  if (mode === undefined && group === undefined) return;
  const made = fstatSync(file);
  try {
    if (group !== undefined && made.gid !== group) fchownSync(file, -1, group);
  } catch {}
  try {
    if (mode !== undefined && (made.mode ^ mode) & 0o777) fchmodSync(file, mode & 0o777);
  } catch {}
}

const swept = new Set<string>();

/** A program that was killed while it saved has left its temporary file: the first save in a folder removes old ones. */
export function sweepOnce(folder: string): void {
  if (swept.has(folder)) return;
  swept.add(folder);
  void removeAbandoned(folder).catch(() => {});
}

/** Removes what writes that never ended have left in a folder. */
async function removeAbandoned(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    if (!TEMPORARY.test(name)) continue;
    const path = join(folder, name);
    const facts = await lstat(path).catch(() => null);
    // A large folder is copied for a while, and its own time stands still meanwhile.
    const isOld = facts && Date.now() - facts.mtimeMs > ABANDONED_AFTER_MS * (facts.isDirectory() ? 24 : 1);
    if (isOld) await rm(path, { recursive: true, force: true }).catch(() => {});
  }
}

const TEMPORARY = /^\..+\.lx-[0-9a-f]{12}\.tmp$/;
const ABANDONED_AFTER_MS = 60 * 60_000;

/** Gives a finished temporary file its name, unless that is taken. The temporary name is gone either way. */
async function landNew(temporary: string, path: string): Promise<boolean> {
  try {
    return await moveNew(temporary, path);
  } finally {
    await unlink(temporary).catch(() => {});
  }
}

async function orRemove(temporary: string, step: () => Promise<void>): Promise<void> {
  try {
    await step();
  } catch (error) {
    await unlink(temporary).catch(() => {});
    throw error;
  }
}

/** Makes a move survive a power cut, where the system can do that. */
export async function flushFolder(path: string): Promise<void> {
  if (process.platform === 'win32') return;
  try {
    const folder = openSync(path, 'r');
    await flush(folder).finally(() => closeSync(folder));
  } catch {}
}

// Bare descriptors: a save makes few trips to other threads, and each counts.
const writeFile = promisify(fs.writeFile);
const flush = promisify(fs.fsync);
