// The one door to a workspace folder. It takes checked relative paths, never follows a link out of the folder,
// replaces files in one step and refuses to overwrite what the caller has not seen.

import { randomBytes } from 'node:crypto';
import type { Stats } from 'node:fs';
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { afterMove, isHtmlName } from '#shared/files/drive-path.ts';
import {
  baseName,
  checkName,
  childRel,
  type KeyRules,
  keyFromRel,
  LOCAL_KEY_RULES,
  LocalPathError,
  parentRel,
  relFromKey,
} from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { atomicWrite, codeOf, moveNew, renameRetrying, writeNew } from '../files/atomic-write.ts';
import { type FoundItem, findInside, resolveInside } from '../files/inside-folder.ts';
import { Belongings } from './belongings.ts';
import { DeletedPages } from './deleted-pages.ts';
import {
  type FileState,
  fileState,
  hasFineTime,
  isSameState,
  isUntouched,
  MAX_TEXT_BYTES,
  revisionOfBytes,
} from './file-revision.ts';
import { isPlainText, textOf } from './file-text.ts';
import { listFolder, MAX_LIST_ENTRIES, nodeOf, withTimeTexts } from './folder-listing.ts';
import { freeName, type UniqueStyle } from './free-name.ts';
import { copyInto, type ImportLimits, importItems } from './import-items.ts';
import { isOpenFolder, isProtected } from './item-rights.ts';
import { versionsOf } from './named-versions.ts';
import { pageBytes, plainTextBytes } from './page-bytes.ts';
import { PageVersions } from './page-versions.ts';
import { PathLocks } from './path-locks.ts';
import { SeenPages } from './seen-pages.ts';
import { passFence, RevisionConflict, type WriteFence } from './write-fence.ts';

/** The hidden folder at the workspace's root where its services keep their own files. */
export const APP_DIR = '.lumivex';

/**
 * By the digest of a file: null for what nobody has sent to this computer, else whether the file of another digest came together
 * with it.
 */
export type CameWith = (sha256: string) => ((sha256: string) => boolean) | null;

/** Nobody has ever sent anything here. */
export const NOTHING_CAME: CameWith = () => null;

export interface LocalStoreOptions {
  /** Hands an item over to the trash. Answers its new relative path when that lies in the workspace. */
  moveToTrash: (path: string) => Promise<string | undefined> | Promise<void>;
  /** Other programs rename and move what is in it. */
  isOpenToOthers?: boolean;
  /** What others have sent by other roads than a private share. */
  cameWith?: () => Promise<CameWith>;
  rules?: KeyRules;
  now?: () => number;
}

export interface NewFileOptions {
  /** Take a free name when the wanted one is taken. */
  ensureUnique?: boolean;
  uniqueStyle?: UniqueStyle;
  content?: string | Uint8Array;
}

export class LocalStore {
  readonly root: string;
  readonly rules: KeyRules;
  readonly now: () => number;
  readonly cameWith: () => Promise<CameWith>;
  readonly #locks = new PathLocks();
  /** The last state of each file that was written here. */
  readonly #ownWrites = new Map<string, OwnWrite>();
  /** Earlier states of its pages. */
  readonly versions = new PageVersions((name) => this.appPath('versions', name));
  /** What follows each item to wherever it goes. */
  readonly belongings = new Belongings();
  readonly #deleted: DeletedPages;
  readonly #seen: SeenPages | null;
  /** Which item went where since the program began, in this order. */
  readonly #moves: [from: string, to: string][] = [];
  /** Its trash lies in the workspace, as a deletion has shown: nothing comes back without the store. */
  #hasOwnTrash = false;
  readonly #moveToTrash: LocalStoreOptions['moveToTrash'];

