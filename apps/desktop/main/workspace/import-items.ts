// Bringing files and folders of this computer into the workspace. Everything is copied; nothing that is there
// already is touched. Hidden entries and links stay behind.
import type { Stats } from 'node:fs';
import { lstat, mkdir, readdir, rmdir, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { basenameOf, childRel, nameProblem } from '#shared/files/local-key.ts';
import { copyNew } from '../files/atomic-write.ts';
import { withoutTwins } from '../files/inside-folder.ts';
import type { LocalStore } from './local-store.ts';

export interface ImportLimits {
  maxFiles?: number;
  maxBytes?: number;
}

/** Answers the relative paths of the new top-level items. A source that fails half-way keeps what it brought. */
export async function importItems(
  store: LocalStore,
  sources: string[],
  destination: string,
  { maxFiles = 5000, maxBytes = 2 * 1024 ** 3 }: ImportLimits,
): Promise<string[]> {
  const run = newRun(store, maxFiles, maxBytes);
  await store.ensureRoot();
  run.own.add(identityOf(await lstat(await store.resolve(''))));
  const tops: string[] = [];
  for (const source of sources) {
    const name = basenameOf(source).normalize('NFC');
    if (name.startsWith('.') || nameProblem(name, store.rules)) continue;
    let rel = '';
    try {
      const kind = (await lstat(source)).isDirectory() ? 'folder' : 'file';
      rel = childRel(destination, await store.uniqueName(destination, name, 'paren', kind), store.rules);
      await copyItem(run, source, rel);
    } catch {}
    if (run.made.has(rel)) tops.push(rel);
  }
  return tops;
}

/**
 * Copies one item of this computer to a relative path, without limits. Answers how many files and folders it had to leave
 * out, because of their names or because they are links. A copy that fails leaves nothing behind. With `isWhole`, what is
 * hidden comes along.
 */
export async function copyInto(
  store: LocalStore,
  source: string,
  rel: string,
  { isWhole = false } = {},
): Promise<number> {
  const run = { ...newRun(store, Infinity, Infinity), isWhole };
  try {
    await copyItem(run, source, rel);
  } catch (error) {
    for (const made of [...run.made].reverse()) {
      const path = await store.resolve(made);
      await unlink(path).catch(() => rmdir(path).catch(() => {}));
    }
    throw error;
  }
  return run.leftOut;
}

interface ImportRun {
  store: LocalStore;
  filesLeft: number;
  bytesLeft: number;
  /** Names with a dot at their beginning come along. */
  isWhole: boolean;
  leftOut: number;
  /** The workspace and the folders made here: copying a folder that holds them must not copy them into themselves. */
  own: Set<string>;
  /** A folder stands before what it holds. */
  made: Set<string>;
}

function newRun(store: LocalStore, filesLeft: number, bytesLeft: number): ImportRun {
  return { store, filesLeft, bytesLeft, isWhole: false, leftOut: 0, own: new Set(), made: new Set() };
}

async function copyItem(run: ImportRun, source: string, rel: string): Promise<void> {
  if (run.filesLeft <= 0 || run.bytesLeft <= 0) return;
  const facts = await lstat(source);
  if (facts.isDirectory()) return copyFolder(run, source, facts, rel);
  if (!facts.isFile()) run.leftOut++;
  if (!facts.isFile() || facts.size > run.bytesLeft) return;
  run.filesLeft--;
  run.bytesLeft -= facts.size;
  const copied = await run.store.locked(rel, async () => {
    await run.store.makeFoldersAbove(rel);
    return copyNew(source, await run.store.resolve(rel));
  });
  if (copied) run.made.add(rel);
  else run.leftOut++;
}

async function copyFolder(run: ImportRun, source: string, facts: Stats, rel: string): Promise<void> {
  if (run.own.has(identityOf(facts))) return;
  const path = await run.store.resolve(rel);
  await mkdir(path, { recursive: true });
  run.own.add(identityOf(await lstat(path)));
  run.made.add(rel);
  const entries = await readdir(source);
  const reached = withoutTwins(entries);
  run.leftOut += entries.length - reached.length;
  for (const entry of reached) {
    const name = entry.normalize('NFC');
    const isHidden = name.startsWith('.');
    if (isHidden ? !run.isWhole : nameProblem(name, run.store.rules)) {
      if (!isHidden) run.leftOut++;
      continue;
    }
    await copyItem(run, join(source, entry), `${rel}/${name}`);
  }
}

function identityOf(facts: Stats): string {
  return `${facts.dev}:${facts.ino}`;
}
