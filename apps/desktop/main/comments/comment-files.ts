// The comment files of a workspace: one for each page, in the hidden app folder. The file's name tells which page it is
// for. It also stands in it, and may be late there: a full disk still takes another name.
import { createHash } from 'node:crypto';
import { readdir, readFile, rename, unlink } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { CommentSet } from '#shared/comments/comment-record.ts';
import { isInside } from '#shared/files/drive-path.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import { itemsBelow } from '../workspace/items-below.ts';
import type { LocalStore } from '../workspace/local-store.ts';

export interface CommentFile {
  file: string;
  set: CommentSet;
}

export class CommentFiles {
  readonly #store: LocalStore;
  /** The pages that names of files stand for, as far as one has been read: thousands of items may go one after the other. */
  readonly #pages = new Map<string, string>();

  constructor(store: LocalStore) {
    this.#store = store;
  }

  path(page: string): Promise<string> {
    return this.#store.appPath('comments', nameOf(page));
  }

  /** For showing: a file that can't be read or understood has no comments. */
  async read(page: string): Promise<CommentSet> {
    const set = await this.path(page)
      .then(readSet)
      .catch(() => null);
    return set ? { ...set, page } : emptySet(page);
  }

  /**
   * For changing: what is read here will be written over. A damaged file is set aside first, and one that can't be
   * read at all fails the change.
   */
  async open(page: string): Promise<CommentSet> {
    const path = await this.path(page);
    try {
      const set = await readSet(path);
      if (set) return { ...set, page };
      await rename(path, `${path}.damaged-${Date.now()}`);
    } catch (error) {
      if (codeOf(error) !== 'ENOENT') throw error;
    }
    return emptySet(page);
  }

  async write(set: CommentSet): Promise<void> {
    await atomicWrite(await this.path(set.page), JSON.stringify(set));
  }

  /**
   * The pages at a path or below it that have comments, each with its file. Only a file surely has none below it. `now` is
   * where a folder lies that has just been moved: its pages tell whose the files are that don't say so yet.
   */
  async below(path: string, { isFile = false, now = '' } = {}): Promise<CommentFile[]> {
    const own = await this.path(path);
    const folder = dirname(own);
    const found: CommentFile[] = [];
    const late = new Map<string, CommentFile>();
    for (const name of isFile ? [basename(own)] : await readdir(folder)) {
      if (!name.endsWith('.json')) continue;
      const file = join(folder, name);
      const known = this.#pages.get(name);
      if (known !== undefined && file !== own && !isInside(known, path)) continue;
      const set = await readSet(file).catch(() => null);
      if (!set) continue;
      if (name === nameOf(set.page)) this.#pages.set(name, set.page);
      if (file === own) found.push({ file, set: { ...set, page: path } });
      else if (name !== nameOf(set.page)) late.set(name, { file, set });
      else if (isInside(set.page, path)) found.push({ file, set });
    }
    for (const { rel } of now && late.size ? await itemsBelow(this.#store, now) : []) {
      const page = path + rel.slice(now.length);
      const known = late.get(nameOf(page));
      if (known) found.push({ file: known.file, set: { ...known.set, page } });
    }
    return found;
  }

  /** Gives a file to another page. */
  async move(file: string, set: CommentSet): Promise<void> {
    await rename(file, await this.path(set.page));
    await this.write(set).catch(() => {});
  }

  async remove(file: string): Promise<void> {
    await unlink(file);
  }
}

function nameOf(page: string): string {
  return `${createHash('sha256').update(page, 'utf8').digest('hex').slice(0, 32)}.json`;
}

function emptySet(page: string): CommentSet {
  return { v: 1, page, comments: {} };
}

/** Null when the text is no comment set. */
async function readSet(path: string): Promise<CommentSet | null> {
  const text = await readFile(path, 'utf8');
  try {
    const set = JSON.parse(text) as CommentSet | null;
    const isSet =
      set?.v === 1 && set.comments && typeof set.comments === 'object' && !Array.isArray(set.comments);
    return isSet ? set : null;
  } catch {
    return null;
  }
}
