// The ties between cloud folders and folders of this computer, and what is done with them. What changes the files of a
// tied folder waits for the change before it.
import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, relative, resolve } from 'node:path';
import { segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import {
  type ConflictChoice,
  type ConflictsAsked,
  guardOf,
  type KnownAndThere,
  type MirrorResult,
  swappedWith,
} from '#shared/files/folder-sync.ts';
import { type CloudFolder, cloudListFiles } from '#shared/files/sync/cloud-folder.ts';
import type { SyncedFiles } from '#shared/files/sync/folder-here.ts';
import { PickedFolders } from '../shell/picked-folders.ts';
import { validateFsPath } from '../shell/safe-path.ts';
import { PathLocks } from '../workspace/path-locks.ts';
import { type MoveToTrash, markOf } from './disk-folder.ts';
import { digestOf } from './file-content.ts';
import { readHashStore, type TiedPaths, writeHashStore } from './hash-store.ts';
import { mirrorDown, mirrorUp, resolveConflict } from './mirror.ts';
import {
  CONFIG_FILE,
  readConfig,
  readConfigToChange,
  type SyncConfig,
  type SyncedFolder,
  type SyncOwner,
  upsertRoot,
  writeConfig,
} from './sync-config.ts';

/** One after the other: two runs would swap the ties twice. */
const SWAPS = 'swapped names';

export type SyncService = Omit<CloudFolder, 'path' | 'token' | 'digestOf'>;

/** The program refuses to sync this folder of the computer. */
export class FolderNotAllowed extends Error {
  override name = 'FolderNotAllowed';
}

export class FolderTies {
  readonly #userData: string;
  readonly #service: SyncService;
  readonly #moveToTrash: MoveToTrash;
  readonly #locks = new PathLocks();
  readonly #picked: PickedFolders;
  /** What the last run of each cloud folder has left for the person to settle. */
  readonly #asked = new Map<string, ConflictsAsked>();

  constructor(userData: string, service: SyncService, moveToTrash: MoveToTrash, picked = new PickedFolders()) {
    this.#userData = userData;
    this.#service = service;
    this.#moveToTrash = moveToTrash;
    this.#picked = picked;
  }

  async list(): Promise<SyncedFolder[]> {
    return (await readConfig(this.#userData)).syncedFolders;
  }

  async find(cloudPath: string): Promise<SyncedFolder | null> {
    return (await this.list()).find((entry) => entry.cloudPath === cloudPath) ?? null;
  }

  notePicked(localPath: string): void {
    this.#picked.add(localPath);
  }

  /**
   * Ties two folders, or ties the cloud folder to another one. `cloudBefore` is the path that it had when it was tied to this one. Fails
   * for a folder that mustn't be synced.
   */
  async add(
    cloudPath: string,
    localPath: string,
    owner: SyncOwner | null,
    cloudBefore?: string,
  ): Promise<void> {
    if (!isDrivePath(cloudPath)) throw new Error('This is no folder of the drive');
    const folder = await this.#allowed(localPath).catch((error) => {
      throw new FolderNotAllowed(String(error));
    });
    await this.#change(async ({ syncedFolders, ...more }) => {
      const before = syncedFolders.find((entry) => entry.cloudPath === cloudPath);
      if (before?.localPath !== folder) {
        // What an earlier tie has copied says nothing about this one, unless its folders have only got other names or places.
        const last = before ?? { cloudPath: cloudBefore ?? cloudPath, localPath: folder };
        const known = await readHashStore(this.#userData, last);
        const isSame = before ? await hasMoved(known, before.localPath, folder) : cloudBefore !== undefined;
        await this.#remember({ cloudPath, localPath: folder }, isSame ? known : new Map());
      }
      const entries = upsertRoot(syncedFolders, cloudPath, folder, new Date().toISOString(), owner);
      return { ...more, syncedFolders: entries };
    });
  }

  /** As long as the program runs, the two can be tied again: somebody may take back that the cloud folder was deleted. */
  remove(cloudPath: string): Promise<void> {
    return this.#change(async (config) => {
      const gone = config.syncedFolders.filter((entry) => entry.cloudPath === cloudPath);
      for (const { localPath } of gone) this.notePicked(localPath);
      return { ...config, syncedFolders: config.syncedFolders.filter((entry) => !gone.includes(entry)) };
    });
  }

  /** A run that wasn't stopped at once renews the time of the tie. */
  async mirror(direction: 'up' | 'down', { cloudPath }: SyncedFolder, token: string): Promise<MirrorResult> {
    const tie = await this.#locks.run([SWAPS], () => this.#afterSwap(cloudPath, token));
    const asked: ConflictsAsked = new Map();
    const cloud = this.#folder(tie, token);
    const result = await this.#locks.run([tie.localPath], () =>
      direction === 'up'
        ? mirrorUp(tie, cloud, this.#userData, asked)
        : mirrorDown(tie, cloud, this.#userData, this.#moveToTrash, asked),
    );
    if (guardOf(result)) return result;
    this.#asked.set(tie.cloudPath, asked);
    await this.#renew(tie);
    return result;
  }

  resolve(tie: SyncedFolder, relPath: string, choice: ConflictChoice, token: string): Promise<boolean> {
    return this.#locks.run([tie.localPath], () =>
      resolveConflict(tie, relPath, choice, {
        cloud: this.#folder(tie, token),
        userData: this.#userData,
        asked: this.#asked.get(tie.cloudPath),
      }),
    );
  }

  /** The tie of a cloud folder. Where it has swapped names with another one, their ties do so, too. */
  async #afterSwap(cloudPath: string, token: string): Promise<SyncedFolder> {
    const ties = await this.list();
    const tie = ties.find((entry) => entry.cloudPath === cloudPath);
    if (!tie) throw new Error('This folder is no longer synced');
    const lookAt = async (one: SyncedFolder): Promise<KnownAndThere> => {
      const synced = [...(await readHashStore(this.#userData, one)).keys()];
      return { synced, cloud: (synced.length && (await cloudListFiles(this.#folder(one, token)))) || [] };
    };
    const others = ties.filter((one) => one !== tie);
    const other = await swappedWith(tie, others, lookAt);
    if (!other) return tie;
    await this.#swap(tie, other);
    return { ...other, cloudPath };
  }

  #swap(one: SyncedFolder, other: SyncedFolder): Promise<void> {
    const paths = new Map([
      [one.cloudPath, other.cloudPath],
      [other.cloudPath, one.cloudPath],
    ]);
    const moved = (tie: SyncedFolder) => ({ ...tie, cloudPath: paths.get(tie.cloudPath) ?? tie.cloudPath });
    for (const path of paths.keys()) this.#asked.delete(path);
    return this.#change((config) =>
      this.#locks.run([one.localPath, other.localPath], async () => {
        for (const tie of [one, other])
          await writeHashStore(this.#userData, moved(tie), await readHashStore(this.#userData, tie));
        return { ...config, syncedFolders: config.syncedFolders.map(moved) };
      }),
    );
  }

  #folder({ cloudPath }: SyncedFolder, token: string): CloudFolder {
    return { ...this.#service, path: tidyPath(cloudPath), token, digestOf };
  }

  /** A page may name any folder: without a person's pick, only those in the home folder count. */
  async #allowed(localPath: string): Promise<string> {
    const folder = resolve(localPath);
    const isKnown = this.#picked.has(folder) || (await this.list()).some((tie) => tie.localPath === folder);
    if (!isKnown) await validateFsPath(localPath);
    const [real, home] = await Promise.all([realpath(folder).catch(() => folder), realpath(homedir())]);
    const fromFolder = relative(real, home);
    if (!fromFolder.startsWith('..') && !isAbsolute(fromFolder)) throw new Error('This is the home folder');
    if (dirname(real) === real) throw new Error('This is a whole disk');
    return folder;
  }

  async #renew({ cloudPath, localPath }: SyncedFolder): Promise<void> {
    const lastSyncedAt = new Date().toISOString();
    await this.#change(async (config) => ({
      ...config,
      syncedFolders: config.syncedFolders.map((entry) =>
        entry.cloudPath === cloudPath && entry.localPath === localPath ? { ...entry, lastSyncedAt } : entry,
      ),
    }));
  }

  #remember(tie: TiedPaths, hashes: SyncedFiles): Promise<void> {
    return this.#locks.run([tie.localPath], () => writeHashStore(this.#userData, tie, hashes));
  }

  #change(change: (config: SyncConfig) => Promise<SyncConfig>): Promise<void> {
    return this.#locks.run([CONFIG_FILE], async () =>
      writeConfig(this.#userData, await change(await readConfigToChange(this.#userData))),
    );
  }
}

/** Whether the synced folder itself lies there by now. A copy of it has its mark, too. */
async function hasMoved({ folder }: SyncedFiles, from: string, to: string): Promise<boolean> {
  return folder !== undefined && (await markOf(to)) === folder && (await markOf(from)) !== folder;
}

function isDrivePath(path: string): boolean {
  const segments = segmentsOf(path);
  return segments.length > 0 && !segments.some((segment) => segment === '.' || segment === '..');
}