  constructor(root: string, options: LocalStoreOptions) {
    this.root = root;
    this.rules = options.rules ?? LOCAL_KEY_RULES;
    this.now = options.now ?? Date.now;
    this.cameWith = options.cameWith ?? (async () => NOTHING_CAME);
    this.#moveToTrash = options.moveToTrash;
    const listOfDeleted = join(root, APP_DIR, 'deleted-pages.json');
    const setAside = (rel: string) => this.#isNew(rel, true);
    this.#deleted = new DeletedPages(this, listOfDeleted, setAside);
    this.#seen = options.isOpenToOthers
      ? new SeenPages(this, join(root, APP_DIR, 'seen-pages.jsonl'), setAside)
      : null;
    this.belongings.add(versionsOf(this), this.#deleted.belonging);
    if (this.#seen) this.belongings.add(this.#seen.belonging);
  }

  /** The relative path that a key of this workspace names. */
  relOf(key: unknown): string {
    return relFromKey(key, this.rules);
  }

  keyOf(rel: string): string {
    return keyFromRel(rel, this.rules);
  }

  async resolve(rel: string): Promise<string> {
    return resolveInside(this.root, rel);
  }

  /** Runs a change when the changes of that path asked for earlier are done. */
  locked<T>(rel: string, operation: () => Promise<T>): Promise<T> {
    return this.#locks.run([rel], operation);
  }

  async ensureRoot(): Promise<void> {
    await mkdir(this.root, { recursive: true });
  }

  // Looking and reading

  /**
   * Folders first, then by name; the depth counts levels. `budget` entries at most, over all levels. Times are date texts, or
   * "numbers" as whoever lists thousands wants them.
   */
  async list(
    folder: string,
    depth = 1,
    budget = MAX_LIST_ENTRIES,
    times: 'texts' | 'numbers' = 'texts',
  ): Promise<TreeNode[]> {
    const path = await this.resolve(folder);
    const nodes = await listFolder(path, folder, depth, { left: budget }, this.rules);
    return times === 'numbers' ? nodes : nodes.map(withTimeTexts);
  }

  async stat(rel: string): Promise<TreeNode | null> {
    const { path, facts } = findInside(this.root, rel);
    return facts && withTimeTexts(nodeOf(rel, path, facts, this.rules, isOpenFolder(dirname(path))));
  }

  async exists(rel: string): Promise<boolean> {
    return Boolean(findInside(this.root, rel).facts);
  }

  async read(rel: string): Promise<string> {
    return (await this.readWithRevision(rel)).text;
  }

  /** A file's text and the revision to hand back to `write` when saving a change of exactly this text. */
  async readWithRevision(rel: string): Promise<{ text: string; revision: string }> {
    const { path, facts } = await this.fileAt(rel);
    if (facts.size > MAX_TEXT_BYTES) throw new LocalPathError('file too large to open');
    const bytes = await readFile(path);
    return { text: textOf(bytes, rel), revision: revisionOfBytes(bytes) };
  }

  async readBytes(rel: string): Promise<Uint8Array<ArrayBuffer>> {
    return readFile((await this.fileAt(rel)).path);
  }

  /** Where a file lies on this computer, for reading a part of it or sending it on. */
  async fileAt(rel: string): Promise<{ path: string; facts: Stats }> {
    const { path, facts } = findInside(this.root, rel);
    if (!facts) throw missing();
    if (!facts.isFile()) throw new LocalPathError('not a file');
    return { path, facts };
  }

  async revision(rel: string): Promise<string | null> {
    const found = findInside(this.root, rel);
    return (await fileState(found))?.revision ?? null;
  }

  /**
   * To be awaited before what belongs to an item is asked for, or changed: a page that has come back from the system's trash has
   * its own again, as has one that another program has moved, and one that such a program has put in the place of a deleted one has
   * nothing.
   */
  async settle(rel: string): Promise<void> {
    await this.#deleted.settle(rel);
    await this.#seen?.settle(rel);
  }

  /** Where a page is that another program has moved away from here, with all that belongs to it; else null. */
  async placeNow(rel: string): Promise<string | null> {
    const place = (await this.#seen?.placeNow(rel)) ?? null;
    if (place) await this.settle(place);
    return place;
  }

  // Writing

  /**
   * Replaces a file, or makes it, and answers its new revision. Throws a `RevisionConflict` when the file is
   * another than the one of the expected revision. Without one, what is there is overwritten by somebody who hasn't
   * looked: it stays among the page's versions, unless it was written in the same way.
   */
  async write(
    rel: string,
    content: string | Uint8Array,
    expectedRevision = '',
    fence: WriteFence = {},
  ): Promise<string> {
    if (!rel) throw new LocalPathError('cannot write the workspace itself');
    return this.locked(rel, async () => {
      const found = await this.#placeToWrite(rel);
      const bytes = await bytesOf(content, rel, found);
      const isBlind = !expectedRevision && !fence.expectedSha;
      // What is there now is read while the new content goes to the disk, and judged before it takes its place.
      const current = this.#currentState(rel, found, fence, isBlind);
      current.catch(() => {});
      let revision = '';
      const written = atomicWrite(found.path, bytes, {
        mode: found.facts?.mode,
        group: found.facts?.gid,
        beforeMove: async () => {
          const before = await current;
          if (expectedRevision && before && before.revision !== expectedRevision) {
            throw new RevisionConflict(before.revision);
          }
          await passFence(fence, this.#textsOf(rel, before), before?.revision ?? '');
          if (before?.bytes && isHtmlName(rel)) {
            const { keepsVersion } = fence;
            const isUnseen = isBlind && !this.#isBlindWrite(rel, before.revision);
            const state = [rel, before.bytes, this.now(), sinceOf(found)] as const;
            const kept =
              keepsVersion || isUnseen
                ? this.versions.keepAlways(...state)
                : this.versions.keepVersion(...state);
            await (keepsVersion ? kept : kept.catch(() => {}));
          }
        },
        lastLook() {
          if (expectedRevision && !isUntouched(found)) throw new RevisionConflict('');
        },
        meanwhile() {
          if (bytes.length <= MAX_TEXT_BYTES) revision = revisionOfBytes(bytes);
        },
      });
      const isDeclared = typeof content === 'string' && bytes.length !== Buffer.byteLength(content);
      const facts = await written.catch(async (error) => {
        if (!(error instanceof RevisionConflict) || error.revision) throw error;
        throw new RevisionConflict((await this.revision(rel)) ?? '');
      });
      if (!found.facts) await this.#deleted.madeAnew(rel);
      this.#seen?.note(rel, facts);
      if (!revision) return (await this.revision(rel)) ?? '';
      this.#ownWrites.set(rel, { facts, revision, isBlind, ...(isDeclared && { text: content }) });
      return revision;
    });
  }

  /** What a file says now: as it reads, and as it was handed to `write` where the two differ. */
  #textsOf(rel: string, state: FileState | null): string[] {
    if (!state?.bytes) return [];
    const own = this.#ownWrites.get(rel);
    const written = own?.revision === state.revision ? own.text : undefined;
    return [textOf(state.bytes, rel), ...(written === undefined ? [] : [written])];
  }

  /** Whether the file is as a write without a revision has left it. */
  #isBlindWrite(rel: string, revision: string): boolean {
    const own = this.#ownWrites.get(rel);
    return own?.revision === revision && own.isBlind;
  }

  /** Reads the file only when that can tell more than is known from having written it. */
  async #currentState(
    rel: string,
    found: FoundItem,
    fence: WriteFence,
    isBlind: boolean,
  ): Promise<FileState | null> {
    const own = this.#ownWrites.get(rel);
    const isOwn = own && found.facts && isSameState(own.facts, found.facts) && hasFineTime(own.facts);
    const isVersionDue =
      fence.keepsVersion || this.versions.isDue(rel, this.now()) || (isBlind && !own?.isBlind);
    const needsBytes = fence.expectedSha || (isHtmlName(rel) && isVersionDue);
    return isOwn && !needsBytes ? { bytes: null, revision: own.revision } : fileState(found);
  }

  /** Where a file is or will be; the folders above it are there. */
  async #placeToWrite(rel: string): Promise<FoundItem> {
    const found = findInside(this.root, rel);
    if (found.facts?.isDirectory()) throw new LocalPathError('not a file');
    if (found.facts && isProtected(found.path, found.facts)) throw protectedFile();
    if (found.facts) return found;
    await this.makeFoldersAbove(rel);
    return findInside(this.root, rel);
  }

