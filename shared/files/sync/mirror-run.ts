// One run of a folder sync, file by file: up or down makes one side like the other, both ways brings the changes of each
// side to the other and removes nothing. Before a file is written or removed, what stands there is compared with what
// both sides held when they were last alike: anything else is somebody's change, and stays.
import {
  type CloudFileMeta,
  type CloudState,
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
} from '../folder-sync.ts';
import { type BeforeSync, followRenamed } from '../folder-sync-renames.ts';
import {
  type CloudContent,
  type CloudFolder,
  type CloudWriteResult,
  cloudDeleteFile,
  cloudFileIsGone,
  cloudRenamePage,
  cloudStillHolds,
  safeCloudRead,
  safeCloudWrite,
} from './cloud-folder.ts';
import { cloudUploadBinary } from './cloud-upload.ts';
import type { FileContent } from './file-content.ts';
import type { FileHere, FolderHere, SeenHere, SyncedFile, SyncedFiles } from './folder-here.ts';

export type SyncDirection = 'up' | 'down' | 'both';

/** A run that is ended from outside remembers all but the last moments. */
const SAVE_EVERY_MS = 2_000;

/** In bytes. To fetch a film only to know it again takes longer than it helps. */
const MOST_COMPARED = 10 * 1024 * 1024;

export interface RunFacts<Place> {
  direction: SyncDirection;
  here: FolderHere<Place>;
  cloud: CloudFolder;
  files: readonly FileHere[];
  listing: readonly CloudFileMeta[];
  synced: SyncedFiles;
  /** Stores `synced`. */
  save(): Promise<void>;
  /** Told what each file holds about which the person will be asked. */
  asked?: ConflictsAsked | undefined;
  /** Hears how many files have been looked at. */
  onProgress?: ((done: number, total: number) => void) | undefined;
  /** A refused upload says why. */
  saysWhy?: boolean | undefined;
}

/** What the cloud holds at a path. The content is there when it had to be read. */
interface CloudFile extends CloudState {
  digest: string | null;
  content?: FileContent;
}

type Sides<Item> = Omit<BeforeSync<SyncedFile, Item>, 'synced' | 'save'>;

export class MirrorRun<Place> {
  /** The files that take part, by their names in composed form: each side may spell them in another. */
  readonly files: Map<string, FileHere>;
  readonly cloudFiles: Map<string, CloudFileMeta>;
  readonly #twins: ReadonlySet<string>;
  readonly #facts: RunFacts<Place>;
  readonly #result: MirrorResult = { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [] };
  /** After one file has failed all its tries, the next ones get a single one until something works again. */
  readonly #retries = { read: 3, upload: 3 };
  /** The digests of what this run couldn't bring to the cloud, where it may lie under the name that it had here before. */
  readonly #unsent = new Set<string | null>();
  #savedAt = Date.now();
  /** Files of this computer that are to be removed: to begin with each takes some systems a while. */
  readonly #going = new Map<string, Place>();

  constructor(facts: RunFacts<Place>) {
    this.#facts = facts;
    this.files = new Map(facts.files.map((file) => [file.path.normalize('NFC'), file]));
    this.#twins = namedTwice(facts.files.map(({ path }) => path));
    const [held, refused] = [true, false].map((is) =>
      facts.listing.filter(({ key }) => facts.here.canHold(key) === is),
    );
    this.cloudFiles = new Map(
      held!.filter(({ key }) => takesPart(key)).map((file) => [file.key.normalize('NFC'), file]),
    );
    if (facts.direction !== 'up') for (const { key } of refused!) this.#failed('write', key);
  }

