// One run of a folder sync, file by file: up or down makes one side like the other, both ways brings the changes of each
// side to the other and removes nothing. Before a file is written or removed, what stands there is compared with what
// both sides held when they were last alike: anything else is somebody's change, and stays.

import {
  type CloudFileMeta,
  type ConflictSides,
  type ConflictsAsked,
  DELETED,
  isFoundForAnother,
  type MirrorResult,
  mirrorStep,
  namedTwice,
  OTHER_HAS_NAME,
  retryWithBackoff,
  takesPart,
} from '#shared/files/folder-sync.ts';
import { type BeforeSync, followRenamed } from '#shared/files/folder-sync-renames.ts';
import type { FolderWish } from '#shared/service/files.ts';
import {
  type CloudContent,
  type CloudWriteResult,
  cloudDeleteFile,
  cloudFileIsGone,
  cloudRenamePage,
  cloudStillHolds,
  cloudWriteFile,
  safeCloudRead,
} from './cloud-files.ts';
import { type FileContent, md5Browser } from './file-content.ts';
import type { SyncHashEntry, SyncHashes } from './handle-store.ts';
import {
  isWithinReach,
  type LocalFile,
  lookAtLocalFile,
  moveLocalFile,
  replaceFile,
  setAside,
} from './local-files.ts';
import { sendBytes } from './send-bytes.ts';

export type SyncDirection = 'up' | 'down' | 'both';

/** A run that ends with its window remembers all but the last moments. */
const SAVE_EVERY_MS = 2_000;

export interface SyncRunFacts {
  direction: SyncDirection;
  cloudPath: string;
  /** The cloud has the folder. */
  isThere: boolean;
  token: string;
  folder: FileSystemDirectoryHandle;
  /** The paths of the files that take part, on this computer. */
  local: readonly string[];
  listing: readonly CloudFileMeta[];
  synced: SyncHashes;
  /** Told what each file holds about which the person will be asked. */
  asked: ConflictsAsked;
  /** Stores `synced`. */
  save(): Promise<void>;
  /** Hears how many files have been looked at. */
  onProgress?(done: number, total: number): void;
}

/** What the cloud holds at a path. The content is there when it had to be read. */
interface CloudFile {
  digest: string | null;
  content?: CloudContent;
}

type Sides<Item> = Omit<BeforeSync<SyncHashEntry, Item>, 'synced' | 'save'>;

/** In bytes. */
const MOST_COMPARED = 10 * 1024 * 1024;

export class SyncRun {
  /** The files that take part, by their names in composed form: each side may spell them in another. */
  readonly localFiles: Map<string, string>;
  readonly cloudFiles: Map<string, CloudFileMeta>;
  readonly #twins: ReadonlySet<string>;
  readonly #facts: SyncRunFacts;
  readonly #result: MirrorResult = { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [] };
  /** After one file has failed all its tries, the next ones get a single one until something works again. */
  readonly #retries = { read: 3, upload: 3 };
  /** The digests of what this run couldn't bring to the cloud, where it may lie under the name that it had here before. */
  readonly #unsent = new Set<string | null>();
  #savedAt = Date.now();
  /** The cloud has the folder. Once somebody gives that another name, nothing more makes one of the old name. */
  #isThere: boolean;

  constructor(facts: SyncRunFacts) {
    this.#facts = facts;
    const files = facts.listing.filter(({ key }) => isPlainPath(key) && takesPart(key));
    this.cloudFiles = new Map(files.map((file) => [file.key.normalize('NFC'), file]));
    this.localFiles = new Map(facts.local.map((path) => [path.normalize('NFC'), path]));
    this.#twins = namedTwice(facts.local);
    this.#isThere = facts.isThere;
  }

  /** Goes along with each new file. */
  get wish(): FolderWish {
    return this.#isThere ? { within: this.#facts.cloudPath } : {};
  }

  async play(): Promise<MirrorResult> {
    const { direction, synced, onProgress } = this.#facts;
    const { localFiles: local, cloudFiles: cloud } = this;
    await this.#followRenamed();
    const everywhere = new Set([...local.keys(), ...cloud.keys()]);
    const source = direction === 'both' ? everywhere : new Set((direction === 'up' ? local : cloud).keys());
    const missing = [...everywhere].filter((key) => !source.has(key));
    const anySpelling = new Set([...source].map((key) => key.toLowerCase()));
    const isRespelled = (key: string) => anySpelling.has(key.toLowerCase());
    let done = 0;
    try {
      // Where letter case doesn't count, removing the old spelling afterwards would take the new file along.
      for (const key of missing.filter(isRespelled)) await this.#remove(key, true);
      for (const key of source) {
        await this.#copy(key);
        onProgress?.(++done, source.size);
      }
      for (const key of missing) if (!isRespelled(key)) await this.#remove(key, false);
      for (const key of synced.keys()) if (!everywhere.has(key)) synced.delete(key);
    } finally {
      await this.#save();
    }
    return this.#result;
  }

