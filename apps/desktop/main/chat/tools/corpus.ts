// All that can be read in the workspace, for searching. What has been read is kept until its file changes.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { fileKind, specForName } from '#shared/files/file-kind.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { pageTitle } from '../../local-api/reading/page-text.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { htmlToNotation } from './page-notation.ts';

/**
 * Also the limit of entries that read-file.ts walks when it looks for a file by its bare name or
 * for names close to it.
 */
export const SCAN_MAX_FILES = 2000;
/**
 * 1 MiB. A larger file is left out of each scan, however much of the budget is left.
 */
const SCAN_FILE_MAX_BYTES = 2 ** 20;
/**
 * 16 MiB for one call of read(), so at least sixteen files of the greatest size. Only files that
 * are read anew count; those from the cache cost nothing.
 */
const SCAN_READ_BUDGET_BYTES = 16 * 2 ** 20;
const MOST_DEPTH = 16;

/**
 * `updatedAt` is in milliseconds, and 0 when the time is missing or can't be understood. `size` is
 * 0 when the store gives none.
 */
export interface WalkEntry {
  rel: string;
  name: string;
  type: 'file' | 'folder';
  size: number;
  updatedAt: number;
}

export interface ReadableFile extends WalkEntry {
  text: string;
  title: string;
}

/** What lies in a folder, without hidden items that some workspaces show. Nothing for one that can't be read. */
export async function listed(store: LocalStore, rel: string, depth = 1): Promise<TreeNode[]> {
  const nodes = await store.list(rel, depth).catch((): TreeNode[] => []);
  return nodes.filter(({ name }) => !name.startsWith('.'));
}

/** Folders come before what is in them. */
export async function walk(store: LocalStore, rel: string, most: number): Promise<WalkEntry[]> {
  // The tree is asked for in one go. `most` limits the entries that come back, not the work of
  // listing.
  const nodes = await listed(store, rel, MOST_DEPTH);
  const entries: WalkEntry[] = [];
  const visit = (level: readonly TreeNode[]): void => {
    for (const node of level) {
      // Checked before each entry, at each level. Once the limit is reached, the loops of the
      // outer levels end here too as the recursion unwinds.
      if (entries.length >= most) return;
      entries.push({
        rel: store.relOf(node.path),
        name: node.name,
        type: node.type === 'folder' ? 'folder' : 'file',
        size: node.size ?? 0,
        updatedAt: node.updatedAt ? new Date(node.updatedAt).getTime() || 0 : 0,
      });
      visit(node.children ?? []);
    }
  };
  visit(nodes);
  return entries;
}

export function isReadable(name: string): boolean {
  return isHtmlName(name) || fileKind(name) === 'text' || specForName(name).kind === 'text';
}

/**
 * Keep one instance for as long as the workspace is searched. The cache lives in it, and files
 * that were put off come in only because earlier ones no longer cost budget.
 */
export class Corpus {
  readonly #store: LocalStore;
  readonly #log: (line: string) => void;
  readonly #cache = new Map<string, { stamp: string; text: string; title: string }>();

  constructor(store: LocalStore, log: (line: string) => void) {
    this.#store = store;
    this.#log = log;
  }

  /** Files that are too much for one search are there in a later one. */
  async read(): Promise<ReadableFile[]> {
    // Twice as many entries are walked as files are wanted, because folders and unreadable files
    // take up places too: of 4000 entries, at most 2000 files go on.
    const files = (await walk(this.#store, '', 2 * SCAN_MAX_FILES))
      .filter(({ type, name, size }) => type === 'file' && isReadable(name) && size <= SCAN_FILE_MAX_BYTES)
      .slice(0, SCAN_MAX_FILES);
    let budget = SCAN_READ_BUDGET_BYTES;
    let later = 0;
    const ready: ReadableFile[] = [];
    for (const file of files) {
      // A file counts as unchanged while both its time and its size stay the same.
      const stamp = `${file.updatedAt}-${file.size}`;
      let known = this.#cache.get(file.rel);
      if (known?.stamp !== stamp) {
        // Goes on to the next file instead of stopping, so a smaller one may still fit. With 300
        // KB left, a file of 500 KB waits and one of 200 KB is read. A changed file that waits is
        // left out, not answered from its old text.
        if (budget < file.size) {
          later++;
          continue;
        }
        budget -= file.size;
        // A file that can't be read is skipped without being cached, so the next call tries it
        // again. Its size has been taken from the budget all the same.
        const text = await this.#store.read(file.rel).catch(() => null);
        if (text === null) continue;
        known = isHtmlName(file.name)
          ? { stamp, text: htmlToNotation(text), title: pageTitle(text) }
          : { stamp, text, title: '' };
        this.#cache.set(file.rel, known);
      }
      ready.push({ ...file, text: known.text, title: known.title });
    }
    // Forgets files that are gone or no longer among those chosen, so the cache never outgrows the
    // current list. Files put off for later are in `files` and stay. Deleting from a Map while
    // going through its keys is allowed.
    const seen = new Set(files.map(({ rel }) => rel));
    for (const rel of this.#cache.keys()) if (!seen.has(rel)) this.#cache.delete(rel);
    if (later > 0)
      this.#log(
        `[local-chats] scan read budget spent files=${files.length} ready=${ready.length} later=${later}`,
      );
    return ready;
  }
}