  /** What arrives late may make its folder anew: whatever follows the items hears of one at the top. */
  async makeFoldersAbove(rel: string): Promise<void> {
    const top = rel.includes('/') ? rel.slice(0, rel.indexOf('/')) : '';
    const isNew = top !== '' && !(await this.exists(top));
    await mkdir(dirname(await this.resolve(rel)), { recursive: true });
    if (isNew) await this.belongings.madeAnew(top);
  }

  /** A name that is free in a folder, for a file unless `kind` says otherwise. */
  uniqueName(
    folder: string,
    wanted: string,
    style: UniqueStyle = 'plain',
    kind?: TreeNode['type'],
  ): Promise<string> {
    const name = checkName(wanted, this.rules);
    const isTaken = (candidate: string) => this.exists(childRel(folder, candidate, this.rules));
    return freeName(name, style, this.now, isTaken, kind);
  }

  /** Finds or creates: an item of that name is left as it is, and `created` is false. */
  async createFile(
    folder: string,
    name: string,
    { ensureUnique = false, uniqueStyle, content = '' }: NewFileOptions = {},
  ): Promise<{ rel: string; created: boolean }> {
    for (;;) {
      const free = ensureUnique ? await this.uniqueName(folder, name, uniqueStyle) : name;
      const rel = childRel(folder, free, this.rules);
      const created = await this.locked(rel, async () => {
        if (await this.exists(rel)) return false;
        await this.makeFoldersAbove(rel);
        return writeNew(await this.resolve(rel), content);
      });
      if (created) await this.#isNew(rel, true);
      // Someone else was quicker with a name that was free a moment ago: take the next one.
      if (created || !ensureUnique) return { rel, created };
    }
  }

