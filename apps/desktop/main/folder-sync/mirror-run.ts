// One run of a mirror, file by file. Before a file is written or removed, what stands there is compared with what both
// sides held when they were last alike: anything else is somebody's change, and stays.
import {
  type CloudFileMeta,
  type CloudState,
  type ConflictSides,
  type ConflictsAsked,
  DELETED,
  getContentType,
  isFoundForAnother,
  type MirrorResult,
  mirrorStep,
  namedTwice,
  OTHER_HAS_NAME,
  retryWithBackoff,
  takesPart,
} from '#shared/files/folder-sync.ts';
import { type BeforeSync, followRenamed } from '#shared/files/folder-sync-renames.ts';
import { type FoundItem, findInside } from '../files/inside-folder.ts';
import { isUntouched } from '../workspace/file-revision.ts';
import { fileOf } from '../workspace/same-file.ts';
import { cloudUploadBinary } from './chunked-upload.ts';
import {
  type CloudContent,
  type CloudFolder,
  cloudDeleteFile,
  cloudFileIsGone,
  cloudRenamePage,
  cloudStillHolds,
  safeCloudRead,
  safeCloudWrite,
} from './cloud-files.ts';
import { digestOf, type FileContent } from './file-content.ts';
import {
  type LocalFile,
  type LocalFileMeta,
  moveLocalFile,
  pruneEmptyAncestors,
  readLocalFile,
  safeWriteFile,
  setAside,
  staysInside,
} from './folder-files.ts';
import {
  formerNames,
  type SyncHashEntry,
  type SyncHashes,
  type TiedPaths,
  writeHashStore,
} from './hash-store.ts';
import { wholeFolders } from './whole-folders.ts';

/** A run that is ended from outside remembers all but the last moments. */
const SAVE_EVERY_MS = 2_000;

export type MoveToTrash = (path: string) => Promise<void>;

interface RunFacts {
  tie: TiedPaths;
  cloud: CloudFolder;
  userData: string;
  /** Those that take part, on this computer. */
  files: readonly LocalFileMeta[];
  listing: CloudFileMeta[];
  synced: SyncHashes;
  /** Told what each file holds about which the person will be asked. */
  asked?: ConflictsAsked;
}

/** Only on the way down, files of this computer are removed. */
export type MirrorFacts = RunFacts & ({ direction: 'up' } | { direction: 'down'; moveToTrash: MoveToTrash });

/** What the cloud holds at a path. The content is there when it had to be read. */
interface CloudFile extends CloudState {
  digest: string | null;
  content?: FileContent;
}

type Sides<Item> = Omit<BeforeSync<SyncHashEntry, Item>, 'synced' | 'save'>;

export class MirrorRun {
  /** The cloud's files that take part. Names are compared in composed form, and asked for as the service spells them. */
  readonly cloudFiles: Map<string, CloudFileMeta>;
  /** `fileOf` each file of this computer, by its path. */
  readonly #local: Map<string, string | null>;
  readonly #twins: ReadonlySet<string>;
  readonly #facts: MirrorFacts;
  readonly #isUp: boolean;
  readonly #result: MirrorResult = { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [] };
  /** After one file has failed all its tries, the next ones get a single one until something works again. */
  readonly #retries = { read: 3, upload: 3 };
  /** The digests of what this run couldn't bring to the cloud, where it may lie under the name that it had here before. */
  readonly #unsent = new Set<string | null>();
  #savedAt = Date.now();
  /** Files of this computer that go to the trash, by their keys. */
  readonly #going = new Map<string, FoundItem>();

  constructor(facts: MirrorFacts) {
    this.#facts = facts;
    this.#isUp = facts.direction === 'up';
    this.#local = new Map(facts.files.map(({ relPath, file }) => [relPath, file]));
    this.#twins = namedTwice(facts.files.map(({ relPath }) => relPath));
    const isNamed = ({ key }: CloudFileMeta) => staysInside(key);
    this.cloudFiles = new Map(
      facts.listing
        .filter((file) => isNamed(file) && takesPart(file.key))
        .map((file) => [file.key.normalize('NFC'), file]),
    );
    if (!this.#isUp)
      this.#result.errors.push(
        ...facts.listing.filter((file) => !isNamed(file)).map(({ key }) => `write failed: ${key}`),
      );
  }

  async play(): Promise<MirrorResult> {
    const { synced } = this.#facts;
    const local = this.#local;
    await this.#followRenamed();
    const [here, cloud] = [new Set(local.keys()), new Set(this.cloudFiles.keys())];
    const [source, target] = this.#isUp ? [here, cloud] : [cloud, here];
    const missing = [...target].filter((key) => !source.has(key));
    const anySpelling = new Set([...source].map((key) => key.toLowerCase()));
    const isRespelled = (key: string) => anySpelling.has(key.toLowerCase());
    try {
      // Where letter case doesn't count, removing the old spelling afterwards would take the new file along.
      for (const key of missing.filter(isRespelled)) await this.#remove(key, true);
      for (const key of source) await this.#copy(key);
      for (const key of missing) if (!isRespelled(key)) await this.#remove(key, false);
      await this.#giveToTrash();
      for (const key of synced.keys()) if (!local.has(key) && !cloud.has(key)) synced.delete(key);
    } finally {
      await this.#save();
    }
    return this.#result;
  }

