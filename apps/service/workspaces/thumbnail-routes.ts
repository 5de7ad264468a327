// The small pictures of pages, which the app takes and sends. A picture's file carries the time of its page, and counts
// as long as the page has that time: a page that has changed is listed without one, and gets a new one.
import { randomUUID } from 'node:crypto';
import { statSync } from 'node:fs';
import { readFile, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { ThumbnailRoutes } from '#shared/service/conversions.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { errorAnswer, json, notFound } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable, TableFor } from '../../desktop/main/local-api/api-call.ts';
import { Listing, thumbId } from '../../desktop/main/local-api/reading/listing.ts';
import { APP_DIR, type LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { readKept, writeKept } from './kept-record.ts';

const JPEG = /^data:image\/jpeg;base64,(\/9j\/[\w+/=]{1,500000})$/;

/** The address of a page's picture; null while there is none of the page as it is now. */
export function pictureOf(store: LocalStore, key: string): string | null {
  const rel = store.relOf(key);
  const name = `${pictureIdOf(store, rel)}.jpg`;
  const kept = statSync(join(store.root, APP_DIR, 'thumbnails', name), { throwIfNoEntry: false });
  const page = statSync(join(store.root, rel), { throwIfNoEntry: false });
  return kept && page && Math.round(kept.mtimeMs) === Math.trunc(page.mtimeMs)
    ? `/api/v1/thumbnails/${store.keyOf(name)}?v=${Math.round(kept.mtimeMs)}`
    : null;
}

/**
 * Anybody can make an id of a path. What lies in a hidden folder, as the lists of who has booked, isn't for everybody: only those who see it
 * listed know where its picture is.
 */
export function pictureIdOf(store: LocalStore, rel: string): string {
  const id = thumbId(/(?:^|\/)\./.test(rel) ? `${secrets.getOrInsertComputed(store, secretOf)} ${rel}` : rel);
  pages.getOrInsertComputed(store, () => new Map()).set(id, rel);
  return id;
}

/** The page whose picture has this id, as far as that was made since the service began. Whoever lists a page has made it. */
export function pageOfPicture(store: LocalStore, id: string): string | undefined {
  return pages.get(store)?.get(id);
}

const pages = new WeakMap<LocalStore, Map<string, string>>();

const secrets = new WeakMap<LocalStore, string>();

/** It lies where nobody is given files from. */
function secretOf({ root }: LocalStore): string {
  const path = join(root, APP_DIR, 'thumbnail-ids.json');
  const kept = readKept<{ secret: string }>(path) ?? { secret: randomUUID() };
  writeKept(path, kept, { mode: 0o600 });
  return kept.secret;
}

export class PicturedListing extends Listing {
  readonly #store: LocalStore;
  /** The time of each picture that was looked for, by its id; 0 where there is none. */
  readonly #times = new Map<string, number>();

  constructor(store: LocalStore, addFacts?: (nodes: readonly TreeNode[]) => Promise<void>) {
    super(store, { hasPagePictures: false, addFacts });
    this.#store = store;
  }

  override async withThumbs(nodes: TreeNode[]): Promise<TreeNode[]> {
    await this.#addPictures(await super.withThumbs(nodes));
    return nodes;
  }

  readonly routes: TableFor<ThumbnailRoutes> & RouteTable = {
    'POST /thumbnails': async (call) => {
      const { path, content } = call.json();
      const rel = this.#store.relOf(path);
      const picture = JPEG.exec(String(content))?.[1];
      if (!picture || !isHtmlName(rel))
        return errorAnswer(400, 'A thumbnail is a small JPEG picture of a page');
      const page = await this.#store.stat(rel);
      if (page?.type !== 'file') return notFound();
      const [id, time] = [pictureIdOf(this.#store, rel), new Date(page.updatedAt!)];
      const file = await this.#fileOf(id);
      await atomicWrite(file, Buffer.from(picture, 'base64'));
      await utimes(file, time, time);
      this.#times.set(id, time.getTime());
      return json(200, { thumbnailUrl: this.#addressOf(id) });
    },

    'GET /thumbnails/*': async (_call, name) => {
      const id = /\/([0-9a-f]{32})\.jpg$/.exec(name)?.[1];
      if (!id) return notFound();
      const headers = { 'Content-Type': 'image/jpeg', 'Cache-Control': 'private, max-age=3600' };
      return { status: 200, headers, body: await readFile(await this.#fileOf(id)) };
    },
  };

  async #addPictures(nodes: TreeNode[]): Promise<void> {
    for (const node of nodes) {
      if (node.children) await this.#addPictures(node.children);
      if (node.type !== 'file' || !isHtmlName(node.name)) continue;
      const id = pictureIdOf(this.#store, this.#store.relOf(node.path));
      if (!this.#times.has(id)) {
        const kept = await stat(await this.#fileOf(id)).catch(() => null);
        this.#times.getOrInsert(id, Math.round(kept?.mtimeMs ?? 0));
      }
      if (this.#times.get(id) === new Date(node.updatedAt!).getTime()) node.thumbnailUrl = this.#addressOf(id);
    }
  }

  #addressOf(id: string): string {
    return `/api/v1/thumbnails/${this.#store.keyOf(`${id}.jpg`)}?v=${this.#times.get(id)}`;
  }

  #fileOf(id: string): Promise<string> {
    return this.#store.appPath('thumbnails', `${id}.jpg`);
  }
}
