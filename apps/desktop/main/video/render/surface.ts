// The hidden page in which a film's sources are shown. It reaches no network: its files come from the workspace and from
// the program itself. A page that hangs fails the film, and never holds it up for longer than half a minute.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import {
  FIRST_PICTURE_PARAM,
  type Size,
  VIDEO_GLOBAL,
  VIDEO_SCRIPT,
  type VideoRoutines,
} from '#shared/motion/video/page-routines.ts';
import type { VideoProfile } from '#shared/motion/video/timeline.ts';
import { LOCAL_APP_HOST } from '#shared/shell/local-hosts.ts';
import type { DesktopHost, HiddenPage } from '../../../platform/host.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import { insert } from '../../served-pages/page-runtimes.ts';
import { afterDoctype, findRealTag, tagEnd } from '../../served-pages/real-tags.ts';
import { servedLocalHtml } from '../../served-pages/served-html.ts';

export interface SurfaceFiles {
  openHiddenPage: DesktopHost['openHiddenPage'];
  /** The folder of runtimes and styles that pages link. */
  staticRoot: string;
  /** The bytes of a workspace file; null when there are none. */
  file(rel: string): Promise<Uint8Array | null>;
  /** A part of one, from where a request's range begins; null when there is none. */
  filePart(rel: string, range: string): Promise<Response | null>;
  keyFromRel(rel: string): string;
  /** The path that an address's key names; null for one that this source's page may not have. */
  relOfKey(key: string, sourceId: string): string | null | Promise<string | null>;
  log(line: string): void;
}

const OPERATION_MS = 30_000;
const SETTLE_MS = 8000;
const CLOSING_MS = 3000;
const FILE_ROUTES = /^\/api\/v1\/(?:preview|media\/raw)\/(.+)$/;
const STATIC_ROUTE = /^(?:\/api\/v1)?\/static\/(.+)$/;

/** Pages are shown at the size of the film, whatever they are. */
export function viewportFor(_kind: string, { width, height }: VideoProfile): Size {
  return { width, height };
}

export class VideoSurface {
  readonly #files: SurfaceFiles;
  readonly #folderOf: (sourceId: string) => string;
  #page: HiddenPage | null = null;
  #isCalm = false;
  /** The source whose page is shown. */
  #source = '';

  constructor(files: SurfaceFiles, folderOf: (sourceId: string) => string) {
    this.#files = files;
    this.#folderOf = folderOf;
  }

  /** Shows the page and waits until it has come to rest. */
  async load(
    sourceId: string,
    html: string,
    { viewport, reducedMotion }: { viewport: Size; reducedMotion: boolean },
  ): Promise<void> {
    if (this.#page && this.#isCalm !== reducedMotion) await this.close();
    this.#isCalm = reducedMotion;
    this.#page ??= await this.#files.openHiddenPage({
      ...viewport,
      reducedMotion,
      answer: (url, range) => this.#answer(url, range),
    });
    await this.#page.setViewport(viewport.width, viewport.height);
    this.#source = sourceId;
    const folder = this.#files.keyFromRel(this.#folderOf(sourceId));
    const url = `http://${LOCAL_APP_HOST}${fileSrcUrl(folder)}/${sourceId}`;
    const served = servedLocalHtml(html, 'live', { keepsNotes: true });
    await inTime(this.#page.load({ html: withVideoScript(served), url }));
    const { unloaded, timedOut } = await this.evaluate('settleInPage', SETTLE_MS);
    if (unloaded || timedOut) this.#files.log(`[slides-video] unsettled pictures=${unloaded} late=${timedOut}`);
  }

  evaluate<Name extends keyof VideoRoutines>(
    routine: Name,
    ...args: Parameters<VideoRoutines[Name]>
  ): Promise<Awaited<ReturnType<VideoRoutines[Name]>>> {
    if (!this.#page) throw new Error('no page is loaded');
    return inTime(runRoutine(this.#page, routine, ...args));
  }

  /** Lets so much of the page's time pass. Answers whether something still moves. */
  advance(ms: number): Promise<boolean> {
    return this.evaluate('advance', ms);
  }

  /** What is seen now, scaled to this width. */
  still(width: number): Promise<Uint8Array> {
    return inTime(this.#page!.picture({ type: 'jpeg', width }));
  }

  /** The same in its own size, for the film. */
  frame(): Promise<Uint8Array> {
    return inTime(this.#page!.picture({ type: 'jpeg', quality: 92 }));
  }

  async close(): Promise<void> {
    const page = this.#page;
    this.#page = null;
    // The browser ends a page that hangs when it can.
    if (page) await inTime(page.close(), CLOSING_MS).catch(() => {});
  }

  async #answer(address: string, range = 'bytes=0-'): Promise<Response | null> {
    const { hostname, pathname, searchParams } = new URL(address);
    if (hostname !== LOCAL_APP_HOST) return null;
    const [, ours] = STATIC_ROUTE.exec(pathname) ?? [];
    if (ours) return staticFile(this.#files.staticRoot, ours);
    const [, key] = FILE_ROUTES.exec(pathname) ?? [];
    const rel = key ? await this.#files.relOfKey(key, this.#source) : null;
    if (!rel) return null;
    const type = mediaTypeOf(rel);
    // A film in the page would play by its own clock: it only shows a picture.
    if (type.startsWith('video/'))
      return searchParams.has(FIRST_PICTURE_PARAM) ? this.#files.filePart(rel, range) : null;
    const bytes = await this.#files.file(rel);
    return bytes && new Response(new Uint8Array(bytes), { headers: { 'content-type': type } });
  }
}

export function runRoutine<Name extends keyof VideoRoutines>(
  page: HiddenPage,
  routine: Name,
  ...args: Parameters<VideoRoutines[Name]>
): Promise<Awaited<ReturnType<VideoRoutines[Name]>>> {
  return page.run(callRoutine, { all: VIDEO_GLOBAL, routine, args }) as Promise<never>;
}

/** A file of the program itself; null when there is none, or the path leads elsewhere. */
export async function staticFile(root: string, path: string): Promise<Response | null> {
  const segments = decodeURIComponent(path).split('/');
  if (segments.some((segment) => !segment || segment.startsWith('.') || /[\\\0]/.test(segment))) return null;
  const bytes = await readFile(join(root, ...segments)).catch(() => null);
  return bytes && new Response(new Uint8Array(bytes), { headers: { 'content-type': mediaTypeOf(path) } });
}

/** Fails when it takes longer. */
export function inTime<T>(work: Promise<T>, ms = OPERATION_MS): Promise<T> {
  const { promise: late, reject } = Promise.withResolvers<never>();
  const timer = setTimeout(() => reject(new Error(`a page took longer than ${ms} ms`)), ms);
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

/** Ahead of everything else in the page. */
function withVideoScript(html: string): string {
  const script = `<script src="/static/${VIDEO_SCRIPT}"></script>`;
  const head = findRealTag(html, 'head');
  return insert(html, head < 0 ? afterDoctype(html) : tagEnd(html, head), script);
}

/** Runs in the page. */
function callRoutine({ all, routine, args }: { all: string; routine: string; args: unknown[] }): unknown {
  // biome-ignore lint/suspicious/noExplicitAny: the program's own process knows no document
  return (globalThis as any)[all][routine](...args);
}