  /**
   * A page that has got another name on one side gets it on the other, too. A sync both ways removes nothing: there, all other files would stand
   * under both names.
   */
  async #followRenamed(): Promise<void> {
    const { direction, synced, save } = this.#facts;
    const rest = { synced, save, ...(direction === 'both' && { takes: () => true }) };
    const { uploaded, downloaded } = this.#result;
    if (direction !== 'down')
      uploaded.push(...(await followRenamed({ ...this.#renamedHere(), ...rest })).map(asGone));
    if (direction !== 'up')
      downloaded.push(...(await followRenamed({ ...this.#renamedThere(), ...rest })).map(asGone));
  }

  #renamedHere(): Sides<CloudFileMeta> {
    const { folder, cloudPath, token, synced } = this.#facts;
    return {
      here: new Set(this.localFiles.keys()),
      there: this.cloudFiles,
      lookAt: async (key) => {
        const here = await lookAtLocalFile(folder, this.#nameHere(key));
        return here && { digest: here.digest, changedAt: here.file?.lastModified ?? 0 };
      },
      // One with newer words stays where it is, and the person is asked.
      mayMove: async (key) =>
        !!(await cloudStillHolds(cloudPath, this.#fileThere(key), synced.get(key)!.localHash, token)),
      rename: async (from, to) => {
        const file = this.#fileThere(from);
        return (await cloudRenamePage(cloudPath, file.key, to, token)) ? { ...file, key: to } : null;
      },
    };
  }

  #renamedThere(): Sides<string> {
    return {
      here: new Set(this.cloudFiles.keys()),
      there: this.localFiles,
      lookAt: async (key) => {
        // To fetch a film twice takes longer than it helps.
        if (this.#fileThere(key).size > MOST_COMPARED) return null;
        const there = await this.#lookAtCloud(key);
        return there && { digest: there.digest, changedAt: 0 };
      },
      mayMove: async () => true,
      rename: async (from, to) =>
        isPlainPath(to) && (await moveLocalFile(this.#facts.folder, this.#nameHere(from), to)) ? to : null,
    };
  }

  async #copy(key: string): Promise<void> {
    const { direction, folder, synced } = this.#facts;
    const here = await lookAtLocalFile(folder, this.#nameHere(key));
    if (!here || (direction === 'up' && here.digest === null)) return this.#failed('read', key);
    if (
      this.#twins.has(key) ||
      (here.digest !== null && isFoundForAnother(key, this.localFiles, this.cloudFiles.keys()))
    )
      return this.#failed(direction === 'up' ? 'read' : 'write', key, OTHER_HAS_NAME);
    if (direction === 'up') this.#unsent.add(here.digest);
    const there = await this.#lookAtCloud(key);
    if (!there) return this.#failed('download', key);
    const way = wayOf(direction, here.digest, there.digest, synced.get(key)?.localHash);
    if (way === 'conflict') return this.#reportConflict(key, { here: here.digest, there: there.digest });
    let digest = here.digest;
    if (way === 'up') digest = await this.#upload(key, here, there);
    if (way === 'down') digest = await this.#download(key, here, there);
    if (digest === null) return;
    this.#unsent.delete(digest);
    // The tag of what has just been uploaded isn't known.
    const cloudETag = (way !== 'up' && this.cloudFiles.get(key)?.etag) || '';
    synced.set(key, {
      localHash: digest,
      cloudHash: digest,
      lastSyncedAt: new Date().toISOString(),
      cloudETag,
    });
    if (way === 'up') this.#result.uploaded.push(key);
    if (way === 'down') this.#result.downloaded.push(key);
    this.localFiles.set(key, this.#nameHere(key));
    if (Date.now() - this.#savedAt > SAVE_EVERY_MS) await this.#save();
  }

  /** Answers the digest of what has been written; null when nothing was. */
  async #upload(key: string, here: LocalFile, there: CloudFile): Promise<string | null> {
    const { ok, reason } = await this.writeCloud(key, here.content!, there.digest);
    if (ok) this.#isThere = true;
    if (ok) return here.digest;
    this.#failed('upload', key, reason);
    return null;
  }

  /** Writes a file to the cloud, but not over anything that this run hasn't seen. */
  async writeCloud(key: string, content: FileContent, seen: string | null): Promise<CloudWriteResult> {
    if (content.isText) return this.#safeCloudWrite(key, content.content, seen);
    const { cloudPath, token } = this.#facts;
    const file = this.#fileThere(key);
    const mayLand = () => cloudStillHolds(cloudPath, file, seen, token);
    const send = async (): Promise<boolean | null> => {
      const there = await mayLand();
      if (!there) return there;
      const landing = { seen: there, mayLand, ...this.wish };
      return (await sendBytes(cloudPath, file.key, content.content, token, landing)) || null;
    };
    const sent = await retryWithBackoff(send, this.#retries.upload);
    this.#retries.upload = sent === null ? 0 : 3;
    return sent ? { ok: true } : { ok: false, reason: 'binary upload failed' };
  }

  async #safeCloudWrite(key: string, text: string, seen: string | null): Promise<CloudWriteResult> {
    const { cloudPath, token } = this.#facts;
    const file = this.#fileThere(key);
    const now = await cloudStillHolds(cloudPath, file, seen, token);
    if (!now)
      return { ok: false, reason: 'it has just been changed in the cloud, or the cloud is out of reach' };
    return cloudWriteFile(cloudPath, file.key, text, token, now.revision, this.wish);
  }

  async #download(key: string, here: LocalFile, there: CloudFile): Promise<string | null> {
    const { folder, synced } = this.#facts;
    const content = there.content ?? (await this.#read(this.#fileThere(key)));
    if (!content) {
      this.#failed('download', key);
      return null;
    }
    // Should the window end while the file is still empty, nothing may take that for the person's change.
    if (here.digest === null && synced.delete(key)) await this.#save();
    if (await replaceFile(folder, this.#nameHere(key), content, here.file)) return md5Browser(content.content);
    this.#failed('write', key);
    return null;
  }

  /** Removes a file that the other side has no more. What no sync has brought here, or has changed since, stays. */
  async #remove(key: string, isRespelled: boolean): Promise<void> {
    const { direction, folder, cloudPath, token, synced } = this.#facts;
    const isUp = direction === 'up';
    const entry = synced.get(key);
    if (!entry || this.#twins.has(key)) return void this.#result.left.push(key);
    if (this.#unsent.has(entry.localHash)) return;
    const here = await lookAtLocalFile(folder, this.#nameHere(key));
    // A listing can be incomplete, and a disk can be taken away: ask for the file by its name.
    const isGone = async () =>
      isUp
        ? here?.digest === null && (await isWithinReach(folder))
        : await cloudFileIsGone(cloudPath, key, token);
    if (!isRespelled && !(await isGone())) return;
    const stands = isUp ? await this.#lookAtCloud(key) : here;
    if (!stands) return this.#failed('delete', key);
    const step = mirrorStep(null, stands.digest, entry.localHash);
    const sides = { here: here?.digest ?? null, there: isUp ? stands.digest : null };
    if (step === 'conflict') return this.#reportConflict(key, sides);
    if (step === 'remove') {
      if (
        !(await (isUp
          ? this.#removeThere(key, stands.digest)
          : setAside(folder, this.#nameHere(key), here!.file!)))
      )
        return this.#failed('delete', key);
      (isUp ? this.#result.uploaded : this.#result.downloaded).push(DELETED + key);
    }
    synced.delete(key);
  }

  async #removeThere(key: string, seen: string | null): Promise<boolean> {
    const { cloudPath, token } = this.#facts;
    const file = this.#fileThere(key);
    const now = await cloudStillHolds(cloudPath, file, seen, token);
    return now ? cloudDeleteFile(cloudPath, file.key, token, now) : false;
  }

  /** Null when the file is there but can't be read. */
  async #lookAtCloud(key: string): Promise<CloudFile | null> {
    const file = this.cloudFiles.get(key);
    if (!file) return { digest: null };
    const entry = this.#facts.synced.get(key);
    if (entry?.cloudETag && entry.cloudETag === file.etag) return { digest: entry.localHash };
    const content = await this.#read(file);
    return content && { digest: await md5Browser(content.content), content };
  }

  async #read(file: CloudFileMeta): Promise<CloudContent | null> {
    const { cloudPath, token } = this.#facts;
    const answer = await safeCloudRead(cloudPath, file, token, this.#retries.read);
    this.#retries.read = answer ? 3 : 0;
    return answer;
  }

  async #save(): Promise<void> {
    await this.#facts.save();
    this.#savedAt = Date.now();
  }

  #nameHere(key: string): string {
    return this.localFiles.get(key) ?? key;
  }

  #fileThere(key: string): CloudFileMeta {
    return this.cloudFiles.get(key) ?? { key, size: 0, etag: '' };
  }

  #failed(what: 'read' | 'write' | 'upload' | 'download' | 'delete', key: string, reason?: string): void {
    this.#result.errors.push(`${what} failed: ${key}${reason ? `: ${reason}` : ''}`);
  }

  #reportConflict(key: string, sides: ConflictSides): void {
    this.#facts.asked.set(key, sides);
    const where = { up: 'in the cloud', down: 'on this computer', both: 'on both sides' }[
      this.#facts.direction
    ];
    this.#result.conflicts.push(key);
    this.#result.errors.push(`changed ${where}: ${key}`);
  }
}

const asGone = (key: string): string => DELETED + key;

/** Which way a file goes, by what each side holds now and what both held after the last sync. */
function wayOf(
  direction: SyncDirection,
  here: string | null,
  there: string | null,
  synced: string | undefined,
): 'same' | 'up' | 'down' | 'conflict' {
  if (here === there) return 'same';
  if (direction !== 'down' && mirrorStep(here, there, synced) === 'copy') return 'up';
  if (direction !== 'up' && mirrorStep(there, here, synced) === 'copy') return 'down';
  return 'conflict';
}

/** A name such as ".." would lead out of the folder. */
export function isPlainPath(path: string): boolean {
  return path.split('/').every((name) => name !== '' && name !== '.' && name !== '..' && !name.includes('\0'));
}