  /** Answers the folder's relative path. Without `ensureUnique`, an existing folder is fine. */
  async createFolder(
    parent: string,
    name: string,
    { ensureUnique = false, uniqueStyle }: Omit<NewFileOptions, 'content'> = {},
  ): Promise<string> {
    for (;;) {
      const free = ensureUnique ? await this.uniqueName(parent, name, uniqueStyle, 'folder') : name;
      const rel = childRel(parent, free, this.rules);
      const path = await this.resolve(rel);
      await this.makeFoldersAbove(rel);
      try {
        await mkdir(path);
        await this.#isNew(rel, false);
        return rel;
      } catch (error) {
        if (codeOf(error) !== 'EEXIST') throw error;
      }
      if (ensureUnique) continue;
      if ((await this.stat(rel))?.type === 'file') throw new LocalPathError(NAME_TAKEN);
      return rel;
    }
  }

  // Moving

  /** Answers the item's new relative path. */
  async rename(rel: string, newName: string): Promise<string> {
    const to = childRel(parentRel(rel), newName, this.rules);
    await this.settle(rel);
    return this.#followed(rel, await this.#locks.run([rel, to], () => this.renameNow(rel, newName)));
  }

  /** The bare step, for a caller that holds both paths. */
  renameNow(rel: string, newName: string): Promise<string> {
    return this.#place(rel, childRel(parentRel(rel), newName, this.rules));
  }

  /** Answers the item's new relative path. */
  move(rel: string, destination: string): Promise<string> {
    return this.relocate(rel, childRel(destination, baseName(rel), this.rules));
  }

  /** The bare step, for a caller that holds both paths. */
  moveNow(rel: string, destination: string): Promise<string> {
    return this.#relocateNow(rel, childRel(destination, baseName(rel), this.rules));
  }

  /** Moves an item to another folder and gives it another name in one step. */
  async relocate(rel: string, to: string): Promise<string> {
    await this.settle(rel);
    return this.#followed(rel, await this.#locks.run([rel, to], () => this.#relocateNow(rel, to)));
  }

