// The folders in which only their own person looks. The workspace is one of them from the start; the person adds others. What
// is shared with nobody must not be read for others either, so the same folders are refused as for sharing.
import { readdir } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { Hearers } from '../../../platform/hearers.ts';
import type { Off } from '../../../platform/host.ts';
import type { AgentCore } from '../agent-core.ts';
import { checkFolder } from '../folders/check-folder.ts';

export interface OwnFolders {
  list(): readonly OwnFolder[];
  /** Fails with a `FolderRefusal`. */
  add(path: string): Promise<OwnFolder>;
  remove(path: string): Promise<void>;
  /** Those that everybody has, or with `whole` all that can be seen in the home folder, if they aren't searched yet. */
  suggestions(options?: { whole?: boolean }): Promise<Pick<OwnFolder, 'path' | 'name' | 'place'>[]>;
  onChange(hear: (folders: readonly OwnFolder[]) => void): Off;
  /** The folder in which the path lies, as a rule by which nobody else may have anything. */
  ruleOf(path: string): FolderRule | null;
  /** The name of the drive that isn't connected, for each folder that lies on one. */
  noteAway(driveOf: (path: string) => string | undefined): void;
  /** How far its files have been read. */
  noteReading(path: string, facts: Pick<OwnFolder, 'indexed' | 'total' | 'indexing' | 'error'>): void;
}

const SUGGESTED = ['Documents', 'Desktop', 'Downloads', 'Pictures'];

export async function openOwnFolders(core: AgentCore): Promise<OwnFolders> {
  const { workspace } = core.desk;
  const first = workspace ? [folderAt(workspace.folder, 'workspace')] : [];
  const kept = await core.store<{ folders: OwnFolder[] }>('own-folders', { folders: first });
  const changed = new Hearers<[folders: readonly OwnFolder[]]>();
  const list = () => kept.value.folders;
  // The program may be started with another workspace than the last time.
  const known = list().find(({ place }) => place === 'workspace');
  if (known && workspace && known.path !== workspace.folder) {
    Object.assign(known, folderAt(workspace.folder, 'workspace'));
  }
  const find = (path: string) => list().find((folder) => folder.path === path);

  async function keep(folders: OwnFolder[]): Promise<void> {
    kept.value.folders = folders;
    await kept.keep();
    core.tellHost({ type: 'mine-folders', folders });
    changed.tell(folders);
  }

  return {
    list,
    async add(wanted) {
      const path = resolve(wanted);
      const known = find(path);
      if (known) return known;
      await checkFolder(core, path);
      const folder = folderAt(path, placeOf(core.desk.home, path));
      await keep([...list(), folder]);
      return folder;
    },
    async remove(path) {
      if (find(path)) await keep(list().filter((folder) => folder.path !== path));
    },
    async suggestions({ whole = false } = {}) {
      const { home } = core.desk;
      const names = new Set([...SUGGESTED, ...(whole ? await seenIn(home) : [])]);
      const found = await Promise.all(
        Array.from(names, async (name) => {
          const path = join(home, name);
          const place = placeOf(home, path);
          const isFree = !find(path) && (await checkFolder(core, path).then(isDone, isRefused));
          return isFree ? [{ path, name, ...(place && { place }) }] : [];
        }),
      );
      return found.flat();
    },
    onChange: (hear) => changed.add(hear),
    ruleOf(wanted) {
      const folder = list().find(({ path }) => contains(path, wanted));
      if (!folder) return null;
      const { path, name, indexed, total, indexing, lastIndexedAt, error } = folder;
      const facts = { path, name, indexed, total, indexing, lastIndexedAt, error };
      return { ...facts, mode: 'ask', audience: { people: [] }, workspaceIds: [] };
    },
    noteAway(driveOf) {
      for (const folder of list()) {
        const away = driveOf(folder.path);
        if (away) folder.away = away;
        else delete folder.away;
      }
      core.tellHost({ type: 'mine-folders', folders: list() });
    },
    noteReading(path, facts) {
      const folder = find(path);
      if (!folder) return;
      const isRead = folder.indexing && !facts.indexing;
      Object.assign(folder, facts, isRead && !facts.error && { lastIndexedAt: new Date().toISOString() });
      core.tellHost({ type: 'mine-folders', folders: list() });
      if (isRead) void kept.keep().catch(() => {});
    },
  };
}

function folderAt(path: string, place?: string): OwnFolder {
  return {
    path,
    name: basename(path),
    ...(place && { place }),
    indexed: 0,
    total: 0,
    indexing: true,
    lastIndexedAt: null,
    error: null,
  };
}

function placeOf(home: string, path: string): string | undefined {
  return SUGGESTED.find((name) => join(home, name) === path)?.toLowerCase();
}

async function seenIn(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true });
  return entries.filter((entry) => entry.isDirectory() && !entry.name.startsWith('.')).map(({ name }) => name);
}

const isDone = () => true;
const isRefused = () => false;