  /** A page that has got another name on one side gets it on the other, too. */
  async #followRenamed(): Promise<void> {
    const rest = { synced: this.#facts.synced, save: () => this.#save() };
    const gone = this.#isUp
      ? await followRenamed({ ...this.#renamedHere(), ...rest })
      : await followRenamed({ ...this.#renamedThere(), ...rest });
    for (const key of gone) this.#changed(DELETED + key);
  }

  #renamedHere(): Sides<CloudFileMeta> {
    const { tie, cloud, synced } = this.#facts;
    const local = this.#local;
    return {
      here: new Set(local.keys()),
      there: this.cloudFiles,
      formerNames: formerNames(synced, local),
      async lookAt(key) {
        const here = await readLocalFile(tie.localPath, key);
        const { mtimeMs = 0, birthtimeMs = 0 } = here?.place.facts ?? {};
        // A copy is as old as its original, but was made later. On a Mac, nothing tells the two apart.
        return here && { digest: here.digest, changedAt: Math.max(mtimeMs, birthtimeMs) };
      },
      // One with newer words stays where it is, and the person is asked.
      mayMove: async (key) =>
        (await cloudStillHolds(cloud, this.cloudFiles.get(key)!, synced.get(key)!.localHash)) !== null,
      rename: async (from, to) => {
        const file = this.cloudFiles.get(from)!;
        return (await cloudRenamePage(cloud, file.key, to)) ? { ...file, key: to } : null;
      },
    };
  }

  #renamedThere(): Sides<string | null> {
    const { tie } = this.#facts;
    const local = this.#local;
    return {
      here: new Set(this.cloudFiles.keys()),
      there: local,
      lookAt: async (key) => {
        const there = await this.#lookAtCloud(key);
        return there && { digest: there.digest, changedAt: 0 };
      },
      mayMove: async () => true,
      rename: async (from, to) => ((await moveLocalFile(tie.localPath, from, to)) ? local.get(from)! : null),
    };
  }

  async #copy(key: string): Promise<void> {
    const { tie, synced } = this.#facts;
    const here = await readLocalFile(tie.localPath, key);
    if (!here || (this.#isUp && here.digest === null)) return this.#failed(this.#isUp ? 'read' : 'write', key);
    if (
      this.#twins.has(key) ||
      (here.digest !== null && isFoundForAnother(key, this.#local, this.cloudFiles.keys()))
    )
      return this.#failed(this.#isUp ? 'read' : 'write', `${key}: ${OTHER_HAS_NAME}`);
    if (this.#isUp) this.#unsent.add(here.digest);
    const there = await this.#lookAtCloud(key);
    if (!there) return this.#failed(this.#isUp ? 'upload' : 'download', key);
    const [source, target] = this.#isUp ? [here.digest, there.digest] : [there.digest, here.digest];
    const step = mirrorStep(source, target, synced.get(key)?.localHash);
    if (step === 'conflict') return this.#reportConflict(key, { here: here.digest, there: there.digest });
    let digest = source;
    if (step === 'copy')
      digest = await (this.#isUp ? this.#upload(key, here, there) : this.#download(key, here, there));
    if (digest === null) return;
    this.#unsent.delete(digest);
    // The tag of what has just been uploaded isn't known.
    const cloudETag = (!(this.#isUp && step === 'copy') && this.cloudFiles.get(key)?.etag) || '';
    const isNew = !this.#isUp && step === 'copy';
    const file = fileOf(isNew ? findInside(tie.localPath, key).facts : here.place.facts);
    this.#local.set(key, file);
    synced.set(key, { localHash: digest, cloudETag, lastSyncedAt: new Date().toISOString(), file });
    this.#changed(key);
    if (Date.now() - this.#savedAt > SAVE_EVERY_MS) await this.#save();
  }

  /** Answers the digest of what has been written; null when nothing was. */
  async #upload(key: string, here: LocalFile, there: CloudFile): Promise<string | null> {
    const file = this.cloudFiles.get(key) ?? { key, size: 0, etag: '' };
    const isWritten =
      typeof here.content === 'string'
        ? await safeCloudWrite(this.#facts.cloud, file, here.content, there.digest)
        : await this.#uploadBytes(file, here.content!, there.digest);
    if (isWritten) return here.digest;
    this.#failed('upload', key);
    return null;
  }

  async #uploadBytes(file: CloudFileMeta, bytes: Uint8Array, seen: string | null): Promise<boolean> {
    const { cloud } = this.#facts;
    const landing = {
      replaces: seen !== null,
      mayLand: () => cloudStillHolds(cloud, file, seen),
    };
    const send = () => cloudUploadBinary(cloud, file.key, bytes, getContentType(file.key), landing);
    const sent = await retryWithBackoff(async () => (await send()) || null, this.#retries.upload, cloud.wait);
    this.#retries.upload = sent ? 3 : 0;
    return sent !== null;
  }

  async #download(key: string, here: LocalFile, there: CloudFile): Promise<string | null> {
    const content = there.content ?? (await this.#read(this.cloudFiles.get(key)!))?.content;
    if (content === undefined) {
      this.#failed('download', key);
      return null;
    }
    const digest = digestOf(content);
    if (await safeWriteFile(here.place, content, digest)) return digest;
    this.#failed('write', key);
    return null;
  }

  /** Removes a file that the other side has no more. What no sync has brought here, or has changed since, stays. */
  async #remove(key: string, isRespelled: boolean): Promise<void> {
    const { tie, cloud, synced } = this.#facts;
    const entry = synced.get(key);
    if (!entry || this.#twins.has(key)) return void this.#result.left.push(key);
    if (this.#unsent.has(entry.localHash)) return;
    const here = await readLocalFile(tie.localPath, key);
    // A listing can be incomplete, and a file can be hidden behind a link: ask for it by its name.
    const isGone = async () => (this.#isUp ? here?.digest === null : await cloudFileIsGone(cloud, key));
    if (!isRespelled && !(await isGone())) return;
    // Its tag is from the beginning of the run: somebody may have gone on with it since.
    const there = this.#isUp ? await this.#lookAtCloud(key, { byTag: false }) : null;
    const stands = this.#isUp ? there : here;
    if (!stands) return this.#failed('delete', key);
    const step = mirrorStep(null, stands.digest, entry.localHash);
    const sides = { here: here?.digest ?? null, there: this.#isUp ? stands.digest : null };
    if (step === 'conflict') return this.#reportConflict(key, sides);
    if (step === 'remove' && !this.#isUp) {
      this.#going.set(key, here!.place);
      return isRespelled ? this.#giveToTrash() : undefined;
    }
    if (step === 'remove') {
      if (!(await cloudDeleteFile(cloud, this.cloudFiles.get(key)!.key, there!)))
        return this.#failed('delete', key);
      this.#changed(DELETED + key);
    }
    synced.delete(key);
  }

  /** Removes the files of this computer that were found to go, all at once: to begin with each takes some systems a while. */
  async #giveToTrash(): Promise<void> {
    const { tie, synced } = this.#facts;
    const going = [...this.#going];
    this.#going.clear();
    if (!going.length) return;
    const folder = findInside(tie.localPath, '').path;
    const problems = new Map<string, string>();
    for (const [, place] of going)
      if (!isUntouched(place)) problems.set(place.path, 'it has just been changed');
    const paths = going.map(([, { path }]) => path).filter((path) => !problems.has(path));
    const remove = async (item: string, files: readonly string[]): Promise<void> => {
      try {
        await this.#trash(item).catch((error) => {
          if (files.length > 1) throw error;
          return setAside(folder, item);
        });
        await pruneEmptyAncestors(folder, item);
      } catch (error) {
        if (files.length > 1) await Promise.all(files.map((file) => remove(file, [file])));
        else problems.set(item, (error as Error).message);
      }
    };
    await Promise.all([...(await wholeFolders(folder, paths))].map(([item, files]) => remove(item, files)));
    for (const [key, { path }] of going) {
      const problem = problems.get(path);
      if (problem !== undefined) this.#failed('delete', `${key}: ${problem}`);
      else {
        this.#changed(DELETED + key);
        synced.delete(key);
      }
    }
  }

  async #trash(path: string): Promise<void> {
    if (this.#facts.direction === 'down') await this.#facts.moveToTrash(path);
  }

  /** Null when the file is there but can't be read. */
  async #lookAtCloud(key: string, { byTag = true } = {}): Promise<CloudFile | null> {
    const file = this.cloudFiles.get(key);
    if (!file) return { digest: null };
    const entry = this.#facts.synced.get(key);
    if (byTag && entry?.cloudETag && entry.cloudETag === file.etag) return { digest: entry.localHash };
    const answer = await this.#read(file);
    return answer && { ...answer, digest: digestOf(answer.content) };
  }

  async #read(file: CloudFileMeta): Promise<CloudContent | null> {
    const answer = await safeCloudRead(this.#facts.cloud, file, this.#retries.read);
    this.#retries.read = answer ? 3 : 0;
    return answer;
  }

  async #save(): Promise<void> {
    const { userData, tie, synced } = this.#facts;
    await writeHashStore(userData, tie, synced);
    this.#savedAt = Date.now();
  }

  #changed(entry: string): void {
    (this.#isUp ? this.#result.uploaded : this.#result.downloaded).push(entry);
  }

  #failed(what: 'read' | 'write' | 'upload' | 'download' | 'delete', key: string): void {
    this.#result.errors.push(`${what} failed: ${key}`);
  }

  #reportConflict(key: string, sides: ConflictSides): void {
    this.#facts.asked?.set(key, sides);
    this.#result.conflicts.push(key);
    this.#result.errors.push(`${this.#isUp ? 'changed in the cloud' : 'changed on this computer'}: ${key}`);
  }
}