  /** A file has got another place without the store, or a copy there. */
  async followPlaced(rel: string, to: string, op: 'move' | 'copy'): Promise<void> {
    if (op === 'copy') return this.#isNew(to, true);
    this.#moves.push([rel, to]);
    await this.#followed(rel, to);
  }

  /** An item has moved: what belongs to it comes along. What belonged to an earlier one at that place is set aside. */
  async #followed(rel: string, to: string): Promise<string> {
    if (to === rel) return to;
    const isFile = findInside(this.root, to).facts?.isFile() ?? false;
    if (!isLetterCaseChange(rel, to)) await this.#isNew(to, isFile);
    await this.belongings.moved(rel, to, isFile);
    return to;
  }

  async #isNew(rel: string, isFile: boolean): Promise<void> {
    if (isFile && !isHtmlName(rel)) return;
    let time = this.now();
    while (this.#deleted.isKeeping(asideOf(rel, time))) time += 1000;
    await this.belongings.replaced(rel, asideOf(rel, time), isFile);
  }

  async #relocateNow(rel: string, to: string): Promise<string> {
    const destination = parentRel(to);
    if (isInside(destination, rel)) throw new LocalPathError('cannot move a folder into itself');
    if ((await this.stat(destination))?.type !== 'folder')
      throw new LocalPathError('destination is not a folder');
    return this.#place(rel, to);
  }

  async #place(rel: string, to: string): Promise<string> {
    const from = await this.#item(rel);
    const target = findInside(this.root, to);
    if (to === rel) return rel;
    if (!target.facts) await renameRetrying(from.path, target.path);
    else if (isLetterCaseChange(rel, to) && isSameItem(from.facts, target.facts)) {
      await renameLetterCase(from.path, target.path);
    } else throw new LocalPathError(NAME_TAKEN);
    this.#moves.push([rel, to]);
    return to;
  }

  /**
   * Copies a file, or a folder with what is shown of it, to a path where nothing is yet. Answers how many files and folders
   * it had to leave out.
   */
  async copy(rel: string, to: string): Promise<number> {
    await this.settle(rel);
    const { path, facts } = await this.#item(rel);
    if (await this.exists(to)) throw new LocalPathError(NAME_TAKEN);
    const leftOut = await copyInto(this, path, to);
    await this.#isNew(to, facts.isFile());
    return leftOut;
  }

  /** Answers where in the workspace it lies now; null when the system keeps it. */
  async trash(rel: string): Promise<string | null> {
    await this.settle(rel);
    const { place, isFile, pages } = await this.locked(rel, async () => {
      const { path, facts } = await this.#item(rel);
      const isFile = facts.isFile();
      const pages = this.#hasOwnTrash ? [] : await this.#deleted.lookAt(rel, isFile);
      return { place: (await this.#moveToTrash(path)) || null, isFile, pages };
    });
    this.#hasOwnTrash = place !== null;
    if (place) await this.belongings.moved(rel, place, isFile);
    else {
      await this.belongings.trashed(rel);
      await this.#deleted.add(rel, pages);
    }
    return place;
  }

  /** For work that takes a while: what it answers says where this place is by then, whatever has been renamed or moved since. */
  following(rel: string): () => string {
    const before = this.#moves.length;
    return () => this.#moves.slice(before).reduce((now, [from, to]) => afterMove(now, from, to), rel);
  }

  /**
   * Moves a finished file from the hidden app folder to a free name in a folder, or over the file that has its name;
   * answers where it is now.
   */
  async takeIn(path: string, folder: string, name: string, { replace = false } = {}): Promise<string> {
    if (replace) return this.#takeOver(path, childRel(folder, name, this.rules));
    for (;;) {
      const rel = childRel(folder, await this.uniqueName(folder, name, 'paren'), this.rules);
      const taken = await this.locked(rel, async () => {
        await this.makeFoldersAbove(rel);
        return moveNew(path, await this.resolve(rel));
      });
      if (!taken) continue;
      await this.#isNew(rel, true);
      return rel;
    }
  }

  #takeOver(path: string, rel: string): Promise<string> {
    return this.locked(rel, async () => {
      const found = await this.#placeToWrite(rel);
      if (found.facts && isHtmlName(rel)) {
        await this.versions.keepAlways(rel, await readFile(found.path), this.now(), sinceOf(found));
      }
      await renameRetrying(path, found.path);
      return rel;
    });
  }

  /** Copies files and folders of this computer into a folder; answers what is new at its top. */
  async importFrom(sources: string[], destination: string, limits: ImportLimits = {}): Promise<string[]> {
    const brought = await importItems(this, sources, destination, limits);
    for (const rel of brought) await this.#isNew(rel, (await this.stat(rel))?.type === 'file');
    return brought;
  }

  /** A path in the hidden app folder, for the services that keep files of their own. Its folder is there. */
  async appPath(...segments: string[]): Promise<string> {
    if (
      segments.some((segment) => !segment || segment === '.' || segment === '..' || /[/\\\0]/.test(segment))
    ) {
      throw new LocalPathError('bad app path');
    }
    const path = join(this.root, APP_DIR, ...segments);
    await mkdir(dirname(path), { recursive: true });
    return path;
  }

  /** An item that is there and isn't the workspace itself. */
  async #item(rel: string): Promise<{ path: string; facts: Stats }> {
    if (!rel) throw new LocalPathError('cannot write the workspace itself');
    const { path, facts } = findInside(this.root, rel);
    if (!facts) throw missing();
    return { path, facts };
  }
}

