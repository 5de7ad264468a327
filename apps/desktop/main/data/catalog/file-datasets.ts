// The tables that lie in the workspace as files: CSV files, workbooks, and the tabs of sheet pages.
import { setImmediate as breathe } from 'node:timers/promises';
import { Parser } from 'htmlparser2';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { Listing } from '../../local-api/reading/listing.ts';
import { parseCsv } from '../../sheets/import/csv-text.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { headOf } from '../engine/ingest.ts';

/**
 * One table as it is listed. A table file gives one of these and a sheet page gives one for each
 * tab, so several can share a `path`.
 */
export interface FileDataset {
  /** Its path in the workspace; of a sheet page "path#tab". */
  id: string;
  name: string;
  path: string;
  /** Of a sheet page, counted from 0. */
  tab?: number;
  /**
   * In milliseconds since 1970; 0 where the file's time is missing or can't be read, which sorts
   * it last.
   */
  updatedAt: number;
}

const TABLE_FILE = /\.(?:csv|tsv|xlsx?|xlsm|ods)$/i;
const MOST_DEPTH = 16;
const MOST_FILES = 2000;
/**
 * In bytes, 20 MiB. A larger page isn't examined for tabs, so its tables aren't listed.
 */
const LARGEST_PAGE = 20 * 2 ** 20;
const PARSED_AT_ONCE = 2 ** 18;
const HEADER_BYTES = 2 ** 16;

export class FileDatasets {
  readonly #store: LocalStore;
  readonly #listing: Listing;
  /**
   * Tab titles by workspace path. They hold only while the stamp of time and size is the same,
   * which spares parsing an unchanged page again.
   */
  readonly #tabs = new Map<string, { stamp: string; titles: string[] }>();

  constructor(store: LocalStore) {
    this.#store = store;
    this.#listing = new Listing(store, { hasPagePictures: false });
  }

  /** Without looking into pages where there is another table. */
  async hasSome(): Promise<boolean> {
    const files = await this.#files();
    // Pages are examined only when no table file is found, since that is the dearer check.
    return files.some(({ name }) => TABLE_FILE.test(name)) || (await this.#sheetPages(files)).length > 0;
  }

  /** The newest ones first. */
  async list(): Promise<FileDataset[]> {
    const files = await this.#files();
    const datasets = files.filter(({ name }) => TABLE_FILE.test(name)).map((node) => this.#datasetOf(node));
    for (const page of await this.#sheetPages(files)) {
      const titles = await this.#tabsOf(page);
      const dataset = this.#datasetOf(page);
      // Counts equal titles within one page. Two tabs "Q1" in plan.html get the ids "plan.html#Q1"
      // and "plan.html#Q1 (2)". A lone tab goes by the page's name, but its id still has the tab
      // in it.
      const seen = new Map<string, number>();
      datasets.push(
        ...titles.map((title, tab) => {
          const times = (seen.get(title) ?? 0) + 1;
          seen.set(title, times);
          const own = times > 1 ? `${title} (${times})` : title;
          const name = titles.length > 1 ? `${dataset.name}, ${own}` : dataset.name;
          return { ...dataset, id: `${dataset.path}#${own}`, name, tab };
        }),
      );
    }
    return datasets.sort((a, b) => b.updatedAt - a.updatedAt);
  }

  /** The names of a CSV file's columns; none of another file, which would have to be read whole. */
  async headerOf({ path, tab }: FileDataset): Promise<string[]> {
    // Compared with undefined because 0 is a real tab.
    if (tab !== undefined || !/\.[ct]sv$/i.test(path)) return [];
    const { text, delimiter, skip } = await headOf((await this.#store.fileAt(path)).path, HEADER_BYTES);
    const lines = text.split(/\r\n?|\n/).slice(skip);
    // An empty file gives no names. Blank ones are dropped, so a name's place here needn't be its
    // column's place in the file.
    return (parseCsv(lines.join('\n'), delimiter)[0] ?? []).filter((name) => name.trim());
  }

  async #files(): Promise<TreeNode[]> {
    const found = [...filesIn(await this.#store.list('', MOST_DEPTH).catch(() => []))];
    const tables = found.filter(({ name }) => TABLE_FILE.test(name));
    const pages = found.filter(({ name }) => isHtmlName(name));
    // Each kind has its own limit, so thousands of pages can't crowd out the CSV files and
    // workbooks.
    return [...newest(tables), ...newest(pages)];
  }

  async #sheetPages(files: readonly TreeNode[]): Promise<TreeNode[]> {
    // A page of unknown size counts as 0 bytes and is let through.
    const pages = files.filter(({ name, size = 0 }) => isHtmlName(name) && size <= LARGEST_PAGE);
    return (await this.#listing.withThumbs(pages)).filter(({ pageKind }) => pageKind === 'sheet');
  }

  #datasetOf({ path, name, updatedAt }: TreeNode): FileDataset {
    const rel = this.#store.relOf(path);
    return { id: rel, name: name.replace(/\.[^.]+$/, ''), path: rel, updatedAt: timeOf(updatedAt) };
  }

  async #tabsOf({ path, size, updatedAt }: TreeNode): Promise<string[]> {
    const rel = this.#store.relOf(path);
    const stamp = `${timeOf(updatedAt)}-${size}`;
    const known = this.#tabs.get(rel);
    if (known?.stamp === stamp) return known.titles;
    const titles = await tabTitles(await this.#store.read(rel).catch(() => ''));
    this.#tabs.set(rel, { stamp, titles });
    return titles;
  }
}

/** In page order, as the page's own list of tabs names them. */
export async function tabTitles(html: string): Promise<string[]> {
  const titles: string[] = [];
  const parser = new Parser({
    onopentag(_, attributes) {
      // The attribute's presence makes a tab, even without a title: an untitled third one becomes
      // "Sheet3".
      if ('data-lx-sheet-tab' in attributes)
        titles.push(attributes['data-lx-sheet-tab-title']?.trim() || `Sheet${titles.length + 1}`);
    },
  });
  // The event loop gets a turn after each slice, so a long page doesn't hold up the rest of the
  // process. The parser keeps its state between writes, so a tag cut in two is still read whole.
  // 600,000 characters take three slices.
  for (let at = 0; at < html.length; at += PARSED_AT_ONCE) {
    parser.write(html.slice(at, at + PARSED_AT_ONCE));
    await breathe();
  }
  parser.end();
  return titles;
}

function* filesIn(nodes: readonly TreeNode[]): Generator<TreeNode> {
  for (const node of nodes) {
    if (node.type === 'folder') yield* filesIn(node.children ?? []);
    else yield node;
  }
}

function newest(nodes: readonly TreeNode[]): TreeNode[] {
  return nodes.toSorted((a, b) => timeOf(b.updatedAt) - timeOf(a.updatedAt)).slice(0, MOST_FILES);
}

function timeOf(value: TreeNode['updatedAt']): number {
  // An unreadable date gives NaN, which would upset the sorting; it becomes 0.
  return value === undefined ? 0 : new Date(value).getTime() || 0;
}
