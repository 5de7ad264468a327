// What listings say of a file beside the file system's facts: what kind of page it is, and where its small picture
// is. A page's kind is kept in memory and, for the next start, in a small file of the hidden app folder.

import { createHash } from 'node:crypto';
import type { Stats } from 'node:fs';
import { open, readFile, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import {
  PAGE_KIND_READ_LENGTH,
  PAGE_KINDS,
  type PageKind,
  pageKindOfHtml,
} from '#shared/page/format/page-kind.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { isPicture } from '../media-types.ts';

export class Listing {
  readonly #store: LocalStore;
  readonly #hasPagePictures: boolean;
  readonly #addFacts: AddFacts;
  /** By key. An entry counts as long as the page has the same time and size. */
  readonly #known = new Map<string, KnownPage>();
  readonly #pagesByThumb = new Map<string, string>();

  /** `addFacts` adds what others know of the listed items. */
  constructor(store: LocalStore, options: { hasPagePictures: boolean; addFacts?: AddFacts }) {
    this.#store = store;
    this.#hasPagePictures = options.hasPagePictures;
    this.#addFacts = options.addFacts ?? (async () => {});
  }

  /** A folder's entries as the app gets them. With `isWhole`, none of them is left out for want of room. */
  async of(folder: string, depth = 1, wish: { isWhole?: boolean } = {}): Promise<TreeNode[]> {
    const nodes = await this.#store.list(folder, depth, undefined, 'numbers', wish);
    return (await this.withThumbs(nodes)).map(toTreeNode);
  }

  /** Adds `thumbnailUrl` and `pageKind` to the files of a listing, at every depth. */
  async withThumbs(nodes: TreeNode[]): Promise<TreeNode[]> {
    const unknown: TreeNode[] = [];
    this.#addKnown(nodes, unknown);
    // Where it can't be made, the pages are listed all the same.
    const keptKinds = unknown.length > 0 ? await this.#keptKinds().catch(() => undefined) : undefined;
    for (let at = 0; at < unknown.length; at += AT_ONCE) {
      await Promise.all(unknown.slice(at, at + AT_ONCE).map((node) => this.#learn(node, keptKinds)));
    }
    await this.#addFacts(nodes);
    return nodes;
  }

  /** Never fails: what can't be read has no kind. */
  async pageKind(rel: string, keptKinds?: string): Promise<PageKind | null> {
    if (!isHtmlName(rel)) return null;
    try {
      const sidecar = join(keptKinds ?? (await this.#keptKinds()), `${thumbId(rel)}.kind`);
      const page = await this.#store.fileAt(rel);
      const [keptKind = '', state] = (await readFile(sidecar, 'utf8').catch(() => '')).trim().split(' ');
      if (isPageKind(keptKind) && (await isOfState(page.facts, state, sidecar))) return keptKind;
      const kind = pageKindOfHtml(await beginningOf(page.path));
      await writeFile(sidecar, `${kind} ${stateOfPage(page.facts)}`).catch(() => {});
      return kind;
    } catch {
      return null;
    }
  }

  /** The address of a small picture of a file; the empty text when it has none. */
  thumbUrl(rel: string, modified: number): string {
    if (isPicture(rel)) return fileSrcUrl(this.#store.keyOf(rel));
    if (!this.#hasPagePictures || !isHtmlName(rel)) return '';
    this.#pagesByThumb.set(thumbId(rel), rel);
    return `/api/v1/thumbnails/${thumbId(rel)}.jpg?v=${modified}`;
  }

  /** The page whose picture has this id, as far as its address was given since the program started. */
  pageOfThumb(id: string): string | undefined {
    return this.#pagesByThumb.get(id);
  }

  /** Fills in what needs no look at the disk and collects the pages that do. */
  #addKnown(nodes: TreeNode[], unknown: TreeNode[]): void {
    for (const node of nodes) {
      if (node.type === 'folder') {
        this.#addKnown(node.children ?? [], unknown);
      } else if (isHtmlName(node.name)) {
        const known = this.#known.get(node.path!);
        const isSame = known?.time === toTime(node.updatedAt) && known?.size === node.size;
        if (known && isSame) Object.assign(node, known.shown);
        else unknown.push(node);
      } else {
        node.thumbnailUrl = this.thumbUrl(this.#store.relOf(node.path), 0);
      }
    }
  }

  /** The folder where they are kept. It is made where it isn't there: that would take long for each of thousands of pages. */
  async #keptKinds(): Promise<string> {
    return dirname(await this.#store.appPath('thumbnails', 'kinds'));
  }

  async #learn(node: TreeNode, keptKinds: string | undefined): Promise<void> {
    const rel = this.#store.relOf(node.path);
    const time = toTime(node.updatedAt);
    const kind = await this.pageKind(rel, keptKinds);
    const shown = {
      thumbnailUrl: this.thumbUrl(rel, time ?? 0),
      ...(kind ? { pageKind: kind } : {}),
    };
    if (this.#known.size >= MOST_KNOWN) this.#known.clear();
    this.#known.set(node.path!, { time, size: node.size, shown });
    Object.assign(node, shown);
  }
}

/** The form in which the app gets an entry: times in milliseconds. */
export function toTreeNode(node: TreeNode): TreeNode {
  const { name, type, path, size, permissions, effectiveRole, pageKind, children } = node;
  const { publishStatus, changedSinceLive, responseCount, responsesThisWeek } = node;
  return {
    name,
    type,
    path,
    size,
    updatedAt: toTime(node.updatedAt),
    createdAt: toTime(node.createdAt),
    permissions,
    effectiveRole,
    ...(type === 'file' ? { thumbnailUrl: node.thumbnailUrl ?? '', pageKind } : {}),
    ...(publishStatus && { publishStatus, changedSinceLive }),
    ...(responseCount && { responseCount, responsesThisWeek }),
    children: children?.map(toTreeNode),
  };
}

/** Names a page's files in the folder of thumbnails. */
export function thumbId(rel: string): string {
  return createHash('sha256').update(rel, 'utf8').digest('hex').slice(0, 32);
}

/** A page that was renamed may be older than what was kept of an earlier one at its path. */
export function stateOfPage({ mtimeMs, size }: Stats): string {
  return `${mtimeMs}-${size}`;
}

/** Whether `kept` was made of the page as it is. What doesn't say of which state it is counts by its time. */
export async function isOfState(page: Stats, state: string | undefined, kept: string): Promise<boolean> {
  // Of the same moment, the page may be the newer one.
  return state === undefined ? (await modifiedAt(kept)) > page.mtimeMs : state === stateOfPage(page);
}

type AddFacts = (nodes: readonly TreeNode[]) => Promise<void>;

interface KnownPage {
  time: number | undefined;
  size: number | undefined;
  shown: Pick<TreeNode, 'thumbnailUrl' | 'pageKind'>;
}

const MOST_KNOWN = 100_000;

/** Pages looked at side by side in a folder that is listed for the first time. */
const AT_ONCE = 16;

function toTime(value: TreeNode['updatedAt']): number | undefined {
  return typeof value === 'string' ? new Date(value).getTime() : value;
}

function isPageKind(word: string): word is PageKind {
  return (PAGE_KINDS as readonly string[]).includes(word);
}

async function modifiedAt(path: string): Promise<number> {
  return stat(path).then(
    (facts) => facts.mtimeMs,
    () => -1,
  );
}

/** Enough bytes for the characters that a page's kind is read from. */
async function beginningOf(path: string): Promise<string> {
  const file = await open(path);
  try {
    const buffer = Buffer.alloc(Math.min((await file.stat()).size, PAGE_KIND_READ_LENGTH * 3));
    const { bytesRead } = await file.read(buffer, 0, buffer.length, 0);
    return buffer.toString('utf8', 0, bytesRead);
  } finally {
    await file.close();
  }
}