/** The last write of a file. */
interface OwnWrite {
  facts: Stats;
  revision: string;
  /** Its author didn't say which state it replaces. */
  isBlind: boolean;
  /** What the page was before it got a declaration of its encoding. */
  text?: string;
}

/** A file that was never written since it was made is as old as that; the writes of many programs make a new one each time. */
function sinceOf({ facts }: FoundItem): number | null {
  return facts && Math.min(facts.mtimeMs, facts.birthtimeMs || facts.mtimeMs);
}

/** Says the same as the system does of a path where nothing is. */
function missing(): Error {
  return Object.assign(new Error('Nothing is there'), { code: 'ENOENT' });
}

/** Says the same as the system does of a file that may not be written. */
function protectedFile(): Error {
  return Object.assign(new Error('The file is protected'), { code: 'EACCES' });
}

/** A path that no item has, under which what belonged to an earlier item can still be found: "Plan (2026-03-14 09.30.05).html". */
function asideOf(rel: string, now: number): string {
  const time = new Date(now).toISOString().slice(0, 19).replace('T', ' ').replaceAll(':', '.');
  const dot = isHtmlName(rel) ? rel.lastIndexOf('.') : rel.length;
  return `${rel.slice(0, dot)} (${time})${rel.slice(dot)}`;
}

const NAME_TAKEN = 'An item with that name already exists';

/** Whether a relative path is `folder` or below it; everything is below the empty path. */
function isInside(rel: string, folder: string): boolean {
  return !folder || `${rel}/`.startsWith(`${folder}/`);
}

function isLetterCaseChange(from: string, to: string): boolean {
  return from.toLowerCase() === to.toLowerCase();
}

function isSameItem(a: Stats, b: Stats): boolean {
  return a.dev === b.dev && a.ino === b.ino;
}

/** On a disk that takes both names for one: most then show the new one, the others need a detour. */
async function renameLetterCase(from: string, to: string): Promise<void> {
  await renameRetrying(from, to);
  if ((await readdir(dirname(to))).includes(basename(to))) return;
  const between = `${from}.lx-rename-${randomBytes(4).toString('hex')}`;
  await renameRetrying(from, between);
  try {
    await renameRetrying(between, to);
  } catch (error) {
    await renameRetrying(between, from);
    throw error;
  }
}

function bytesOf(
  content: string | Uint8Array,
  rel: string,
  { facts, path }: FoundItem,
): Promise<Buffer> | Buffer {
  if (typeof content !== 'string') return Buffer.from(content);
  if (isHtmlName(rel)) return pageBytes(content, facts ? path : null);
  return facts && isPlainText(rel) ? plainTextBytes(content, path) : Buffer.from(content);
}
