// The JSON files in which the service keeps what it knows. Whatever happens while one is written, it is there as it was
// before or as it is afterwards; one that was damaged by other means is set aside, never written over.
import {
  closeSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { codeOf, siblingName, sweepOnce } from '../../desktop/main/files/atomic-write.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import type { Workspace } from './sample-workspaces.ts';

/** What an area keeps of each workspace. It lies with the workspace's files, and goes where they go. */
export interface KeptRecord<T> {
  /** Always the same object, which its area may change. */
  of(workspace: Workspace): T;
  /** To be called after each change. */
  keep(workspace: Workspace): void;
}

/** `name` is the file's, in the hidden folder of the workspace; `first` what there is as long as nothing was kept. */
export function keptRecord<T extends object>(name: string, first: (workspace: Workspace) => T): KeptRecord<T> {
  const opened = new WeakMap<Workspace, T>();
  const fileOf = ({ store }: Workspace) => join(store.root, APP_DIR, name);
  const of = (workspace: Workspace): T => {
    const known = opened.get(workspace) ?? readKept<T>(fileOf(workspace)) ?? first(workspace);
    opened.set(workspace, known);
    return known;
  };
  return { of, keep: (workspace) => writeKept(fileOf(workspace), of(workspace)) };
}

/** A kept list has these entries from now on, and no others. */
export function keepOnly<T>(record: KeptRecord<T[]>, workspace: Workspace, entries: readonly T[]): void {
  const list = record.of(workspace);
  list.splice(0, list.length, ...entries);
  record.keep(workspace);
}

/** Null when there is no such file, or a damaged one, which gets another name. */
export function readKept<T>(path: string): T | null {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
  try {
    return JSON.parse(text);
  } catch {
    const aside = `${path}.damaged-${Date.now()}`;
    console.warn(`[service] damaged, and set aside: ${aside}`);
    renameSync(path, aside);
    return null;
  }
}

/** When it throws, the file is as it was. */
export function writeKept(path: string, value: object, { mode = 0o666 } = {}): void {
  mkdirSync(dirname(path), { recursive: true });
  const temporary = siblingName(path);
  try {
    const file = openSync(temporary, 'wx', mode);
    try {
      // Without spaces: some have thousands of entries, and everybody waits.
      writeFileSync(file, JSON.stringify(value));
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(temporary, path);
    sweepOnce(dirname(path));
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
