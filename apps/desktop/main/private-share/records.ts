// What this computer remembers of each share, in the workspace's hidden folder: one record, and the files of the versions
// that are compared later. Changes to one share run one after another.
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import { safePackagePath } from '#shared/crypto/share/package-path.ts';
import { SHARE_ID_RE } from '#shared/crypto/share/service-routes.ts';
import { afterMove, isHtmlName } from '#shared/files/drive-path.ts';
import { atomicWrite, isDiskFull } from '../files/atomic-write.ts';
import { overwrite } from '../files/overwrite.ts';
import type { Belonging } from '../workspace/belongings.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { placeAfter } from '../workspace/moved-items.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import type { CommentStates } from './comment-states.ts';

/** Package path to digest. */
export type Version = Record<string, string>;

export interface ShareRecipient {
  /** Absent for somebody who has no account yet. */
  userId?: string;
  email: string;
  name: string;
  role: ShareRole;
}

/** Who has sent something back. Each of their devices has a copy of its own; replies from before it was kept don't say which. */
export interface Sender {
  userId: string;
  name: string;
  device?: string;
}

export interface PendingReply {
  packageId: string;
  from: Sender;
  role: ShareRole;
  at: string;
  files: Version;
  removed: string[];
  comments: number;
  note?: string;
}

export interface ShareRecord {
  v: 1;
  shareId: string;
  side: 'sent' | 'received';
  itemRel: string;
  root: string;
  title: string;
  owner: { userId: string; name: string };
  recipients: ShareRecipient[];
  myRole?: ShareRole;
  base: Version;
  /** By `holderOf`, the version that they hold. */
  bases?: Record<string, Version>;
  /** Package to its key, in base64. */
  packageKeys?: Record<string, string>;
  pendingReplies?: PendingReply[];
  stopped?: boolean;
  /** Received: the digests of the files as they were written here. While they hold, nobody has changed the copy. */
  written?: Version;
  /** Received: the same of all versions before. A page that was taken out of the copy may stand on any of them. */
  earlier?: string[];
  /** When the version that was sent last, or lies here as received, was made by the clock of its owner. */
  versionAt?: string;
  /** The comments that the others have. Records from before this was kept don't say. */
  comments?: CommentStates;
  /** Sent: where pages of a shared folder lie by now, by the package paths that they had. */
  movedPages?: Record<string, string>;
  /** Sent: whether the form's answers travel along. */
  includeAnswers?: boolean;
  createdAt: string;
  updatedAt: string;
}

/** The digests of all that has ever come with a share, as it was written here. */
export function cameWithShare({ earlier = [], written, base }: ShareRecord): string[] {
  return [...new Set([...earlier, ...Object.values(written ?? base)])];
}

export class ShareRecords {
  readonly #store: LocalStore;

  constructor(store: LocalStore) {
    this.#store = store;
  }