  async play(): Promise<MirrorResult> {
    const { direction, synced, onProgress } = this.#facts;
    await this.#followRenamed();
    const everywhere = new Set([...this.files.keys(), ...this.cloudFiles.keys()]);
    const source =
      direction === 'both' ? everywhere : new Set((direction === 'up' ? this.files : this.cloudFiles).keys());
    const missing = [...everywhere].filter((key) => !source.has(key));
    const anySpelling = new Set([...source].map((key) => key.toLowerCase()));
    const isRespelled = (key: string) => anySpelling.has(key.toLowerCase());
    let done = 0;
    try {
      if (direction !== 'up') await this.#forgetGone();
      // Where letter case doesn't count, removing the old spelling afterwards would take the new file along.
      for (const key of missing.filter(isRespelled)) await this.#remove(key, true);
      for (const key of source) {
        await this.#copy(key);
        onProgress?.(++done, source.size);
      }
      for (const key of missing) if (!isRespelled(key)) await this.#remove(key, false);
      await this.#removeHere();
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
    const { direction, synced } = this.#facts;
    const rest = { synced, save: () => this.#save(), ...(direction === 'both' && { takes: () => true }) };
    const { uploaded, downloaded } = this.#result;
    const asGone = (key: string) => DELETED + key;
    if (direction !== 'down')
      uploaded.push(...(await followRenamed({ ...this.#renamedHere(), ...rest })).map(asGone));
    if (direction !== 'up')
      downloaded.push(...(await followRenamed({ ...this.#renamedThere(), ...rest })).map(asGone));
  }

  #renamedHere(): Sides<CloudFileMeta> {
    const { here, cloud, synced } = this.#facts;
    return {
      here: new Set(this.files.keys()),
      there: this.cloudFiles,
      formerNames: here.formerNames?.(synced, this.files),
      lookAt: (key) => here.lookAt(key),
      // One with newer words stays where it is, and the person is asked.
      mayMove: async (key) =>
        !!(await cloudStillHolds(cloud, this.#fileThere(key), synced.get(key)!.localHash)),
      rename: async (from, to) => {
        const file = this.#fileThere(from);
        return (await cloudRenamePage(cloud, file.key, to)) ? { ...file, key: to } : null;
      },
    };
  }

  #renamedThere(): Sides<FileHere> {
    const { here } = this.#facts;
    return {
      here: new Set(this.cloudFiles.keys()),
      there: this.files,
      lookAt: async (key) => {
        const there = this.#fileThere(key).size > MOST_COMPARED ? null : await this.#lookAtCloud(key);
        return there && { digest: there.digest, changedAt: 0 };
      },
      mayMove: async () => true,
      rename: async (from, to) =>
        here.canHold(to) && (await here.move(from, to)) ? { ...this.files.get(from)!, path: to } : null,
    };
  }

  /** Should the run end while one of these is half written, nothing may take that for the person's change. */
  async #forgetGone(): Promise<void> {
    const { synced } = this.#facts;
    const gone = [...synced.keys()].filter((key) => this.cloudFiles.has(key) && !this.files.has(key));
    for (const key of gone) synced.delete(key);
    if (gone.length) await this.#save();
  }

  async #copy(key: string): Promise<void> {
    const { direction, synced } = this.#facts;
    const here = await this.#facts.here.lookAt(key);
    if (!here || (direction === 'up' && here.digest === null))
      return this.#failed(direction === 'down' ? 'write' : 'read', key);
    if (
      this.#twins.has(key) ||
      (here.digest !== null && isFoundForAnother(key, this.files, this.cloudFiles.keys()))
    )
      return this.#failed(direction === 'up' ? 'read' : 'write', key, OTHER_HAS_NAME);
    if (direction === 'up') this.#unsent.add(here.digest);
    const there = await this.#lookAtCloud(key);
    if (!there) return this.#failed(direction === 'up' ? 'upload' : 'download', key);
    const way = wayOf(direction, here.digest, there.digest, synced.get(key)?.localHash);
    if (way === 'conflict') return this.#reportConflict(key, { here: here.digest, there: there.digest });
    if (way === 'up' && !(await this.#upload(key, here, there))) return;
    const written = way === 'down' ? await this.#download(key, here, there) : here;
    if (!written) return;
    const localHash = (way === 'down' ? there : here).digest!;
    this.#unsent.delete(localHash);
    // The tag of what has just been uploaded isn't known.
    const cloudETag = (way !== 'up' && this.cloudFiles.get(key)?.etag) || '';
    this.files.set(key, { path: this.files.get(key)?.path ?? key, file: written.file });
    synced.set(key, { localHash, cloudETag, lastSyncedAt: new Date().toISOString(), file: written.file });
    // Whoever makes one side like the other hears of all that is alike by then.
    const told = direction === 'both' ? way : direction;
    if (told === 'up') this.#result.uploaded.push(key);
    if (told === 'down') this.#result.downloaded.push(key);
    if (Date.now() - this.#savedAt > SAVE_EVERY_MS) await this.#save();
  }

  async #upload(key: string, { content }: SeenHere<Place>, there: CloudFile): Promise<boolean> {
    const { ok, reason } = await this.writeCloud(this.#fileThere(key), content!, there.digest);
    if (!ok) this.#failed('upload', key, this.#facts.saysWhy ? reason : undefined);
    return ok;
  }

  /** Writes a file to the cloud, but not over anything that this run hasn't seen. */
  async writeCloud(file: CloudFileMeta, content: FileContent, seen: string | null): Promise<CloudWriteResult> {
    const { cloud } = this.#facts;
    if (typeof content === 'string') return safeCloudWrite(cloud, file, content, seen);
    const landing = { replaces: seen !== null, mayLand: () => cloudStillHolds(cloud, file, seen) };
    const send = () => cloudUploadBinary(cloud, file.key, content, landing);
    const sent = await retryWithBackoff(send, this.#retries.upload, cloud.wait);
    this.#retries.upload = sent === null ? 0 : 3;
    return sent ? { ok: true } : { ok: false, reason: 'binary upload failed' };
  }

  async #download(
    key: string,
    { place }: SeenHere<Place>,
    there: CloudFile,
  ): Promise<Pick<FileHere, 'file'> | null> {
    const content = there.content ?? (await this.#read(this.#fileThere(key)))?.content;
    const written = content === undefined ? null : await this.#facts.here.write(place, content);
    if (!written) this.#failed(content === undefined ? 'download' : 'write', key);
    return written;
  }

  /** Removes a file that the other side has no more. What no sync has brought here, or has changed since, stays. */
  async #remove(key: string, isRespelled: boolean): Promise<void> {
    const { direction, cloud, synced } = this.#facts;
    const isUp = direction === 'up';
    const entry = synced.get(key);
    if (!entry || this.#twins.has(key)) return void this.#result.left.push(key);
    if (this.#unsent.has(entry.localHash)) return;
    const here = await this.#facts.here.lookAt(key);
    // A listing can be incomplete, and a file can be hidden behind a link: ask for it by its name.
    const isGone = async () =>
      isUp ? here?.digest === null && (await this.#isStillHere()) : await cloudFileIsGone(cloud, key);
    if (!isRespelled && !(await isGone())) return;
    // Its tag is from the beginning of the run: somebody may have gone on with it since.
    const there = isUp ? await this.#lookAtCloud(key, { byTag: false }) : null;
    const stands = isUp ? there : here;
    if (!stands) return this.#failed('delete', key);
    const step = mirrorStep(null, stands.digest, entry.localHash);
    const sides = { here: here?.digest ?? null, there: isUp ? stands.digest : null };
    if (step === 'conflict') return this.#reportConflict(key, sides);
    if (step === 'remove' && !isUp) {
      this.#going.set(key, here!.place);
      return isRespelled ? this.#removeHere() : undefined;
    }
    if (step === 'remove') {
      if (!(await cloudDeleteFile(cloud, this.#fileThere(key).key, there!))) return this.#failed('delete', key);
      this.#result.uploaded.push(DELETED + key);
    }
    synced.delete(key);
  }

  /** A disk that was taken away in the middle of a run answers that each of its files is gone. */
  async #isStillHere(): Promise<boolean> {
    const { here, synced } = this.#facts;
    return synced.folder !== undefined && (await here.mark()) === synced.folder;
  }

  async #removeHere(): Promise<void> {
    const { here, synced } = this.#facts;
    const going = new Map(this.#going);
    this.#going.clear();
    if (!going.size) return;
    const problems = await here.remove(going);
    for (const key of going.keys()) {
      const problem = problems.get(key);
      if (problem !== undefined) this.#failed('delete', key, problem);
      else {
        this.#result.downloaded.push(DELETED + key);
        synced.delete(key);
      }
    }
  }

  /** Null when the file is there but can't be read. */
  async #lookAtCloud(key: string, { byTag = true } = {}): Promise<CloudFile | null> {
    const file = this.cloudFiles.get(key);
    if (!file) return { digest: null };
    const entry = this.#facts.synced.get(key);
    if (byTag && entry?.cloudETag && entry.cloudETag === file.etag) return { digest: entry.localHash };
    const answer = await this.#read(file);
    return answer && { ...answer, digest: await this.#facts.cloud.digestOf(answer.content) };
  }

  async #read(file: CloudFileMeta): Promise<CloudContent | null> {
    const answer = await safeCloudRead(this.#facts.cloud, file, this.#retries.read);
    this.#retries.read = answer ? 3 : 0;
    return answer;
  }

  async #save(): Promise<void> {
    await this.#facts.save();
    this.#savedAt = Date.now();
  }

  #fileThere(key: string): CloudFileMeta {
    return this.cloudFiles.get(key) ?? { key, size: 0, etag: '' };
  }

  #failed(what: 'read' | 'write' | 'upload' | 'download' | 'delete', key: string, reason?: string): void {
    this.#result.errors.push(`${what} failed: ${key}${reason ? `: ${reason}` : ''}`);
  }

  #reportConflict(key: string, sides: ConflictSides): void {
    const where = { up: 'in the cloud', down: 'on this computer', both: 'on both sides' };
    this.#facts.asked?.set(key, sides);
    this.#result.conflicts.push(key);
    this.#result.errors.push(`changed ${where[this.#facts.direction]}: ${key}`);
  }
}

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
