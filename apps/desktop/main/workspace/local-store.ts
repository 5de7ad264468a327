// The one door to a workspace folder. It takes checked relative paths, never follows a link out of the folder,
// replaces files in one step and refuses to overwrite what the caller has not seen.
import { mkdirSync, renameSync, type Stats } from 'node:fs';
import { lstat, mkdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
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
import { isInTrash, placeInTrash } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { atomicWrite, codeOf, moveNew, moveOver, renameRetrying, writeNew } from '../files/atomic-write.ts';
import { type FoundItem, findInside, resolveInside } from '../files/inside-folder.ts';
import { BegunMoves, type NewMove } from './begun-moves.ts';
import { Belongings } from './belongings.ts';
import { DeletedPages, type PageRoom } from './deleted-pages.ts';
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
import {
  type Copied,
  copyInto,
  dropOldCopies,
  type ImportLimits,
  importItems,
  WAITING_COPIES,
} from './import-items.ts';
import { isOpenFolder, isProtected } from './item-rights.ts';
import type { AllFiles } from './items-below.ts';
import { isLetterCaseChange, isSameItem, renameLetterCase } from './letter-case.ts';
import { MovedItems, placeAfter } from './moved-items.ts';
import { MovingItems } from './moving-items.ts';
import { versionsOf } from './named-versions.ts';
import { keepOutsideGit } from './outside-git.ts';
import { pageBytes, plainTextBytes } from './page-bytes.ts';
import { PageVersions } from './page-versions.ts';
import { PathLocks } from './path-locks.ts';
import { SeenPages } from './seen-pages.ts';
import { WorkspaceDisk } from './workspace-disk.ts';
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

export type LocalStoreOptions = Trash & {
  /** Where the moves are noted from which the next start has to go on; `takeUp` does that. */
  begunMoves?: string;
  /** Where it is noted which workspaces were found. One that was, and is no more, isn't made anew by itself. */
  knownWorkspaces?: string;
  /** Other programs rename and move what is in it. */
  isOpenToOthers?: boolean;
  /** What others have sent by other roads than a private share. */
  cameWith?: () => Promise<CameWith>;
  rules?: KeyRules;
  now?: () => number;
};

type Trash =
  /** Hands an item over to the system. */
  | { moveToTrash: (path: string) => Promise<void>; placeInTrash?: undefined }
  /** It lies in the workspace, from where nothing comes back without the store: says where an item will be. */
  | { placeInTrash: (rel: string) => string; moveToTrash?: undefined };

interface TakingIn {
  replace?: boolean;
  ensureUnique?: boolean;
  /** Hears what is to be replaced, right before that. What it throws ends it. */
  mayReplace?: (facts: Stats | null) => void;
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
  readonly disk: WorkspaceDisk;
  readonly #locks = new PathLocks();
  /** The last state of each file that was written here. */
  readonly #ownWrites = new Map<string, OwnWrite>();
  /** The id of whoever is asking for a change now; nobody's where there is only one person. */
  whoWrites: () => string | null = () => null;
  /** Where several people write, and not all of them see every place: whether one is closed to somebody, by their id. */
  isClosedTo?: (person: string, rel: string) => boolean;
  /** Earlier states of its pages. */
  readonly versions = new PageVersions(() => this.appPath('versions'));
  /** What follows each item to wherever it goes. */
  readonly belongings = new Belongings();
  readonly #deleted: DeletedPages;
  readonly #seen: SeenPages | null;
  /** Those that something still has to follow. */
  readonly begunMoves: BegunMoves;
  readonly #moving: MovingItems;
  readonly movedItems = new MovedItems();
  /** What the program doesn't end within. */
  readonly #underWay = new Set<Promise<unknown>>();
  readonly #trash: Trash;

  constructor(root: string, options: LocalStoreOptions) {
    this.root = root;
    this.rules = options.rules ?? LOCAL_KEY_RULES;
    this.now = options.now ?? Date.now;
    this.cameWith = options.cameWith ?? (async () => NOTHING_CAME);
    this.#trash = options;
    this.disk = new WorkspaceDisk(root, APP_DIR, options.knownWorkspaces);
    this.begunMoves = new BegunMoves(options.begunMoves ?? null, root);
    this.#moving = new MovingItems(root, this.begunMoves, this.belongings);
    const listOfDeleted = join(root, APP_DIR, 'deleted-pages.json');
    const room: PageRoom = {
      setAside: (rel) => this.#isNew(rel, true),
      bring: (from, to) => this.whole(() => this.#moving.bring({ from, to, isFile: true, isFound: true })),
      isBeingMade: (rel) => this.#moving.isMaking(rel),
      isKeeping: (rel) => this.#deleted.isKeeping(rel),
      takeDeleted: (file) => this.#deleted.takeDeleted(file),
    };
    this.#deleted = new DeletedPages(this, listOfDeleted, room);
    this.#seen = options.isOpenToOthers
      ? new SeenPages(this, join(root, APP_DIR, 'seen-pages.jsonl'), room)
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
    this.disk.check();
    await mkdir(this.root, { recursive: true });
    await this.disk.remember();
  }

  // Looking and reading

  /**
   * Folders first, then by name; the depth counts levels. `budget` entries at most, over all levels: a folder for which there was no
   * room has no `children`. With `isWhole`, the folder's own entries are all there, however many. Times are date texts, or "numbers" as
   * whoever lists thousands wants them.
   */
  async list(
    folder: string,
    depth = 1,
    budget = MAX_LIST_ENTRIES,
    times: 'texts' | 'numbers' = 'texts',
    wish: { isWhole?: boolean } = {},
  ): Promise<TreeNode[]> {
    const { path, facts } = this.#find(folder);
    if (!facts) return [];
    const nodes = await listFolder(path, folder, depth, budget, this.rules, wish);
    return times === 'numbers' ? nodes : nodes.map(withTimeTexts);
  }

  async stat(rel: string): Promise<TreeNode | null> {
    const { path, facts } = this.#find(rel);
    return facts && withTimeTexts(nodeOf(rel, path, facts, this.rules, isOpenFolder(dirname(path))));
  }

  async exists(rel: string): Promise<boolean> {
    return Boolean(this.#find(rel).facts);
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
    const { path, facts } = this.#find(rel);
    if (!facts) throw missing();
    if (!facts.isFile()) throw new LocalPathError('not a file');
    return { path, facts };
  }

  async revision(rel: string): Promise<string | null> {
    return (await fileState(this.#find(rel)))?.revision ?? null;
  }

  /** Nothing counts as gone whose disk is away. */
  #find(rel: string): FoundItem {
    const found = findInside(this.root, rel);
    if (!found.facts || !rel) this.disk.check();
    return found;
  }

  /**
   * To be awaited before what belongs to an item is asked for, or changed: a page that has come back from the system's trash has
   * its own again, as has one that another program has moved, and one that such a program has put in the place of a deleted one has
   * nothing.
   */
  async settle(rel: string): Promise<void> {
    const come = await this.#deleted.settle(rel);
    for (const page of new Set([...come, rel])) await this.#seen?.settle(page);
  }

  /**
   * To be awaited beside `settle` by whoever answers a request: a folder that has just got another name is there at once, what belongs
   * to its pages follows one after the other. Never within `settle`, a lock, or whatever a move tells of itself: each would wait for the
   * other for ever.
   */
  followed(rel: string): Promise<void> {
    return this.#moving.followed(rel);
  }

  /**
   * Where the page or text is that was here last, with all that belongs to it; null when nobody knows. Who asks for many hands over how to
   * list all files.
   */
  async placeNow(rel: string, allFiles?: AllFiles): Promise<string | null> {
    const gone = this.movedItems.placesSince(rel);
    const there = gone.find((place) => this.#moving.isAt(place));
    const place = there ?? (await this.#seen?.placeNow(gone.at(-1) ?? rel, allFiles)) ?? null;
    if (place === null || isInTrash(place)) return null;
    await this.settle(place);
    return place;
  }

  /**
   * Where what is here now was, as long as nothing that belongs to it has been told. Whatever judges the rights to a place asks for
   * those of the one before.
   */
  placeBefore(rel: string): string | null {
    return this.#moving.placeBefore(rel);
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
      if (fence.isUpkeep && !(await this.exists(rel))) throw missing();
      if (fence.within && !(await this.exists(fence.within))) throw missing();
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
      this.#seen?.written(rel, found.facts, facts);
      const by = fence.by === undefined ? this.whoWrites() : fence.by;
      if (isHtmlName(rel) && !fence.isUpkeep) await this.versions.written(rel, by).catch(() => {});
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
    this.disk.check();
    if (this.#moving.isAt(parentRel(rel))) return;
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
  createFile(
    folder: string,
    name: string,
    { ensureUnique = false, uniqueStyle, content = '' }: NewFileOptions = {},
  ): Promise<{ rel: string; created: boolean }> {
    return this.#whereFolderIs(folder, async (parent, stays) => {
      for (;;) {
        const free = ensureUnique ? await this.uniqueName(parent, name, uniqueStyle) : name;
        const rel = childRel(parent, free, this.rules);
        let relNow = () => rel;
        const make = async () => {
          if (await this.exists(rel)) return false;
          stays();
          // Not before: what had this name until now may have gone elsewhere.
          relNow = this.#asFarAsAllowed(rel);
          await this.makeFoldersAbove(rel);
          return writeNew(await this.resolve(rel), content);
        };
        const created = await this.#make(rel, true, () => this.locked(rel, make));
        // Someone else was quicker with a name that was free a moment ago: take the next one.
        if (created || !ensureUnique) return { rel: relNow(), created };
      }
    });
  }

  /** Answers the folder's relative path. Without `ensureUnique`, an existing folder is fine. */
  createFolder(
    parent: string,
    name: string,
    { ensureUnique = false, uniqueStyle }: Omit<NewFileOptions, 'content'> = {},
  ): Promise<string> {
    return this.#whereFolderIs(parent, async (folder, stays) => {
      for (;;) {
        const free = ensureUnique ? await this.uniqueName(folder, name, uniqueStyle, 'folder') : name;
        const rel = childRel(folder, free, this.rules);
        let relNow = () => rel;
        const path = await this.resolve(rel);
        stays();
        await this.makeFoldersAbove(rel);
        const make = async () => {
          try {
            mkdirSync(path);
          } catch (error) {
            if (codeOf(error) !== 'EEXIST') throw error;
            return false;
          }
          relNow = this.#asFarAsAllowed(rel);
          return true;
        };
        if (await this.#make(rel, false, make)) return relNow();
        if (ensureUnique) continue;
        if ((await this.stat(rel))?.type === 'file') throw new LocalPathError(NAME_TAKEN);
        return rel;
      }
    });
  }

  #asFarAsAllowed(rel: string, begin = rel): () => string {
    const placeNow = this.#followingFrom(begin);
    return () => (this.mayFollow(placeNow()) ? placeNow() : rel);
  }

  /** Whether what is meant for another place may come to this one, where that has gone to. */
  protected mayFollow(_rel: string): boolean {
    return true;
  }

  /** Runs what makes something in a folder, and once more where that has just gone to: `stays` throws then. */
  async #whereFolderIs<T>(folder: string, make: (folder: string, stays: () => void) => Promise<T>): Promise<T> {
    const folderNow = this.#asFarAsAllowed(folder, this.#meantBy(folder));
    for (;;) {
      const place = folderNow();
      const stays = () => {
        if (folderNow() !== place) throw missing();
      };
      try {
        return await make(place, stays);
      } catch (error) {
        if (codeOf(error) !== 'ENOENT' || folderNow() === place) throw error;
      }
    }
  }

  // Moving

  /** Answers the item's new relative path. */
  async rename(rel: string, newName: string): Promise<string> {
    const to = childRel(parentRel(rel), newName, this.rules);
    return this.#bring(rel, to, () => this.#place(rel, to));
  }

  /** Answers the item's new relative path. */
  move(rel: string, destination: string): Promise<string> {
    return this.relocate(rel, childRel(destination, baseName(rel), this.rules));
  }

  /** Moves an item to another folder and gives it another name in one step. */
  relocate(rel: string, to: string, wish: Pick<NewMove, 'leavesLinks'> = {}): Promise<string> {
    return this.#bring(rel, to, () => this.#relocateNow(rel, to), wish);
  }

  /** A file has got another place without the store, or a copy there. */
  async followPlaced(rel: string, to: string, op: 'move' | 'copy'): Promise<void> {
    if (op === 'copy') return this.#isNew(to, true);
    if (to === rel) return;
    await this.movedItems.untilHeard([rel, to], () => {
      this.#noteMove(rel, to);
      return this.whole(() => this.#moving.bring(this.#planned(rel, to, to)));
    });
  }

  /**
   * Goes on with what an earlier run was ended in. To be called when everything is added that follows the items, before anybody asks
   * for one.
   */
  async takeUp(): Promise<void> {
    await this.whole(() => this.#moving.takeUp());
    void dropOldCopies(join(this.root, APP_DIR, WAITING_COPIES)).catch(() => {});
  }

  /** Runs what the program shouldn't end within. */
  async whole<T>(work: () => Promise<T>): Promise<T> {
    const running = work();
    this.#underWay.add(running);
    try {
      return await running;
    } finally {
      this.#underWay.delete(running);
    }
  }

  /** Settles when nothing is under way that the program shouldn't end within. */
  async allWhole(): Promise<void> {
    for (;;) {
      const underWay = [...this.#underWay, ...this.#moving.underWay];
      if (underWay.length === 0) return;
      await Promise.allSettled(underWay);
    }
  }

  /** Runs the step that gives an item another place, and has everything follow that belongs to it. */
  #bring(
    rel: string,
    to: string,
    step: () => Promise<string>,
    wish: Pick<NewMove, 'leavesLinks'> = {},
  ): Promise<string> {
    return this.whole(async () => {
      await this.settle(rel);
      const run = () => this.#locks.run([rel, to], step);
      if (to === rel || !(await this.exists(rel))) return run();
      const move = { ...this.#planned(rel, to, rel), ...wish };
      await this.movedItems.untilHeard([rel, to], () => this.#moving.bring(move, run));
      return to;
    });
  }

  /** `now` is where the item is at this moment. */
  #planned(from: string, to: string, now: string): NewMove {
    const isFile = findInside(this.root, now).facts?.isFile() ?? false;
    return { from, to, isFile, aside: isLetterCaseChange(from, to) ? undefined : this.#asideOf(to, isFile) };
  }

  #noteMove(rel: string, to: string): void {
    this.movedItems.add(rel, to);
    this.#moving.gone();
    this.begunMoves.movedOn(rel, to);
  }

  /** `make` answers whether something new is there by now: then it has this place for itself. */
  #make(rel: string, isFile: boolean, make: () => Promise<boolean>): Promise<boolean> {
    return this.#moving.making(rel, async () => {
      const isMade = await make();
      if (isMade && !(isFile && this.#isNewInMoved(rel))) await this.#isNew(rel, isFile);
      return isMade;
    });
  }

  async #isNew(rel: string, isFile: boolean): Promise<void> {
    if (!this.#moving.isLeft(rel)) await this.#setAside(rel, isFile);
  }

  /** What lies here belonged to an earlier item. */
  async #setAside(rel: string, isFile: boolean): Promise<void> {
    const aside = this.#asideOf(rel, isFile);
    if (aside) await this.belongings.replaced(rel, aside, isFile);
  }

  /**
   * Where a page was deleted in a folder that is just being moved, the folder brings along what belonged to it: that makes room for a new
   * page of its name once it is there. Answers false where there is no such page.
   */
  #isNewInMoved(made: string): boolean {
    const rel = this.#meantBy(made);
    const isDeletedThere = (before: string) => this.#deleted.isKeeping(before) || this.#deleted.isKeeping(rel);
    if (!isHtmlName(rel) || !this.#moving.placesBefore(rel).some(isDeletedThere)) return false;
    // Its folder may have gone on by then, and waits for this.
    this.#moving.afterArrival(rel, () => this.#setAside(rel, true));
    return true;
  }

  /** Where what belonged to an earlier item at this place can lie; undefined for a file that nothing belongs to. */
  #asideOf(rel: string, isFile: boolean): string | undefined {
    if (isFile && !isHtmlName(rel)) return undefined;
    let time = this.now();
    while (this.#deleted.isKeeping(asideOf(rel, time))) time += 1000;
    return asideOf(rel, time);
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
    if (target.facts) {
      if (!isLetterCaseChange(rel, to) || !isSameItem(from.facts, target.facts))
        throw new LocalPathError(NAME_TAKEN);
      await renameLetterCase(from.path, target.path);
      this.#noteMove(rel, to);
      return to;
    }
    await this.#renameNoted(from.path, target.path, [rel, to]);
    return to;
  }

  /** In one go: whoever follows earlier moves never finds an item gone of which nobody knows yet where it went. */
  #renameNoted(path: string, target: string, move: [rel: string, to: string]): Promise<void> {
    const rename = async (...places: [string, string]) => {
      renameSync(...places);
      this.#noteMove(...move);
    };
    return renameRetrying(path, target, { rename });
  }

  /**
   * Copies a file, or a folder with what is shown of it, to a path where nothing is yet, or with `ensureUnique` to a free one. Answers
   * where it is, and how many files and folders it had to leave out.
   */
  copy(rel: string, to: string, { ensureUnique = false } = {}): Promise<Copied> {
    return this.whole(async () => {
      await this.settle(rel);
      const { path } = await this.#item(rel);
      if (!ensureUnique && (await this.exists(to))) throw new LocalPathError(NAME_TAKEN);
      return copyInto(this, path, to, { ensureUnique });
    });
  }

  /** Answers where in the workspace it lies now; null when the system keeps it. `mayGo` is asked right before: what it throws ends that. */
  trash(rel: string, mayGo?: () => Promise<void>): Promise<string | null> {
    return this.whole(async () => {
      await this.settle(rel);
      const { moveToTrash, placeInTrash: placeOf } = this.#trash;
      if (placeOf) {
        const { facts } = await this.#item(rel);
        const place = placeOf(rel);
        const step = () =>
          this.locked(rel, async () => {
            await mayGo?.();
            await this.#putAway(rel, place);
          });
        await this.#moving.bring({ from: rel, to: place, isFile: facts.isFile() }, step);
        return place;
      }
      const elsewhere = this.#seen?.takenOutOf(rel) ?? [];
      await this.locked(rel, async () => {
        const { path, facts } = await this.#item(rel);
        const pages = await this.#deleted.lookAt(rel, facts.isFile());
        await mayGo?.();
        await moveToTrash(path);
        this.#noteMove(rel, placeInTrash(rel, 'system', this.now()));
        // Nothing new can be there yet: that would pass for the one that has come back.
        await this.#deleted.add(rel, pages);
      });
      await this.belongings.trashed(rel);
      this.#seen?.keep(elsewhere);
      return null;
    });
  }

  async #putAway(rel: string, place: string): Promise<void> {
    const { path } = await this.#item(rel);
    const target = await this.resolve(place);
    await mkdir(dirname(target), { recursive: true });
    await this.#renameNoted(path, target, [rel, place]);
  }

  /**
   * For work that takes a while: what it answers says where this place is by then, whatever has been renamed or moved since, or is just
   * being moved.
   */
  following(rel: string): () => string {
    const begin = this.#meantBy(rel);
    return this.#followingFrom(this.mayFollow(begin) ? begin : rel);
  }

  #followingFrom(rel: string): () => string {
    const moves = this.movesFromNow();
    return () => placeAfter(rel, moves());
  }

  /** Whoever names a place may not have heard yet that what was there is somewhere else. */
  #meantBy(rel: string): string {
    return this.movedItems.meantBy(rel, (place) => this.#moving.isAt(place));
  }

  /** The same for whoever keeps more than a path: answers what has been renamed or moved by then, in this order. */
  movesFromNow(): () => readonly (readonly [from: string, to: string])[] {
    return this.movedItems.fromNow();
  }

  /**
   * Moves a finished item from the hidden app folder to a free name in a folder, or a file over the one that has its name;
   * answers where it is now. Without `ensureUnique`, a name that is taken is refused.
   */
  async takeIn(
    path: string,
    folder: string,
    name: string,
    { replace = false, ensureUnique = true, mayReplace }: TakingIn = {},
  ): Promise<string> {
    const isFile = (await lstat(path)).isFile();
    return this.#whereFolderIs(folder, async (place, stays) => {
      if (replace) return this.#takeOver(path, childRel(place, name, this.rules), stays, mayReplace);
      for (;;) {
        const free = ensureUnique
          ? await this.uniqueName(place, name, 'paren', isFile ? 'file' : 'folder')
          : name;
        const rel = childRel(place, free, this.rules);
        let relNow = () => rel;
        const take = async () => {
          stays();
          relNow = this.#asFarAsAllowed(rel);
          await this.makeFoldersAbove(rel);
          return moveNew(path, await this.resolve(rel));
        };
        if (await this.#make(rel, isFile, () => this.locked(rel, take))) return relNow();
        if (!ensureUnique) throw new LocalPathError(NAME_TAKEN);
      }
    });
  }

  #takeOver(path: string, rel: string, stays: () => void, mayReplace: TakingIn['mayReplace']): Promise<string> {
    return this.locked(rel, async () => {
      stays();
      const found = await this.#placeToWrite(rel);
      if (found.facts && isHtmlName(rel)) {
        await this.versions.keepAlways(rel, await readFile(found.path), this.now(), sinceOf(found));
      }
      mayReplace?.(findInside(this.root, rel).facts);
      await moveOver(path, found.path);
      return rel;
    });
  }

  /** Copies files and folders of this computer into a folder; answers what is new at its top. */
  importFrom(sources: string[], destination: string, limits: ImportLimits = {}): Promise<string[]> {
    return this.whole(() => importItems(this, sources, destination, limits));
  }

  /** A path in the hidden app folder, for the services that keep files of their own. Its folder is there. */
  async appPath(...segments: string[]): Promise<string> {
    if (
      segments.some((segment) => !segment || segment === '.' || segment === '..' || /[/\\\0]/.test(segment))
    ) {
      throw new LocalPathError('bad app path');
    }
    this.disk.check();
    const path = join(this.root, APP_DIR, ...segments);
    await mkdir(dirname(path), { recursive: true });
    keepOutsideGit(join(this.root, APP_DIR));
    return path;
  }

  /** An item that is there and isn't the workspace itself. */
  async #item(rel: string): Promise<{ path: string; facts: Stats }> {
    if (!rel) throw new LocalPathError('cannot write the workspace itself');
    const { path, facts } = this.#find(rel);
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

function bytesOf(
  content: string | Uint8Array,
  rel: string,
  { facts, path }: FoundItem,
): Promise<Buffer> | Buffer {
  if (typeof content !== 'string') return Buffer.from(content);
  if (isHtmlName(rel)) return pageBytes(content, facts ? path : null);
  return facts && isPlainText(rel) ? plainTextBytes(content, path) : Buffer.from(content);
}
