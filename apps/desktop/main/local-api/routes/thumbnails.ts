// Small pictures of pages, drawn when they are first asked for and kept beside the page's kind.
import { readFile, writeFile } from 'node:fs/promises';
import { atomicWrite } from '../../files/atomic-write.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { type LocalApiAnswer, notFound } from '../answers.ts';
import type { RouteTable } from '../api-call.ts';
import { type AskApi, documentAddress, documentFiles, type HiddenPageFiles } from '../document-files.ts';
import { isOfState, type Listing, stateOfPage } from '../reading/listing.ts';

/** Draws a page's small JPEG picture. What fails isn't tried again before the page changes. */
export type DrawThumbnail = (page: PageToDraw) => Promise<Uint8Array>;

export interface PageToDraw {
  html: string;
  url: string;
  /** Gives the page what a document may have; null refuses. */
  answer: HiddenPageFiles;
}

export function thumbnailRoutes(
  store: LocalStore,
  listing: Listing,
  draw: DrawThumbnail,
  ask: AskApi,
): RouteTable {
  let last: Promise<unknown> = Promise.resolve();
  /** Pages that couldn't be drawn, with the state that failed. */
  const failed = new Map<string, string>();

  async function pageToDraw(rel: string): Promise<PageToDraw> {
    return { html: await store.read(rel), url: documentAddress(store, rel), answer: documentFiles(rel, ask) };
  }

  async function picture(id: string): Promise<Uint8Array<ArrayBuffer> | null> {
    const path = await store.appPath('thumbnails', `${id}.jpg`);
    const rel = listing.pageOfThumb(id);
    if (rel === undefined) return readFile(path).catch(() => null);
    const { facts } = await store.fileAt(rel);
    const state = stateOfPage(facts);
    const drawnState = await readFile(`${path}.state`, 'utf8').catch(() => undefined);
    const kept = (await isOfState(facts, drawnState, path)) && (await readFile(path).catch(() => null));
    if (kept) return kept;
    if (failed.get(id) === state) return null;
    const drawn = await pageToDraw(rel)
      .then(draw)
      .catch(() => null);
    if (!drawn) {
      failed.set(id, state);
      return null;
    }
    await atomicWrite(path, drawn);
    await writeFile(`${path}.state`, state).catch(() => {});
    return new Uint8Array(drawn);
  }

  return {
    async 'GET /thumbnails/*'(_call, name): Promise<LocalApiAnswer> {
      const id = /^([0-9a-f]{32})\.jpg$/.exec(name)?.[1];
      if (!id) return notFound();
      // One at a time: each picture costs a hidden page.
      const drawn = last.then(() => picture(id));
      last = drawn.catch(() => {});
      const body = await drawn;
      if (!body) return notFound();
      // The address changes with the page.
      return { status: 200, headers: { 'Content-Type': 'image/jpeg', 'Cache-Control': 'max-age=3600' }, body };
    },
  };
}