  /** For reading alone. The newest change first; a file that can't be read is passed over. */
  async all(): Promise<ShareRecord[]> {
    const folder = dirname(await this.#store.appPath('shares', 'any'));
    const names = await readdir(folder).catch(() => []);
    const records = await Promise.all(
      names.filter((name) => name.endsWith('.json')).map((name) => knownRecord(join(folder, name))),
    );
    return records
      .filter((record) => record !== null)
      .sort((one, other) => (one.updatedAt < other.updatedAt ? 1 : one.updatedAt > other.updatedAt ? -1 : 0));
  }

  async get(shareId: string): Promise<ShareRecord | null> {
    return SHARE_ID_RE.test(shareId) ? readRecordFile(await this.#path(shareId)) : null;
  }

  async forItem(rel: string): Promise<ShareRecord[]> {
    return (await this.all()).filter(({ itemRel }) => itemRel === rel);
  }

  /** Where a share's item is looked at: its first page, else the folder. Null for what hasn't come, or is gone. */
  async placeOf(shareId: string): Promise<string | null> {
    const record = await this.get(shareId);
    if (!record) return null;
    for (const place of [firstPageNow(record), record.itemRel])
      if (await this.#store.exists(place)) return place;
    return null;
  }

  /** The shared or landed items that a page belongs to, the nearest first. */
  async itemsAt(rel: string): Promise<string[]> {
    const items = new Set((await this.all()).map(({ itemRel }) => itemRel));
    const holding = [...items].filter((item) => rel === item || rel.startsWith(`${item}/`));
    return holding.sort((one, other) => other.length - one.length);
  }

  /** With files, these become the version that the share started from. */
  async save(record: ShareRecord, base?: ReadonlyMap<string, Uint8Array>): Promise<void> {
    await atomicWrite(await this.#path(record.shareId), JSON.stringify(record));
    if (base) await this.replaceFiles(record.shareId, ['base'], base);
  }

  /** Reads the record afresh and saves what the change answers; null leaves it as it is. */
  change(
    shareId: string,
    change: (record: ShareRecord) => Promise<ShareRecord | null> | ShareRecord | null,
  ): Promise<ShareRecord | null> {
    return this.locked(shareId, async () => {
      const record = await this.get(shareId);
      const changed = record && (await change(record));
      if (changed) await this.save(changed);
      return changed ?? record;
    });
  }

  locked<T>(shareId: string, work: () => Promise<T>): Promise<T> {
    return this.#store.locked(`.lumivex/shares/${shareId}`, work);
  }

  /**
   * The same for work on the share's item, which lies where its record says. The work is begun anew where a file has changed since it was
   * looked at, or the item gets another place: `stays` throws then, and is asked before whatever is written. Nobody waits for the move
   * inside: it waits for this lock.
   */
  async lockedAtItem<T>(
    shareId: string,
    work: (record: ShareRecord | null, stays: () => void) => Promise<T>,
  ): Promise<T> {
    for (let tries = 1; ; tries++) {
      const moves = this.#store.movesFromNow();
      const known = await this.get(shareId);
      if (known) await this.#store.followed(known.itemRel);
      // Another program may have moved it: the store then finds its first page, and tells of that.
      if (known && !(await this.#store.exists(known.itemRel)))
        await this.#store.placeNow(firstPageOf(known.itemRel, known.root));
      try {
        return await this.locked(shareId, async () => {
          const record = await this.get(shareId);
          const stays = () => {
            if (record && placeAfter(record.itemRel, moves()) !== record.itemRel) throw new ItemMoved();
          };
          stays();
          return work(record, stays);
        });
      } catch (error) {
        const isOutdated = error instanceof ItemMoved || error instanceof RevisionConflict;
        if (!isOutdated || tries === MOST_TRIES) throw error;
      }
    }
  }

  async baseFiles(shareId: string): Promise<Map<string, Uint8Array>> {
    const record = await this.get(shareId);
    return record ? this.readFiles(shareId, ['base'], Object.keys(record.base)) : new Map();
  }

  async replaceFiles(
    shareId: string,
    place: readonly string[],
    files: ReadonlyMap<string, Uint8Array>,
  ): Promise<void> {
    await this.removeFiles(shareId, place);
    await this.addFiles(shareId, place, files);
  }

  async addFiles(
    shareId: string,
    place: readonly string[],
    files: ReadonlyMap<string, Uint8Array>,
  ): Promise<void> {
    for (const [path, bytes] of files) {
      if (!safePackagePath(path)) continue;
      const file = join(await this.#folder(shareId, place), ...path.split('/'));
      await mkdir(dirname(file), { recursive: true });
      await atomicWrite(file, bytes);
    }
  }

  /** What can't be read is left out. */
  async readFiles(
    shareId: string,
    place: readonly string[],
    paths: readonly string[],
  ): Promise<Map<string, Uint8Array>> {
    const folder = await this.#folder(shareId, place);
    const found = new Map<string, Uint8Array>();
    for (const path of paths.filter(safePackagePath)) {
      const bytes = await readFile(join(folder, ...path.split('/'))).catch(() => null);
      if (bytes) found.set(path, bytes);
    }
    return found;
  }

  async removeFiles(shareId: string, place: readonly string[]): Promise<void> {
    await rm(await this.#folder(shareId, place), { recursive: true, force: true });
  }

  /** A shared item that is moved, or lies in a folder that is, stays shared. So do the pages in it. */
  async moved(from: string, to: string, sides: readonly ShareRecord['side'][] = ['sent', 'received']) {
    for (const record of await this.all()) {
      const move = (await this.#hasLeftWith(record, from, to))
        ? ([record.itemRel, to.slice(0, -record.root.length - 1)] as const)
        : ([from, to] as const);
      if (sides.includes(record.side) && afterItemMove(record, ...move))
        await this.#relocate(record.shareId, ...move);
    }
  }

  /** What another program has moved is told page by page: where the folder is gone, it went along with its first one. */
  async #hasLeftWith({ itemRel, root }: ShareRecord, from: string, to: string): Promise<boolean> {
    const isFirst = !isHtmlName(itemRel) && from === firstPageOf(itemRel, root) && to.endsWith(`/${root}`);
    return isFirst && !(await this.#store.exists(itemRel));
  }

  /** The share was made while its item, or what is in it, was moved. */
  async follow(shareId: string, moves: readonly (readonly [from: string, to: string])[]): Promise<void> {
    for (const [from, to] of moves) await this.#relocate(shareId, from, to);
  }

  /** Also on a full disk, where the item has moved all the same. */
  #relocate(shareId: string, from: string, to: string): Promise<void> {
    return this.locked(shareId, async () => {
      const record = await this.get(shareId);
      const changed = record && afterItemMove(record, from, to);
      if (!changed) return;
      const path = await this.#path(shareId);
      const text = JSON.stringify({ ...record, ...changed });
      await atomicWrite(path, text).catch((error) => {
        if (!isDiskFull(error)) throw error;
        return overwrite(path, text);
      });
    });
  }

  /** As what follows the items of the workspace. Nobody is sent a new page because they had another one of its name. */
  get belonging(): Belonging {
    return {
      name: 'shares',
      moved: (from, to) => this.moved(from, to),
      // What is received makes its own folder while its record is being changed.
      replaced: (rel, aside) => this.moved(rel, aside, ['sent']),
    };
  }

  #path(shareId: string): Promise<string> {
    return this.#store.appPath('shares', `${shareId}.json`);
  }

  #folder(shareId: string, place: readonly string[]): Promise<string> {
    return this.#store.appPath('shares', shareId, ...place);
  }
}

/** Whoever works on a copy: a person, on one of their devices. */
export function holderOf({ userId, device }: Sender): string {
  return device ? `${userId}.${device}` : userId;
}

/** The page of an item that opens first. */
export function firstPageOf(itemRel: string, root: string): string {
  return isHtmlName(itemRel) ? itemRel : `${itemRel}/${root}`;
}

/** The same for what was sent, also where that page has another name by now. */
export function firstPageNow({ itemRel, root, movedPages }: ShareRecord): string {
  return movedPages?.[root] ?? firstPageOf(itemRel, root);
}

/** What a share's record says once an item has moved; null where that doesn't touch it. */
function afterItemMove(
  { side, itemRel, base, movedPages = {} }: ShareRecord,
  from: string,
  to: string,
): Pick<ShareRecord, 'itemRel' | 'movedPages'> | null {
  const item = afterMove(itemRel, from, to);
  // A page that is shared alone is the item.
  if (side === 'received' || isHtmlName(itemRel)) return item === itemRel ? null : { itemRel: item };
  const places: Record<string, string> = {};
  let isTouched = item !== itemRel;
  for (const path of new Set([...Object.keys(base), ...Object.keys(movedPages)])) {
    if (!isHtmlName(path)) continue;
    const place = movedPages[path] ?? `${itemRel}/${path}`;
    const now = afterMove(place, from, to);
    if (now !== place) isTouched = true;
    if (now !== `${item}/${path}`) places[path] = now;
  }
  return isTouched ? { itemRel: item, movedPages: places } : null;
}

class ItemMoved extends Error {
  override name = 'ItemMoved';
}

const MOST_TRIES = 10;

/** Each page that opens, and each item that moves, asks all of them: only what was written since is read. */
async function knownRecord(path: string): Promise<ShareRecord | null> {
  const facts = await stat(path).catch(() => null);
  if (!facts) return null;
  const state = `${facts.ino} ${facts.size} ${facts.mtimeMs}`;
  const before = lastRead.get(path);
  if (before?.state === state) return before.record;
  const record = await readRecordFile(path);
  if (record) lastRead.set(path, { state, record });
  return record;
}

const lastRead = new Map<string, { state: string; record: ShareRecord }>();

async function readRecordFile(path: string): Promise<ShareRecord | null> {
  try {
    const record = JSON.parse(await readFile(path, 'utf8')) as ShareRecord;
    return record?.v === 1 && SHARE_ID_RE.test(record.shareId) && record.itemRel ? record : null;
  } catch {
    return null;
  }
}
